using VuVOD;

namespace Tovix3;

/// <summary>Numbers of the selected object, and their limits.</summary>
public sealed class ChannelBoxCom : ComSingleton<ChannelBoxCom>;
