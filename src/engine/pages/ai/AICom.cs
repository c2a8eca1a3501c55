using VuVOD;

namespace Tovix3;

/// <summary>The control pictures for pictures made elsewhere.</summary>
public sealed class AICom : ComSingleton<AICom>;
