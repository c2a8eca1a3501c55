namespace Tovix3.Native;

/// <summary>
/// Whoever owns the engine: the program's own window, another process, a test.
/// It sends commands with <see cref="NativeBridge.RecvProtocal"/>, from any thread.
/// </summary>
public interface IHost
{
    /// <summary>One serialized Command for the host, on the frame's thread. Never answer inside this call: queue it.</summary>
    void Receive(byte[] command);
}
