using System.Numerics;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>
/// A facial blend shape built from soft pulls and rotations of the jaw and eyelids. Positions are relative to the point between the eyes.
/// </summary>
sealed class Expression
{
    delegate Vector3 Deformer(Vector3 p, bool upperLip, float jaw);

    readonly List<Deformer> deformers = [];
    readonly List<Func<Vector3, Vector3>> jawDeformers = [];

    public Expression(RecipeNode entry, Vector3 jawJoint, Vector3 eye, Eyelids lids)
    {
        Name = entry.Text("name")!;
        foreach (var move in entry.List("do"))
            if (move.Has("jaw"))
            {
                var rotation = RotateJaw(move.Numbers("jaw")!, jawJoint);
                jawDeformers.Add(rotation);
                deformers.Add((p, _, jaw) => rotation(p) * jaw);
            }
            else if (move.Has("teeth"))
            {
                var shift = move.Point("teeth");
                jawDeformers.Add(_ => shift);
            }
            else deformers.Add(move.Has("lid") ? MoveLids(move, eye, lids) : Pull(move));
    }

    public string Name { get; }

    public Vector3 Skin(Vector3 p, bool upperLip, float jaw) =>
        deformers.Aggregate(Vector3.Zero, (sum, move) => sum + move(p, upperLip, jaw));

    /// <summary>The offset of the lower teeth and the tongue, which move with the jaw.</summary>
    public Vector3 OnJaw(Vector3 p) => jawDeformers.Aggregate(Vector3.Zero, (sum, rotation) => sum + rotation(p));

    static int SideOf(RecipeNode move) => move.Text("side") switch { "right" => 1, "left" => -1, _ => 0 };

    static Func<Vector3, Vector3> RotateJaw(float[] n, Vector3 joint)
    {
        var rotation = Maths.AngleAxis(n[1], Vector3.UnitY) * Maths.AngleAxis(n[0], Vector3.UnitX);
        var shift = new Vector3(n[2], n[3], n[4]);
        return p => Vector3.Transform(p - joint, rotation) + joint - p + shift;
    }

    static Deformer MoveLids(RecipeNode move, Vector3 eye, Eyelids lids)
    {
        var side = new Vector3(SideOf(move), 1, 1);
        var shares = move.Numbers("lid")!;
        return (p, _, _) => lids.Offset(p * side - eye, shares[0], shares[1]) * side;
    }

    /// <summary>
    /// Moves the skin inside an ellipsoid, most strongly at its centre. An off-centre pull is mirrored unless it names a side.
    /// </summary>
    static Deformer Pull(RecipeNode move)
    {
        var n = move.Numbers("pull")!;
        var center = new Vector3(n[0], n[1], n[2]);
        var radii = new Vector3(n[3], n[4], n[5]);
        var offset = move.Point("by");
        var side = SideOf(move);
        var lip = move.Text("lip");
        int[] sides = center.X == 0 ? [1] : side == 0 ? [1, -1] : [side];
        return (p, upperLip, _) =>
        {
            if (lip == "up" && !upperLip || lip == "down" && upperLip) return default;
            var sum = Vector3.Zero;
            foreach (var s in sides)
            {
                var mirror = new Vector3(s, 1, 1);
                var inside = 1 - ((p * mirror - center) / radii).LengthSquared();
                if (inside > 0) sum += offset * mirror * (inside * inside);
            }
            return side == 0 ? sum : sum * Ease.SmoothStep(0.5f + p.X * side / 1.2f);
        };
    }
}
