using VuVOD;

namespace Tovix3;

/// <summary>Objects that follow others.</summary>
public sealed class ConstraintCom : ComSingleton<ConstraintCom>
{
    /// <summary>A node goes: whatever follows it, or is followed by it, has to know.</summary>
    public void CheckDeleteTarget(int index) { }
}
