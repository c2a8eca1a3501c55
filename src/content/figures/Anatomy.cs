using System.Numerics;

namespace Tovix.Content;

/// <summary>A finger or toe: four joint positions, each with a radius.</summary>
/// <param name="Limb">The hand or foot that its positions are relative to.</param>
/// <param name="Nail">The direction that the nail faces.</param>
sealed record Digit(string Name, string Limb, Vector3 Origin, Vector4[] Joints, float Scale, Vector3 Nail)
{
    /// <summary>A joint's position in body space (XYZ) and its radius (W).</summary>
    public Vector4 this[int joint] => new(Origin + Joints[joint].AsVector3() * Scale, Joints[joint].W * Scale);

    /// <summary>The spheres that shape the digit: thinner between the joints and fuller at the tip.</summary>
    public Vector4[] Spheres()
    {
        var spheres = new List<Vector4> { Joints[0] };
        for (var i = 1; i < Joints.Length; i++)
        {
            var between = (Joints[i - 1] + Joints[i]) / 2;
            between.Y -= 0.06f;
            between.W *= i == Joints.Length - 1 ? 1.03f : 0.95f;
            spheres.AddRange([between, Joints[i]]);
        }
        return [.. spheres];
    }
}

/// <summary>The joint positions of a figure. The recipe defines those on the centre line and on the right side, which is +x.</summary>
sealed class Anatomy
{
    readonly Dictionary<string, (string? Parent, Vector3 At)> joints = [];

    public Anatomy(RecipeNode recipe)
    {
        foreach (var joint in recipe.List("joints"))
            joints.Add(joint.Text("name")!, (joint.Text("parent"), joint.Point("at")));
        Digits = [.. recipe.List("digits").Select(Read)];
        foreach (var digit in Digits)
            for (var i = 0; i < 4; i++)
                joints.Add(digit.Name + (i + 1),
                    (i > 0 ? digit.Name + i : digit.Limb == "Foot" ? "ToeBase" : digit.Limb, digit[i].AsVector3()));
    }

    public Digit[] Digits { get; }

    /// <summary>All joints, parents first. Includes markers that are not bones, such as "_Face" between the eyes.</summary>
    public IEnumerable<(string Name, string? Parent, Vector3 At)> Joints => joints.Select(j => (j.Key, j.Value.Parent, j.Value.At));

    /// <summary>Returns a joint's position, or the origin for null.</summary>
    public Vector3 At(string? joint) => joint == null ? default : joints[joint].At;

    public Vector3 Face => At("_Face");

    Digit Read(RecipeNode digit) => new(digit.Text("name")!, digit.Text("from")!, At(digit.Text("from")),
        digit.Spheres("pts"), digit.Number("scale", 1), Vector3.Normalize(digit.Point("nail")));
}
