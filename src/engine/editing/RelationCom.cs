using VuVOD;

namespace Tovix3;

/// <summary>How objects relate.</summary>
public sealed class RelationCom : ComSingleton<RelationCom>;
