using VuVOD;

namespace Tovix3;

/// <summary>Loads and saves scenes.</summary>
public sealed class ArchiveCom : ComSingleton<ArchiveCom>;
