using System.Numerics;
using System.Runtime.InteropServices;
using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// What a posed body can rest on: its lowest points in square cells of the ground, without legs that hang from a seat and without arms on
/// which it leans, for which <see cref="Hold"/> finds a place.
/// </summary>
sealed class Underside
{
    public const float CellMetres = 0.03f;
    const float HipsMetres = 0.1f;
    const float ShadowMetres = 0.2f;
    const float ReachMetres = 3;
    const float UnevenMetres = 0.02f;
    const float LeastFlatness = 0.9f;   // the sides of a pillow are steeper
    const float SoftMetres = 0.04f;   // flesh that a pose presses into the ground sinks into a seat, too

    readonly ArchiveActor figure;
    readonly Vector3[] points;

    Underside(ArchiveActor figure, Vector3[] points, Vector3[] hangingLegs)
    {
        this.figure = figure;
        this.points = points;
        HangingLegs = hangingLegs;
        Bounds = Bounds.Of(points);
        var hips = figure.rig.Hips.Position;
        Buttocks = hips with { Y = LowestAround(hips) };
        Hips = Sits ? Buttocks : hips with { Y = Ground };
    }

    public static int Cell(float metres) => (int)MathF.Floor(metres / CellMetres);
    public static float Centre(int cell) => (cell + 0.5f) * CellMetres;

    public static Bounds BoundsOf(ArchiveActor figure) =>
        figure.Object.AllBelow<SkinnedRenderer>().Aggregate(Bounds.Empty, static (box, skin) => box.With(skin.WorldBounds));

    public static Underside Of(ArchiveActor figure)
    {
        var twists = figure.Object.Below<Twists>();
        twists?.Settle();   // the skin is needed before the end of this frame
        var knees = IsSitting(figure.rig) ? new[] { BonePath.LeftLeg, BonePath.RightLeg }.Select(BoneAt).ToArray() : [];
        var arms = Seat.LeansBack(figure) ? new[] { BonePath.LeftForeArm, BonePath.RightForeArm }.Select(BoneAt).ToArray() : [];
        var points = new List<Vector3>();
        var hangingLegs = new List<Vector3>();
        foreach (var skin in figure.Object.AllBelow<SkinnedRenderer>())
        {
            var toWorld = skin.Transform.LocalToWorld;
            var lists = Array.ConvertAll(skin.Bones, bone => ListOf(twists?.JointOf(bone) ?? bone));
            var vertices = skin.Bake().Positions;
            for (var i = 0; i < vertices.Length; i++)
                lists[skin.Mesh!.Skin!.Bones[i * 4]]?.Add(Pressed(Vector3.Transform(vertices[i], toWorld)));
        }
        return new(figure, [.. points], [.. hangingLegs]);

        Vector3 Pressed(Vector3 point)
        {
            var depth = figure.SeenPosition.Y - point.Y;
            return depth is > 0 and < SoftMetres ? point with { Y = figure.SeenPosition.Y } : point;
        }

        Transform BoneAt(BonePath path) => figure.rig.GetBindingNode(path)!;

        List<Vector3>? ListOf(Transform joint) => Array.Exists(knees, joint.IsWithin) ? hangingLegs
            : Array.Exists(arms, joint.IsWithin) ? null : points;
    }

    /// <summary>Whether the thighs are level and a foot is far below them, as on a chair.</summary>
    internal static bool IsSitting(IKComponent rig)
    {
        const float LevelSlope = 0.6f;   // the sine of the angle below the horizontal
        const float HangingSlope = 0.45f;
        return Math.Abs(Slope(BonePath.LeftUpLeg, BonePath.LeftLeg)) < LevelSlope
            && Math.Abs(Slope(BonePath.RightUpLeg, BonePath.RightLeg)) < LevelSlope
            && Math.Max(Slope(BonePath.LeftUpLeg, BonePath.LeftFoot), Slope(BonePath.RightUpLeg, BonePath.RightFoot)) > HangingSlope;

        float Slope(BonePath from, BonePath to)
        {
            var bone = rig.GetBindingNode(to)!.Position - rig.GetBindingNode(from)!.Position;
            return -bone.Y / bone.Length();
        }
    }

    public Bounds Bounds { get; }
    public Vector3[] HangingLegs { get; }
    public bool Sits => HangingLegs.Length > 0;
    public bool Lies => Seat.IsLying(figure);
    public Vector3 Forward => figure.Seen.Forward;
    public Vector3 Place => figure.SeenPosition;

    /// <summary>The height of the ground in the pose.</summary>
    public float Ground => figure.SeenPosition.Y;

    public Vector3 Buttocks { get; }

    /// <summary>The point below the hips that has to be on a seat: the buttocks of those who sit, and the ground of all others.</summary>
    public Vector3 Hips { get; }

    public bool IsInAir => !Sits && Bounds.Min.Y > Ground + Seat.GiveMetres;

    /// <summary>A place on the ground below the hips, which stands for somebody who jumps.</summary>
    public Underside Shadow
    {
        get
        {
            var centre = figure.rig.Hips.Position with { Y = Ground };
            var steps = (int)(ShadowMetres / CellMetres);
            var square = from x in Enumerable.Range(-steps / 2, steps)
                         from z in Enumerable.Range(-steps / 2, steps)
                         select centre + new Vector3(x, 0, z) * CellMetres;
            return new(figure, [.. square], []);
        }
    }

    public (int X, int Z, float Height)[] Cells => field ??= FindCells();

    (int X, int Z, float Height)[] FindCells()
    {
        var lowest = new Dictionary<(int X, int Z), float>();
        foreach (var point in points)
        {
            ref var height = ref CollectionsMarshal.GetValueRefOrAddDefault(lowest, (Cell(point.X), Cell(point.Z)), out var exists);
            height = exists ? Math.Min(height, point.Y) : point.Y;
        }
        return [.. lowest.Select(static cell => (cell.Key.X, cell.Key.Z, cell.Value))];
    }

    float LowestAround(Vector3 centre) =>
        points.Where(point => Vector2.Distance(new(point.X, point.Z), new(centre.X, centre.Z)) < HipsMetres)
            .Select(static point => point.Y).DefaultIfEmpty(centre.Y).Min();

    /// <summary>Whether most of the body lies on a piece of furniture. The knees may be beside a bench.</summary>
    public bool RestsOn(Relief furniture)
    {
        const float LeastShare = 0.6f;
        return CellsOn(furniture) > LeastShare * Cells.Count(IsLow);
    }

    /// <summary>Whether a cell is one of the lowest, which carry the body.</summary>
    bool IsLow((int X, int Z, float Height) cell) => cell.Height < Bounds.Min.Y + Seat.GiveMetres;

    /// <summary>How many of the lowest cells are on a piece of furniture.</summary>
    public int CellsOn(Relief furniture) => Cells.Count(cell => IsLow(cell) && furniture[cell.X, cell.Z] is var top
        && top > furniture.Floor + Seat.GiveMetres && Math.Abs(top - cell.Height) < Seat.GiveMetres);

    /// <summary>Whether a part of the body is below the top of a piece of furniture.</summary>
    public bool IsInside(Relief furniture) => Array.Exists(Cells, cell => cell.Height < furniture[cell.X, cell.Z] - Seat.GiveMetres);

    /// <summary>
    /// How far the body has to rise after a move until no part of it is in the seat, which may be lower between two cushions. What stands
    /// on the seat, such as a backrest, does not count.
    /// </summary>
    /// <param name="tooHigh">How much too high the move may be, in metres.</param>
    public float Lift(List<Collider> seat, Vector3 move, float tooHigh)
    {
        var lift = move.Y - tooHigh;
        foreach (var point in points)
            if (Physics.Ray(new(point + move + ReachMetres * Vector3.UnitY, -Vector3.UnitY), seat, out var top, ReachMetres + tooHigh)
                && top.Distance > ReachMetres - UnevenMetres && top.Normal.Y > LeastFlatness) lift = Math.Max(lift, top.Point.Y - point.Y);
        return lift;
    }
}
