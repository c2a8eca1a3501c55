using VuVOD;

namespace Tovix3;

/// <summary>The lines that show how far cameras and lights reach.</summary>
public sealed class ModelRangeSublineCom : ComSingleton<ModelRangeSublineCom>;
