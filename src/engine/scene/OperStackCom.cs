using VuVOD;

namespace Tovix3;

/// <summary>Undo and redo.</summary>
public sealed class OperStackCom : ComSingleton<OperStackCom>
{
    /// <summary>Each camera has a history of its own; this is its newest entry.</summary>
    public void AddCameraCommit(ArchiveCamera camera) { }
}
