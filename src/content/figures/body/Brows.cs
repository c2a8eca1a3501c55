using System.Numerics;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>
/// Makes the hairs of the eyebrows, which lie as flat strokes over the coloured skin there. They stand up beside the nose, and lean to the
/// side further out.
/// </summary>
static class Brows
{
    const int Hairs = 53;
    const float FirstLean = 64;   // In degrees from the line of the brow.
    const float LastLean = 8;
    const float LongestCm = 1.1f;
    const float LiftCm = 0.062f;   // Raised brows bulge below them.
    const float WidthCm = 0.034f;
    const float RootWidth = 0.2f;   // As a part of the width in the middle.
    const float InnerFade = 0.45f;   // In centimetres: where the colour below the hairs begins. A full one would end like a cut-out.

    // They differ a little, so that they can be told apart.
    static readonly float[] tones = [0.92f, 1.01f, 0.96f, 1.04f, 0.98f];

    // How much further up they reach than the colour below them. Only a few do, or the edge of the brow would look like a saw.
    static readonly float[] fullness = [0.75f, 1.15f, 0.9f, 1.3f, 0.6f, 1, 0.8f];

    // How much skin shows through each point of a hair.
    static readonly float[] fades = [0.4f, 0.4f, 0, 0, 0.2f, 0.2f, 0.55f];

    static readonly int[] corners = [0, 1, 2, 2, 1, 3, 2, 3, 4, 4, 3, 5, 4, 5, 6];

    /// <param name="line">The middle of the right brow from the nose outwards, relative to the face, and half its width.</param>
    public static RigidMesh Make(Vector4[] line, Vector3 face, Vector3 color, DistanceField sdf, Body body)
    {
        line = [.. line.Select(s => new Vector4(sdf.Project(face + s.AsVector3(), 1.5f, 0.15f, 14), s.W))];
        var positions = new List<Vector3>();
        var paint = new List<Vector4>();
        var indices = new List<int>();
        for (var i = 0; i < Hairs; i++)
        {
            var share = i / (Hairs - 1f);
            Vector3 Lay(Vector3 p)
            {
                p = sdf.Project(p, 0.3f, 0.1f, 6);
                return p + sdf.Normal(p, 0.1f) * LiftCm;
            }
            var hair = Array.ConvertAll(Hair(line, share, fullness[i % fullness.Length], sdf), Lay);
            var tone = new Vector4(color * tones[i % tones.Length], 0);
            foreach (var side in (ReadOnlySpan<int>)[1, -1])
            {
                var first = positions.Count;
                positions.AddRange(hair.Select(p => p with { X = p.X * side }));
                paint.AddRange(fades.Select(bare => tone with { W = RigidMesh.UndrawnHair - bare }));
                indices.AddRange((side > 0 ? corners : corners.Reverse()).Select(corner => first + corner));
            }
        }
        return new("Head")
        {
            Positions = [.. positions],
            Normals = [.. positions.Select(p => sdf.Normal(p, 0.1f))],
            Indices = [.. indices],
            Paint = [.. paint],
            Anchors = [.. positions.Select(Anchors(body))],
        };
    }

    /// <summary>How much skin shows through the colour below the hairs.</summary>
    /// <param name="p">A position relative to the face.</param>
    public static float Bareness(Vector4[] line, Vector3 p) => MathF.Max(1 - Ease.SmoothStep((MathF.Abs(p.X) - line[0].X) / InnerFade),
        Ease.SmoothStep((Nearest(line, p).Aside - 0.45f) / 0.55f));

    /// <summary>Finds how far a place lies beside the brow in centimetres, and where along it, from 0 to 1.</summary>
    public static (float Beside, float Along) PlaceOn(Vector4[] line, Vector3 p)
    {
        var (aside, along, width) = Nearest(line, p);
        return (MathF.Max(0, aside - 1) * width, along);
    }

    /// <summary>
    /// Returns the distance from the line in half widths, the place along it from 0 to 1, and half the width there, as seen from the front.
    /// The line may lie before the skin or behind it.
    /// </summary>
    static (float Aside, float Along, float Width) Nearest(Vector4[] line, Vector3 p)
    {
        static Vector2 Flat(Vector4 point) => new(point.X, point.Y);
        var place = new Vector2(MathF.Abs(p.X), p.Y);
        var nearest = (Aside: float.MaxValue, Along: 0f, Width: 0f);
        for (var i = 1; i < line.Length; i++)
        {
            var edge = Flat(line[i] - line[i - 1]);
            var share = Math.Clamp(Vector2.Dot(place - Flat(line[i - 1]), edge) / edge.LengthSquared(), 0, 1);
            var at = Vector4.Lerp(line[i - 1], line[i], share);
            var aside = (place - Flat(at)).Length() / at.W;
            if (aside < nearest.Aside) nearest = (aside, (i - 1 + share) / (line.Length - 1), at.W);
        }
        return nearest;
    }

    /// <summary>Pairs of points from the root towards the tip, and the tip.</summary>
    static Vector3[] Hair(Vector4[] line, float share, float fullness, DistanceField sdf)
    {
        var place = share * (line.Length - 1);
        var span = Math.Min((int)place, line.Length - 2);
        var at = Spline.At(line, span, place - span);
        var middle = at.AsVector3();
        var normal = sdf.Normal(middle, 0.2f);
        var along = Maths.Normal((Spline.At(line, span, place - span + 0.1f) - at).AsVector3());
        var up = Vector3.Cross(along, normal);
        up *= MathF.Sign(up.Y);
        var (rise, run) = MathF.SinCos(float.Lerp(FirstLean, LastLean, MathF.Pow(share, 0.4f)) * Maths.Radians);
        var direction = along * run + up * rise;
        var across = Vector3.Cross(direction, normal) * WidthCm;
        var length = MathF.Min(LongestCm, (at.W * (1.15f + fullness) + 0.08f) / rise);
        var root = middle - up * at.W;
        // They bend towards the line of the brow.
        var bend = along * (0.25f * length);
        Vector3 At(float share) => root + direction * ((1 - 0.1f * share) * share * length) + bend * (share * share);
        return
        [
            root - across * RootWidth, root + across * RootWidth, At(0.35f) - across, At(0.35f) + across,
            At(0.7f) - across * 0.7f, At(0.7f) + across * 0.7f, At(1),
        ];
    }

    /// <summary>Finds the corners of the skin's triangle below a position, and their shares in it.</summary>
    static Func<Vector3, (int Vertex, float Share)[]> Anchors(Body body)
    {
        var triangles = body.Indices.Chunk(3).ToArray();
        return p =>
        {
            Vector3 At(int vertex) => body.Positions[vertex];
            var nearest = triangles.MinBy(t => (At(t[0]) + At(t[1]) + At(t[2]) - 3 * p).LengthSquared())!;
            float Area(int a, int b) => Vector3.Cross(At(nearest[a]) - p, At(nearest[b]) - p).Length();
            float[] areas = [Area(1, 2), Area(2, 0), Area(0, 1)];
            return [.. nearest.Select((vertex, i) => (vertex, areas[i] / areas.Sum()))];
        };
    }
}
