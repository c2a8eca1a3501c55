using VuVOD;

namespace Tovix3;

/// <summary>Objects that follow others.</summary>
public sealed class ConstraintCom : ComSingleton<ConstraintCom>;
