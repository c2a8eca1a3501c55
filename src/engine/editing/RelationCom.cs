using VuVOD;

namespace Tovix3;

/// <summary>Empty by design: constraints, attachments and groups each have a service of their own, and no state is shared.</summary>
public sealed class RelationCom : ComSingleton<RelationCom>;
