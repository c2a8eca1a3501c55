using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// The reference skeleton for retargeting. Frames store its local rotations, and muscles transfer them to figures of any build.
/// </summary>
public sealed class StandardSkeleton : Component
{
    public const string Template = "ik/STD_SKL";

    static StandardSkeleton? shared;

    /// <summary>The hidden instance that all figures share.</summary>
    public static StandardSkeleton Shared
    {
        get
        {
            if (shared.Alive()) return shared;
            var model = Resources.Load<SceneObject>(Template)!.Copy();
            model.Name = "STD_SKL";
            model.Persistent = true;
            model.Active = false;
            return shared = model.Get<StandardSkeleton>() ?? model.Add<StandardSkeleton>();
        }
    }

    public Humanoid GetAnimator() => Get<Humanoid>()!;
    /// <summary>The skeleton's bones by their part in the body.</summary>
    public Humanoid GetReference() => GetAnimator();

    /// <summary>Returns the pose relative to <paramref name="root"/>, which defaults to the skeleton itself.</summary>
    public HumanPose GetPose(Transform? root = null) => GetAnimator().Read(root);
    public void SetPose(HumanPose pose) => GetAnimator().Write(pose);
}
