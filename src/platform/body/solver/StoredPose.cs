using System.Numerics;

namespace Tovix.Platform;

/// <summary>How some bones stood when a drag began, and how the solver left them last.</summary>
sealed class StoredPose(Skeleton skeleton, int[] bones)
{
    readonly Quaternion[] stored = new Quaternion[bones.Length], solved = new Quaternion[bones.Length];

    public void Store()
    {
        RecordSolved();
        solved.CopyTo(stored, 0);
    }

    /// <summary>To be called after each solve.</summary>
    public void RecordSolved()
    {
        for (var i = 0; i < bones.Length; i++) solved[i] = skeleton.LocalRotation[bones[i]];
    }

    /// <summary>True when somebody else has written a bone since: it keeps that pose, in the store too.</summary>
    public bool Restore()
    {
        var edited = false;
        for (var i = 0; i < bones.Length; i++)
        {
            ref var local = ref skeleton.LocalRotation[bones[i]];
            if (local != solved[i])
            {
                stored[i] = local;
                edited = true;
            }
            local = solved[i] = stored[i];
        }
        return edited;
    }
}
