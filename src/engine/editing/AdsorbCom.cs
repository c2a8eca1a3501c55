using VuVOD;

namespace Tovix3;

/// <summary>Objects held by a figure's bones.</summary>
public sealed class AdsorbCom : ComSingleton<AdsorbCom>;
