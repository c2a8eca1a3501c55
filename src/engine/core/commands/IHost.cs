namespace Tovix3.Native;

/// <summary>
/// The owner of the engine: the program's own window, another process, or a test.
/// It sends commands with <see cref="NativeBridge.RecvProtocal"/>, from any thread.
/// </summary>
public interface IHost
{
    /// <summary>Receives one serialized Command on the frame thread. Queue any reply; do not send it from this call.</summary>
    void Receive(byte[] command);
}
