using VuVOD;

namespace Tovix3;

/// <summary>Which controls of a figure act.</summary>
public sealed class IKFKControlCom : ComSingleton<IKFKControlCom>;
