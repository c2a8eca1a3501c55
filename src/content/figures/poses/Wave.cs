using Tovix.Platform;

namespace Tovix.Content;

/// <summary>The one clip that every figure brings along: it waves. Its animator stands still until somebody plays it.</summary>
static class Wave
{
    const float Seconds = 1.2f;
    const int ArmTwist = 50, HandInOut = 54;   // muscles of the right arm

    // How far the forearm has swung, over one round.
    static readonly float[] swings = [0, 1, 0, -1, 0];

    /// <param name="humanoid">Is left in some pose.</param>
    public static AnimatorController Make(Humanoid humanoid)
    {
        var design = PosesFile.Read().Poses.First(p => p.Name == "waving");
        var clip = new Clip("wave") { Wrap = ClipWrap.Loop };
        var curves = new Dictionary<(string Path, string Property), Curve>();
        for (var i = 0; i < swings.Length; i++)
        {
            var pose = design.Make();
            pose[ArmTwist] += 0.25f * swings[i];
            pose[HandInOut] += 0.4f * swings[i];
            humanoid.Write(pose);
            foreach (var (path, property, value) in Values(humanoid))
            {
                if (!curves.TryGetValue((path, property), out var curve)) curves[(path, property)] = curve = new();
                curve.Add(Seconds * i / (swings.Length - 1), value);
            }
        }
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
            var turn = bone.LocalRotation;
            for (var part = 0; part < 4; part++) yield return (path, $"localRotation.{"xyzw"[part]}", turn[part]);
        }
    }

    static string PathTo(Transform bone, Transform root) =>
        bone.Parent == root ? bone.Object.Name : $"{PathTo(bone.Parent!, root)}/{bone.Object.Name}";
}
