using VuVOD;

namespace Tovix3;

/// <summary>Animations of props.</summary>
public sealed class PropCom : ComSingleton<PropCom>;
