using Tovix.Platform;
using VuVOD;

namespace Tovix3;

/// <summary>Objects that follow others.</summary>
public sealed class ConstraintCom : ComSingleton<ConstraintCom>
{
    /// <summary>A node goes: whatever follows it, or is followed by it, has to know.</summary>
    public void CheckDeleteTarget(int index) { }

    // What the channel box asks for: one channel, or the whole object, is no longer driven.
    public void SetConstraintForbidden(Transform target, ChannelAxis channel, bool isForbidden) { }
    public void SetConstraintAllForbidden(Transform target, bool isForbidden) { }
    public void DeleteConstraint(Transform target, ChannelAxis channel) { }
    public void DeleteAllConstraint(Transform target) { }
}
