using VuVOD;

namespace Tovix3;

/// <summary>The handles that move, turn and scale the selected object.</summary>
public sealed class ModelSublineCom : ComSingleton<ModelSublineCom>;
