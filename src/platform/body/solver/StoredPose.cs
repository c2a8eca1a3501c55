using System.Numerics;

namespace Tovix.Platform;

/// <summary>The local rotations of some bones at the start of a drag, and after the latest solve.</summary>
sealed class StoredPose(Skeleton skeleton, int[] bones)
{
    readonly Quaternion[] stored = new Quaternion[bones.Length];
    readonly Quaternion[] solved = new Quaternion[bones.Length];

    public void Store()
    {
        RecordSolved();
        solved.CopyTo(stored, 0);
    }

    /// <summary>Call this after each solve, so that <see cref="Restore"/> can detect outside changes.</summary>
    public void RecordSolved()
    {
        for (var i = 0; i < bones.Length; i++) solved[i] = skeleton.LocalRotation[bones[i]];
    }

    /// <summary>
    /// Restores the stored rotations, except that a bone changed by other code keeps its new rotation, which is stored too. Returns
    /// whether there was such a bone.
    /// </summary>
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
