using System.Numerics;

namespace Tovix.Content;

/// <summary>A finger or toe: four joints with the radius of the flesh there.</summary>
/// <param name="Limb">The hand or foot that its places are measured from.</param>
/// <param name="Nail">The way that the nail looks.</param>
sealed record Digit(string Name, string Limb, Vector3 Origin, Vector4[] Joints, float Scale, Vector3 Nail)
{
    /// <summary>A joint's place in the body, and its radius.</summary>
    public Vector4 this[int joint] => new(Origin + Joints[joint].AsVector3() * Scale, Joints[joint].W * Scale);

    /// <summary>Thinner between the joints; the pad of the last part is full.</summary>
    public Vector4[] Flesh()
    {
        var flesh = new List<Vector4> { Joints[0] };
        for (var i = 1; i < Joints.Length; i++)
        {
            var between = (Joints[i - 1] + Joints[i]) / 2;
            between.Y -= 0.06f;
            between.W *= i == Joints.Length - 1 ? 1.03f : 0.95f;
            flesh.AddRange([between, Joints[i]]);
        }
        return [.. flesh];
    }
}

/// <summary>Where the joints of a figure are. The recipe knows the middle ones and those of the right side, which is +x.</summary>
sealed class Anatomy
{
    readonly Dictionary<string, (string? Parent, Vector3 At)> joints = [];

    public Anatomy(Entry recipe)
    {
        foreach (var joint in recipe.List("joints"))
            joints.Add(joint.Text("name")!, (joint.Text("parent"), joint.Point("at")));
        Digits = [.. recipe.List("digits").Select(Read)];
        foreach (var digit in Digits)
            for (var i = 0; i < 4; i++)
                joints.Add(digit.Name + (i + 1), (i > 0 ? digit.Name + i : digit.Limb == "Foot" ? "ToeBase" : digit.Limb, digit[i].AsVector3()));
    }

    public Digit[] Digits { get; }

    /// <summary>All, parents first, with those that only mark a place ("_Face", between the eyes).</summary>
    public IEnumerable<(string Name, string? Parent, Vector3 At)> Joints => joints.Select(j => (j.Key, j.Value.Parent, j.Value.At));

    /// <summary>The origin for no name.</summary>
    public Vector3 At(string? joint) => joint == null ? default : joints[joint].At;

    public Vector3 Face => At("_Face");

    Digit Read(Entry digit) => new(digit.Text("name")!, digit.Text("from")!, At(digit.Text("from")),
        digit.Balls("pts"), digit.Number("scale", 1), Vector3.Normalize(digit.Point("nail")));
}
