using VuVOD;

namespace Tovix3;

/// <summary>Undo and redo.</summary>
public sealed class OperStackCom : ComSingleton<OperStackCom>;
