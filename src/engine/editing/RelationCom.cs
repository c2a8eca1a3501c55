using VuVOD;

namespace Tovix3;

/// <summary>Placeholder: this service has no behaviour yet.</summary>
public sealed class RelationCom : ComSingleton<RelationCom>;
