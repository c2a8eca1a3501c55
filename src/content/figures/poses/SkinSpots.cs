using System.Numerics;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>What holds at a spot: the vertices touch where they touch in the design, or anywhere, or the first one stays outside.</summary>
enum SpotKind { Fixed, Touching, Outside }

/// <summary>A vertex of one actor and the vertex below it on another one, or on another part of the same one.</summary>
/// <param name="Height">How far the first vertex is above the skin, in metres.</param>
readonly record struct Spot(int Actor, int Vertex, int OtherActor, int OtherVertex, float Height, float Weight, SpotKind Kind);

/// <summary>Finds the spots at which the skins of several actors are near each other.</summary>
sealed class SkinSpots
{
    const float MaxDepth = 0.06f;   // Deeper points would be nearer to the other side of an arm.
    const int SpotsPerPair = 12;

    /// <summary>The parts that must not sink into others. Upper arms and thighs are left out: they press into the trunk.</summary>
    public static readonly string[] Extremities =
        ["Head", "LeftForeArm", "RightForeArm", "LeftHand", "RightHand", "LeftLeg", "RightLeg", "LeftFoot", "RightFoot"];

    readonly SkinPoint[][] skins;
    readonly Part[] parts;

    sealed record Part(int Actor, string Name, int[] Vertices, Bounds Box)
    {
        public bool IsHand => Name.EndsWith("Hand");
        public bool IsFoot => Name.EndsWith("Foot");
        public bool IsShin => Name.EndsWith("Leg") && !Name.EndsWith("UpLeg");
    }

    public SkinSpots(SkinPoint[][] skins)
    {
        this.skins = skins;
        parts = [.. skins.SelectMany(static (skin, actor) => Enumerable.Range(0, skin.Length).GroupBy(v => skin[v].Part, (name, group) =>
        {
            int[] vertices = [.. group];
            return new Part(actor, name, vertices, Bounds.Of(Array.ConvertAll(vertices, v => skin[v].Position)));
        }))];
    }

    /// <summary>Names the two parts that are near each other at a spot.</summary>
    public (int, string, int, string) PartsAt(Spot spot) =>
        (spot.Actor, skins[spot.Actor][spot.Vertex].Part, spot.OtherActor, skins[spot.OtherActor][spot.OtherVertex].Part);

    /// <summary>
    /// The spots that matter in a pose: where hands, shins and trunks touch the other actor, feet its head, and hands the own head.
    /// </summary>
    public Spot[] Contacts()
    {
        const float MaxGap = 0.008f;
        var pairs =
            from a in parts
            from b in parts
            where a.Actor == b.Actor
                ? a.IsHand && b.Name == "Head"
                : a.Actor < b.Actor && (a.IsHand || b.IsHand || a.IsShin || b.IsShin || a.IsFoot && b.Name == "Head"
                    || a.Name == "Trunk" && b.Name == "Trunk")
            select Near(a, b, MaxGap).Where(static s => s.Height > -MaxGap).ToArray();
        return [.. pairs.SelectMany(Spread).Select(static s => s with { Kind = SpotKind.Fixed })];
    }

    /// <summary>The spots at which parts could sink into each other.</summary>
    public Spot[] Surfaces(float reach)
    {
        const float Weight = 1.5f;
        var pairs =
            from a in parts
            from b in parts
            where a.Actor != b.Actor || a != b && !AreJoined(a, b) && (Extremities.Contains(a.Name) || Extremities.Contains(b.Name))
            select Near(a, b, reach);
        return [.. pairs.SelectMany(Spread).Select(static s => s with { Kind = SpotKind.Outside, Weight = Weight })];
    }

    static bool AreJoined(Part a, Part b) => SkinContact.AreJoined(new("", a.Name, default, default), new("", b.Name, default, default));

    Spot[] Near(Part a, Part b, float reach)
    {
        var box = Grown(b.Box, reach);
        if (!a.Box.Intersects(box)) return [];
        var candidates = a.Vertices.Where(v => box.Contains(skins[a.Actor][v].Position)).ToArray();
        var around = Grown(Bounds.Of(Array.ConvertAll(candidates, v => skins[a.Actor][v].Position)), MaxDepth);
        var vertices = b.Vertices.Where(v => around.Contains(skins[b.Actor][v].Position)).ToArray();
        if (vertices.Length == 0) return [];
        var points = Array.ConvertAll(vertices, v => skins[b.Actor][v]);
        var surface = new SkinSurface(points);
        return [.. candidates.AsParallel().AsOrdered().Select(vertex =>
        {
            var nearest = surface.Nearest(skins[a.Actor][vertex].Position);
            var offset = skins[a.Actor][vertex].Position - points[nearest].Position;
            var height = Vector3.Dot(offset, points[nearest].Normal);
            var isNear = offset.Length() < reach || height is < 0 and > -MaxDepth && -height > 0.8f * offset.Length();
            return isNear ? new Spot(a.Actor, vertex, b.Actor, vertices[nearest], height, 1, default) : default;
        }).Where(static spot => spot.Weight > 0)];
    }

    static Bounds Grown(Bounds box, float by) => new(box.Min - new Vector3(by), box.Max + new Vector3(by));

    /// <summary>Picks the deepest spots and others far from them, and shares the weight out among them.</summary>
    IEnumerable<Spot> Spread(Spot[] spots)
    {
        if (spots.Length == 0) return [];
        Vector3 At(Spot spot) => skins[spot.Actor][spot.Vertex].Position;
        var chosen = spots.OrderBy(static s => s.Height).Take(spots.Length > SpotsPerPair ? 4 : 1).ToList();
        while (chosen.Count < Math.Min(SpotsPerPair, spots.Length))
            chosen.Add(spots.MaxBy(spot => chosen.Min(other => Vector3.DistanceSquared(At(other), At(spot)))));
        return chosen.Select(spot => spot with { Weight = 1 / MathF.Sqrt(chosen.Count) });
    }
}
