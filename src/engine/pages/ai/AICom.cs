using VuVOD;

namespace Tovix3;

/// <summary>Placeholder: the service for AI control images has no behaviour yet.</summary>
public sealed class AICom : ComSingleton<AICom>;
