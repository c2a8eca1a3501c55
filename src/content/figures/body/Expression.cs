using System.Numerics;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>A face shape as moves of the skin: soft pulls, turns of the jaw and of the lids. Places are measured from between the eyes.</summary>
sealed class Expression
{
    delegate Vector3 Move(Vector3 p, bool upperLip, float jaw);

    readonly List<Move> moves = [];
    readonly List<Func<Vector3, Vector3>> jaws = [];

    public Expression(Entry entry, Vector3 jawJoint, Eyelids lids)
    {
        Name = entry.Text("name")!;
        foreach (var move in entry.List("do"))
            if (move.Has("jaw"))
            {
                var turn = TurnJaw(move.Numbers("jaw")!, jawJoint);
                jaws.Add(turn);
                moves.Add((p, _, jaw) => turn(p) * jaw);
            }
            else moves.Add(move.Has("lid") ? TurnLids(move, lids) : Pull(move));
    }

    public string Name { get; }

    public Vector3 Skin(Vector3 p, bool upperLip, float jaw) =>
        moves.Aggregate(Vector3.Zero, (sum, move) => sum + move(p, upperLip, jaw));

    /// <summary>For what sits on the jaw itself: lower teeth and tongue.</summary>
    public Vector3 OnJaw(Vector3 p) => jaws.Aggregate(Vector3.Zero, (sum, turn) => sum + turn(p));

    static int SideOf(Entry move) => move.Text("side") switch { "right" => 1, "left" => -1, _ => 0 };

    static Func<Vector3, Vector3> TurnJaw(float[] n, Vector3 joint)
    {
        var turn = Maths.AngleAxis(n[1], Vector3.UnitY) * Maths.AngleAxis(n[0], Vector3.UnitX);
        var shift = new Vector3(n[2], n[3], n[4]);
        return p => Vector3.Transform(p - joint, turn) + joint - p + shift;
    }

    static Move TurnLids(Entry move, Eyelids lids)
    {
        var (side, shares) = (new Vector3(SideOf(move), 1, 1), move.Numbers("lid")!);
        return (p, _, _) => lids.Turn(p * side, shares[0], shares[1]) * side;
    }

    /// <summary>All within an ellipsoid goes some way, its middle the furthest. One beside the middle stands for both sides, unless a side is named.</summary>
    static Move Pull(Entry move)
    {
        var n = move.Numbers("pull")!;
        var (center, radii, way, side, lip) = (new Vector3(n[0], n[1], n[2]), new Vector3(n[3], n[4], n[5]), move.Point("by"), SideOf(move), move.Text("lip"));
        int[] sides = center.X == 0 ? [1] : side == 0 ? [1, -1] : [side];
        return (p, upperLip, _) =>
        {
            if (lip == "up" && !upperLip || lip == "down" && upperLip) return default;
            var sum = Vector3.Zero;
            foreach (var s in sides)
            {
                var mirror = new Vector3(s, 1, 1);
                var inside = 1 - ((p * mirror - center) / radii).LengthSquared();
                if (inside > 0) sum += way * mirror * (inside * inside);
            }
            return side == 0 ? sum : sum * Ease.Soft(0.5f + p.X * side / 1.2f);
        };
    }
}
