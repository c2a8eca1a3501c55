using VuVOD;

namespace Tovix3;

/// <summary>Paths.</summary>
public sealed class PathCom : ComSingleton<PathCom>;
