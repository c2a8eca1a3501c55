using VuVOD;

namespace Tovix3;

/// <summary>Groups.</summary>
public sealed class GroupCom : ComSingleton<GroupCom>;
