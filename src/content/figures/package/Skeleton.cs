using Tovix.Platform;

namespace Tovix.Content;

/// <summary>Creates a figure's bones as scene objects.</summary>
static class Skeleton
{
    /// <summary>Returns the bones in rig order. Helpers become siblings of the hips, so that they appear in no bone list.</summary>
    public static Transform[] Build(Rig rig, SceneObject model, bool helpers)
    {
        var armature = new SceneObject("Armature", model.Transform).Transform;
        var bones = new Transform[helpers ? rig.Bones.Count : rig.SkeletonSize];
        for (var i = 0; i < bones.Length; i++)
        {
            var bone = rig.Bones[i];
            bones[i] = new SceneObject(bone.Name, i < rig.SkeletonSize && bone.Parent >= 0 ? bones[bone.Parent] : armature).Transform;
            bones[i].Position = bone.At;
        }
        model.Add<Humanoid>();
        if (helpers)
            model.Add<Twists>(twists => twists.Bones =
            [
                .. rig.Helpers.Select(h => new TwistBone
                {
                    Helper = bones[h.Bone],
                    Bone = bones[h.Of],
                    Next = bones[h.Next],
                    Share = h.Share,
                    SwingShare = h.SwingShare,
                    TakesNext = h.TakesNext,
                }),
            ]);
        return bones;
    }
}
