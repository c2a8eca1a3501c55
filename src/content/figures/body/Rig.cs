using System.Numerics;

namespace Tovix.Content;

/// <summary>A bone in the rest pose. Its rotation is identity, whichever direction it points in.</summary>
/// <param name="Joint">The bone's name without "Left" or "Right".</param>
/// <param name="Side">1 on the right, which is +x, -1 on the left, and 0 on the centre line.</param>
sealed record Bone(string Name, string Joint, int Parent, int Side)
{
    public Vector3 At { get; set; }
}

/// <summary>
/// A bone used only for skinning. It follows another bone with a fraction of its twist or swing, which keeps the skin from collapsing.
/// </summary>
/// <param name="Next">The joint at the far end. Its twist can count too, as the hand's does for the forearm.</param>
sealed record Helper(int Bone, int Of, int Next, bool TakesNext, float Share, float SwingShare = 1);

sealed class Rig
{
    readonly Dictionary<string, int> numbers = [];

    public Rig(RecipeNode recipe, Anatomy anatomy)
    {
        foreach (var (joint, parent, at) in anatomy.Joints)
        {
            if (joint.StartsWith('_')) continue;
            foreach (var side in at.X == 0 ? new[] { 0 } : [-1, 1])
            {
                var parentIndex = parent == null ? -1 : this[(anatomy.At(parent).X == 0 ? "" : Side(side)) + parent];
                Add(Side(side) + joint, joint, parentIndex, side, at with { X = at.X * (side == 0 ? 1 : side) });
            }
        }
        SkeletonSize = Bones.Count;
        foreach (var twist in recipe.List("twists"))
            foreach (var side in new[] { -1, 1 })
                Twists.Add(AddHelpers(twist, Side(side)));
        foreach (var bend in recipe.List("bends"))
            foreach (var side in new[] { -1, 1 })
                Bends.Add(AddBend(bend, Side(side)));
    }

    public List<Bone> Bones { get; } = [];
    /// <summary>The number of skeleton bones. The helpers come after them in <see cref="Bones"/>.</summary>
    public int SkeletonSize { get; }
    public List<Helper> Helpers { get; } = [];
    public List<Twist> Twists { get; } = [];
    /// <summary>The helpers that bend half as far as their joints.</summary>
    public List<Helper> Bends { get; } = [];

    /// <summary>How twist is distributed along a limb. The last stop may be the limb's own bone.</summary>
    public sealed record Twist(int Bone, int Next, float Start, float End, (float Share, int Bone)[] Stops);

    public int this[string bone] => numbers[bone];

    /// <summary>Returns each bone's matrix from the rest pose to one in which a bone is turned at its joint.</summary>
    public Matrix4x4[] Turn(int bone, Quaternion rotation)
    {
        var at = Bones[bone].At;
        var half = Quaternion.Slerp(Quaternion.Identity, rotation, 0.5f);
        var bend = Bends.Find(b => b.Of == bone)?.Bone;
        bool IsBelow(int other) => other >= 0 && (other == bone || IsBelow(Bones[other].Parent));
        return [.. Bones.Select((_, i) => i == bend ? half : IsBelow(i) ? rotation : Quaternion.Identity)
            .Select(turn => Matrix4x4.CreateTranslation(-at) * Matrix4x4.CreateFromQuaternion(turn) * Matrix4x4.CreateTranslation(at))];
    }

    static string Side(int side) => side switch { < 0 => "Left", > 0 => "Right", _ => "" };

    Twist AddHelpers(RecipeNode twist, string side)
    {
        var name = side + twist.Text("bone");
        var next = this[side + twist.Text("next")];
        var takesNext = twist.Has("takesNext");
        var stops = new List<(float, int)>();
        foreach (var share in twist.Numbers("stops")!)
        {
            if (share == 1 && !takesNext)
            {
                stops.Add((1, this[name]));
                continue;
            }
            var bone = Bones[this[name]];
            var helper = Add($"{name}Twist{stops.Count}", bone.Joint, this[name], bone.Side, bone.At);
            Helpers.Add(new(helper, this[name], next, takesNext, share));
            stops.Add((share, helper));
        }
        var span = twist.Numbers("span")!;
        return new(this[name], next, span[0], span[1], [.. stops]);
    }

    Helper AddBend(RecipeNode bend, string side)
    {
        var index = this[side + bend.Text("bone")];
        var bone = Bones[index];
        var added = Add($"{bone.Name}Bend", bone.Joint, index, bone.Side, bone.At);
        var helper = new Helper(added, index, this[side + bend.Text("next")], TakesNext: false, Share: 0, SwingShare: 0.5f);
        Helpers.Add(helper);
        return helper;
    }

    int Add(string name, string joint, int parent, int side, Vector3 at)
    {
        Bones.Add(new(name, joint, parent, side) { At = at });
        return numbers[name] = Bones.Count - 1;
    }
}
