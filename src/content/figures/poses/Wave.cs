/*
 * Builds a looping clip by posing a skeleton and reading its bone transforms back. Make writes one
 * variant of the waving pose for each entry in swings, Values samples the bones after each write,
 * and the samples collect in one curve per path and property. The curves then go into the clip,
 * which the returned controller holds in a single state.
 */
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>The waving animation that every figure ships with. Its animator is paused until it is played.</summary>
static class Wave
{
    const float Seconds = 1.2f;
    const int ArmTwist = 50;   // Muscle indices of the right arm.
    const int HandInOut = 54;

    // The forearm's swing at each key of one cycle.
    static readonly float[] swings = [0, 1, 0, -1, 0];

    /// <param name="humanoid">The skeleton to record on. Its pose is overwritten.</param>
    public static AnimatorController Make(Humanoid humanoid)
    {
        var design = PosesFile.Read().Poses.First(p => p.Name == "waving");
        var clip = new Clip("wave") { Wrap = ClipWrap.Loop };
        var curves = new Dictionary<(string Path, string Property), Curve>();
        for (var i = 0; i < swings.Length; i++)
        {
            // Made anew for each key, so that the offsets below start from the design instead of
            // adding up over the loop.
            var pose = design.Make();
            pose[ArmTwist] += 0.25f * swings[i];
            pose[HandInOut] += 0.4f * swings[i];
            humanoid.Write(pose);
            foreach (var (path, property, value) in Values(humanoid))
            {
                if (!curves.TryGetValue((path, property), out var curve)) curves[(path, property)] = curve = new();
                // Spaces the keys evenly: with five swings, i = 1 falls at 1.2 * 1 / 4 = 0.3 s.
                // The last falls at 1.2 s with the same swing as the first, so the loop closes
                // without a jump.
                curve.Add(Seconds * i / (swings.Length - 1), value);
            }
        }
        // A curve whose keys all have exactly the same value is reduced to its first key.
        foreach (var ((path, property), curve) in curves)
            clip.Bind(path, property, curve.Keys.All(k => k.Value == curve.Keys[0].Value) ? new Curve([curve.Keys[0]]) : curve);
        return new() { Name = "wave", Layers = [new() { Name = "Base Layer", States = [new("wave", clip)] }] };
    }

    static IEnumerable<(string Path, string Property, float Value)> Values(Humanoid humanoid)
    {
        for (var i = 0; i < HumanBones.Count; i++)
        {
            if (humanoid.Bone((HumanBone)i) is not { } bone) continue;
            var path = PathTo(bone, humanoid.Transform);
            if (i == 0)
                for (var axis = 0; axis < 3; axis++) yield return (path, $"localPosition.{"xyz"[axis]}", bone.LocalPosition[axis]);
            var rotation = bone.LocalRotation;
            for (var component = 0; component < 4; component++)
                yield return (path, $"localRotation.{"xyzw"[component]}", rotation[component]);
        }
    }

    /// <summary>
    /// Climbs recursively until the parent is the root, so the bone must be a descendant of it. The
    /// root's own name is not in the path.
    /// </summary>
    static string PathTo(Transform bone, Transform root) =>
        bone.Parent == root ? bone.Object.Name : $"{PathTo(bone.Parent!, root)}/{bone.Object.Name}";
}
