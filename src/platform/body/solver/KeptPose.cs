using System.Numerics;

namespace Tovix.Platform;

/// <summary>How some bones stood when a drag began, and how the solver left them last.</summary>
sealed class KeptPose(Skeleton skeleton, int[] bones)
{
    readonly Quaternion[] stored = new Quaternion[bones.Length], left = new Quaternion[bones.Length];

    public void Store()
    {
        Leave();
        left.CopyTo(stored, 0);
    }

    /// <summary>To be called after each solve.</summary>
    public void Leave()
    {
        for (var i = 0; i < bones.Length; i++) left[i] = skeleton.LocalRotation[bones[i]];
    }

    /// <summary>True when somebody else has written a bone since: it keeps that pose, in the store too.</summary>
    public bool Restore()
    {
        var edited = false;
        for (var i = 0; i < bones.Length; i++)
        {
            ref var local = ref skeleton.LocalRotation[bones[i]];
            if (local != left[i])
            {
                stored[i] = local;
                edited = true;
            }
            local = left[i] = stored[i];
        }
        return edited;
    }
}
