using System.Numerics;

namespace Tovix.Content;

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

    /// <param name="names">"Hand", "Foot", or the names of digits.</param>
    public IEnumerable<Digit> DigitsOf(string names) => Digits.Where(d => d.Limb == names || names.Split(' ').Contains(d.Name));

    /// <summary>All joints, parents first. Includes markers that are not bones, such as "_Face" between the eyes.</summary>
    public IEnumerable<(string Name, string? Parent, Vector3 At)> Joints => joints.Select(j => (j.Key, j.Value.Parent, j.Value.At));

    /// <summary>Returns a joint's position, or the origin for null.</summary>
    public Vector3 At(string? joint) => joint == null ? default : joints[joint].At;

    public Vector3 Face => At("_Face");

    Digit Read(RecipeNode digit) => new(digit.Text("name")!, digit.Text("from")!, At(digit.Text("from")),
        digit.Spheres("pts"), digit.Number("scale", 1), Vector3.Normalize(digit.Point("nail")));
}
