using Tovix.Platform;

namespace Tovix3;

/// <summary>The skeleton that all poses pass through: a frame holds its local rotations, and muscles carry them to figures of any build.</summary>
public sealed class StandardSkeleton : Component
{
    static StandardSkeleton? shared;

    /// <summary>The one that all figures share. Nobody sees it.</summary>
    public static StandardSkeleton Shared
    {
        get
        {
            if (shared.Alive()) return shared;
            var model = Resources.Load<SceneObject>("ik/STD_SKL")!.Copy();
            (model.Name, model.Persistent, model.Active) = ("STD_SKL", true, false);
            return shared = model.Get<StandardSkeleton>() ?? model.Add<StandardSkeleton>();
        }
    }

    public Humanoid GetAnimator() => Get<Humanoid>()!;

    /// <summary>Relative to a root: the skeleton itself when null.</summary>
    public HumanPose GetPose(Transform? root = null) => GetAnimator().Read(root);
    public void SetPose(HumanPose pose) => GetAnimator().Write(pose);
}
