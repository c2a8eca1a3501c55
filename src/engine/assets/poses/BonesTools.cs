/*
 * Builds a figure's joint map in two stages that share one dictionary. The rows of BoneConfig
 * first supply the joints that its Humanoid knows; extra neck, spine, fingertip and toe joints are
 * then found by walking down from those, so the table must come first. A figure without a Humanoid
 * yields an empty map.
 */
using Tovix.Platform;

namespace Tovix3;

/// <summary>Finds the joints of a figure.</summary>
public static class BonesTools
{
    // Each toe's name in models, its name in BonePath, and its child index under the toe base as a fallback.
    static readonly (string Name, string Group, int ChildIndex)[] Toes =
        [("Index", "Index", 1), ("Thumb", "ExtraFinger", 0), ("Middle", "Middle", 2), ("Pinky", "Pincky", 3), ("Ring", "Ring", 4)];

    static List<BoneMapper>? config;

    /// <summary>
    /// Read once; a missing or unreadable table is cached as an empty list, so it is not tried
    /// again.
    /// </summary>
    static List<BoneMapper> Config =>
        config ??= Resources.Load<string>("config/ik/BoneConfig") is { } text
            ? Json.Read<List<BoneMapper>>(text, "config/ik/BoneConfig") ?? []
            : [];

    /// <summary>
    /// Returns all of a figure's joints: the <see cref="Humanoid"/> bones and the extra joints found among their children.
    /// </summary>
    public static Dictionary<BonePath, Transform> BoneBinding(Transform root)
    {
        var joints = new Dictionary<BonePath, Transform>();
        if (root.Object.Below<Humanoid>(hidden: true) is not { } figure) return joints;
        foreach (var row in Config)
            if (figure.Bone(row.human) is { } bone) joints[row.bonePath] = bone;
        var head = joints.GetValueOrDefault(BonePath.Head);
        // With no extra neck joint, the neck's first child can be the head itself, which must not
        // be listed twice.
        if (FirstChild(BonePath.Neck) is { } neck && neck != head) joints.TryAdd(BonePath.Neck1, neck);
        if (FirstChild(BonePath.Spine) is { } spine) joints.TryAdd(BonePath.Spine2, spine);
        // Visits the ten fingertips, since each finger has four consecutive values: LeftHandIndex4
        // is looked up below LeftHandIndex3. A tip without such a child is dropped, even if the
        // table mapped it.
        for (var joint = BonePath.LeftHandIndex4; joint < BonePath.LeftFootIndex1; joint += 4)
            if (FirstChild(joint - 1) is { } tip) joints[joint] = tip;
            else joints.Remove(joint);
        foreach (var side in new[] { "Left", "Right" })
            if (joints.TryGetValue(Enum.Parse<BonePath>(side + "ToeBase"), out var toeBase))
                foreach (var (name, group, childIndex) in Toes)
                    FindFingers(joints, toeBase, Enum.Parse<BonePath>($"{side}Foot{group}1"), name, childIndex);
        return joints;

        Transform? FirstChild(BonePath parent) =>
            joints.TryGetValue(parent, out var bone) && bone.Children is [var child, ..] ? child : null;
    }

    static void FindFingers(Dictionary<BonePath, Transform> joints, Transform toeBase, BonePath first, string name, int childIndex)
    {
        var joint = toeBase.Children.FirstOrDefault(c => c.Object.Name.Contains(name, StringComparison.OrdinalIgnoreCase))
            ?? (childIndex < toeBase.Children.Count ? toeBase.Children[childIndex] : null);
        for (var i = 0; i < 4 && joint != null; i++)
        {
            // Relies on a toe's four joints being consecutive in BonePath; a shorter chain leaves
            // the rest unset.
            joints[first + i] = joint;
            joint = joint.Children is [var next, ..] ? next : null;
        }
    }
}
