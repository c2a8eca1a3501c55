using System.Numerics;
using System.Runtime.CompilerServices;

namespace Tovix.Platform;

/// <summary>
/// Cuts the floor out of what is drawn on the ground. The floor would hide it anyway, but a software renderer blends hidden pixels, too.
/// </summary>
sealed class GroundCutter
{
    // In metres. One that lies higher lets the ground show below its edge, and the grid is drawn over one that lies deeper.
    const float MaxHeight = 0.005f;
    const float MaxDepth = 0.02f;

    // The lines through the four sides of the floor divide a quad into nine pieces.
    const int Sides = 4;
    const int Pieces = 9;
    const int MaxCorners = 4 + Sides;

    record struct Corner(Vector3 Position, Vector2 Uv, Vector2 OnGround);

    [InlineArray(Sides)]
    struct Quad
    {
        Vector2 corner;
    }

    sealed class Cut
    {
        public readonly Mesh Mesh = new("ground around a floor")
        {
            Positions = new Vector3[Pieces * MaxCorners],
            Uv = new Vector2[Pieces * MaxCorners],
            Parts = [new([.. Enumerable.Range(0, Pieces).SelectMany(Fan)])],
        };
        public Matrix4x4 ToWorld;
        public Quad Floor;
        public int Length;
    }

    readonly Dictionary<Mesh, Cut> cuts = [];
    Quad floor;
    bool hasFloor;

    /// <summary>Selects the largest floor that hides the ground from the camera.</summary>
    public void FindFloor(List<DrawItem> opaque, Camera camera)
    {
        hasFloor = false;
        if (camera.Orthographic ? camera.Transform.Forward.Y >= 0 : camera.Transform.Position.Y <= MaxHeight) return;
        var largest = 0f;
        foreach (var item in opaque)
        {
            if (item.Renderer is SkinnedRenderer || !Painter.HidesWhatIsBehind(item)) continue;
            var found = item.Mesh.Floor ??= Floor.Find(item.Mesh);
            if (item.Part != found.Part || !IsOnGround(found, item.ToWorld, out var quad)) continue;
            var area = Math.Abs(Cross(quad[1] - quad[0], quad[3] - quad[0]));
            if (area <= largest) continue;
            largest = area;
            floor = quad;
            hasFloor = true;
        }
    }

    static bool IsOnGround(Floor floor, in Matrix4x4 toWorld, out Quad quad)
    {
        quad = default;
        for (var i = 0; i < Sides; i++)
        {
            var corner = Vector3.Transform(floor.Corners[i], toWorld);
            if (corner.Y is < -MaxDepth or > MaxHeight) return false;
            quad[i] = new(corner.X, corner.Z);
        }
        return toWorld.M22 > 0;
    }

    /// <summary>Returns the part of a flat mesh with four vertices that lies outside the floor.</summary>
    public Mesh Apply(Mesh mesh, in Matrix4x4 toWorld)
    {
        if (!hasFloor) return mesh;
        if (!cuts.TryGetValue(mesh, out var cut)) cuts[mesh] = cut = new();
        if (cut.ToWorld == toWorld && ((ReadOnlySpan<Vector2>)cut.Floor).SequenceEqual(floor)) return cut.Mesh;
        cut.ToWorld = toWorld;
        cut.Floor = floor;
        cut.Length = 0;
        Span<Corner> corners = stackalloc Corner[4];
        for (var i = 0; i < 4; i++)
        {
            var world = Vector3.Transform(mesh.Positions[i], toWorld);
            corners[i] = new(mesh.Positions[i], mesh.Uv.Length > 0 ? mesh.Uv[i] : default, new(world.X, world.Z));
        }
        Divide(corners, 0, false, cut);
        cut.Mesh.Positions.AsSpan(cut.Length).Clear();
        cut.Mesh.Positions = cut.Mesh.Positions;
        cut.Mesh.Uv = cut.Mesh.Uv;
        return cut.Mesh;
    }

    // Each line divides all pieces, so that neighbours share whole edges. Otherwise pixels could be missing between them.
    void Divide(ReadOnlySpan<Corner> piece, int side, bool isOutside, Cut cut)
    {
        if (piece.Length < 3) return;
        if (side == Sides)
        {
            if (isOutside) Add(piece, cut);
            return;
        }
        Span<Corner> part = stackalloc Corner[MaxCorners];
        var start = floor[side];
        var along = floor[(side + 1) % Sides] - start;
        var inward = new Vector2(-along.Y, along.X);
        if (Vector2.Dot(inward, floor[(side + 2) % Sides] - start) < 0) inward = -inward;
        Divide(part[..Clip(piece, start, inward, part)], side + 1, isOutside, cut);
        Divide(part[..Clip(piece, start, -inward, part)], side + 1, true, cut);
    }

    // Keeps what lies in the given direction from a line.
    static int Clip(ReadOnlySpan<Corner> piece, Vector2 start, Vector2 direction, Span<Corner> kept)
    {
        var count = 0;
        for (var i = 0; i < piece.Length; i++)
        {
            var (a, b) = (piece[i], piece[(i + 1) % piece.Length]);
            var (fromA, fromB) = (Vector2.Dot(a.OnGround - start, direction), Vector2.Dot(b.OnGround - start, direction));
            if (fromA >= 0) kept[count++] = a;
            if (fromA * fromB >= 0) continue;
            var t = fromA / (fromA - fromB);
            kept[count++] = new(Vector3.Lerp(a.Position, b.Position, t), Vector2.Lerp(a.Uv, b.Uv, t),
                Vector2.Lerp(a.OnGround, b.OnGround, t));
        }
        return count;
    }

    // All pieces take up the same space, so that the indices never change.
    static void Add(ReadOnlySpan<Corner> piece, Cut cut)
    {
        for (var i = 0; i < MaxCorners; i++)
        {
            var corner = piece[Math.Min(i, piece.Length - 1)];
            cut.Mesh.Positions[cut.Length] = corner.Position;
            cut.Mesh.Uv[cut.Length] = corner.Uv;
            cut.Length++;
        }
    }

    static IEnumerable<int> Fan(int piece)
    {
        var first = piece * MaxCorners;
        return Enumerable.Range(first + 1, MaxCorners - 2).SelectMany(corner => new[] { first, corner, corner + 1 });
    }

    static float Cross(Vector2 a, Vector2 b) => a.X * b.Y - a.Y * b.X;
}
