using System.Numerics;

namespace Tovix.Content;

/// <summary>A bone at rest: it is not turned, whatever way it lies.</summary>
/// <param name="Joint">Its name without the side.</param>
/// <param name="Side">1 on the right, which is +x, -1 on the left, 0 in the middle.</param>
sealed record Bone(string Name, string Joint, int Parent, int Side)
{
    public Vector3 At { get; set; }
}

/// <summary>A bone that only the skin knows: it copies another one with a share of its twist, or a twisted limb would be wrung like a sweet.</summary>
/// <param name="Next">The joint at the bone's far end. Its own twist may count too, as a hand's does on the forearm.</param>
sealed record Helper(int Bone, int Of, int Next, bool TakesNext, float Share);

sealed class Rig
{
    readonly Dictionary<string, int> numbers = [];

    public Rig(Entry recipe, Anatomy anatomy)
    {
        foreach (var (joint, parent, at) in anatomy.Joints)
        {
            if (joint.StartsWith('_')) continue;
            foreach (var side in at.X == 0 ? new[] { 0 } : [-1, 1])
                Add(Side(side) + joint, joint, parent == null ? -1 : this[(anatomy.At(parent).X == 0 ? "" : Side(side)) + parent], side, at with { X = at.X * (side == 0 ? 1 : side) });
        }
        SkeletonSize = Bones.Count;
        foreach (var twist in recipe.List("twists"))
            foreach (var side in new[] { -1, 1 })
                Twists.Add(AddHelpers(twist, Side(side)));
    }

    public List<Bone> Bones { get; } = [];
    /// <summary>Helpers follow after these.</summary>
    public int SkeletonSize { get; }
    public List<Helper> Helpers { get; } = [];
    public List<Twist> Twists { get; } = [];

    /// <summary>Where along a limb which share of a twist is reached. The last stop may be the bone itself.</summary>
    public sealed record Twist(int Bone, int Next, float Start, float End, (float Share, int Bone)[] Stops);

    public int this[string bone] => numbers[bone];

    static string Side(int side) => side switch { < 0 => "Left", > 0 => "Right", _ => "" };

    Twist AddHelpers(Entry twist, string side)
    {
        var name = side + twist.Text("bone");
        var (next, takesNext) = (this[side + twist.Text("next")], twist.Has("takesNext"));
        var stops = new List<(float, int)>();
        foreach (var share in twist.Numbers("stops")!)
        {
            if (share == 1 && !takesNext) { stops.Add((1, this[name])); continue; }
            var bone = Bones[this[name]];
            var helper = Add($"{name}Twist{stops.Count}", bone.Joint, this[name], bone.Side, bone.At);
            Helpers.Add(new(helper, this[name], next, takesNext, share));
            stops.Add((share, helper));
        }
        var span = twist.Numbers("span")!;
        return new(this[name], next, span[0], span[1], [.. stops]);
    }

    int Add(string name, string joint, int parent, int side, Vector3 at)
    {
        Bones.Add(new(name, joint, parent, side) { At = at });
        return numbers[name] = Bones.Count - 1;
    }
}
