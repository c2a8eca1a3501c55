using System.Numerics;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>A figure of coloured sticks on the same bones. Picture programs that read poses know each limb by its hue.</summary>
static class StickFigure
{
    const float Thick = 0.012f, Ball = 0.018f;   // metres
    const int Around = 8, Along = 8;

    // Places on the body: a bone, and metres from it on the right side.
    static readonly (string Bone, Vector3 Offset)[] points =
    [
        ("Head", new(0, 0.035f, 0.11f)), ("Neck", default), ("RightArm", default), ("RightForeArm", default), ("RightHand", default),
        ("LeftArm", default), ("LeftForeArm", default), ("LeftHand", default), ("RightUpLeg", default), ("RightLeg", default), ("RightFoot", default),
        ("LeftUpLeg", default), ("LeftLeg", default), ("LeftFoot", default), ("RightEye", default), ("LeftEye", default),
        ("Head", new(0.078f, 0.06f, 0)), ("Head", new(-0.078f, 0.06f, 0)),
    ];

    // Limbs by the numbers of their points, in the order of their hues.
    static readonly (int From, int To)[] limbs =
    [
        (1, 2), (1, 5), (2, 3), (3, 4), (5, 6), (6, 7), (1, 8), (8, 9), (9, 10), (1, 11), (11, 12), (12, 13), (1, 0), (0, 14), (14, 16), (0, 15), (15, 17),
    ];

    public static Mesh Make(Rig rig)
    {
        var (mesh, corners) = (new SkinnedMeshBuilder(rig), new List<int>());
        // A joint is carried by the bone before it: its own turns it on the spot.
        var places = points.Select(p => (At: rig.Bones[rig[p.Bone]].At + p.Offset, Bone: rig[p.Bone], Carrier: p.Offset == default ? rig.Bones[rig[p.Bone]].Parent : rig[p.Bone])).ToArray();
        for (var i = 0; i < limbs.Length; i++)
        {
            var (from, to) = (places[limbs[i].From], places[limbs[i].To]);
            Egg(mesh, corners, from.At, to.At, Thick, Hue(i) * 0.6f, to.Carrier == from.Bone ? from.Bone : from.Carrier, to.Carrier);
        }
        for (var i = 0; i < places.Length; i++)
        {
            var half = new Vector3(0, Ball, 0);
            Egg(mesh, corners, places[i].At - half, places[i].At + half, Ball, Hue(i), places[i].Carrier, places[i].Carrier);
        }
        return mesh.Build("Bones", new MeshPart([.. corners]));
    }

    /// <summary>Twenty degrees a step, beginning with red.</summary>
    static Vector3 Hue(int step)
    {
        float Channel(float shift) => Math.Clamp(MathF.Abs((step / 3f + shift) % 6 - 3) - 1, 0, 1);
        return new(Channel(0), Channel(4), Channel(2));
    }

    /// <summary>Each end goes with its own bone.</summary>
    static void Egg(SkinnedMeshBuilder mesh, List<int> corners, Vector3 from, Vector3 to, float thick, Vector3 color, int fromBone, int toBone)
    {
        var way = Maths.Normal(to - from);
        var across = Maths.Normal(Vector3.Cross(way, MathF.Abs(way.Z) < 0.9f ? Vector3.UnitZ : Vector3.UnitX));
        var up = Vector3.Cross(way, across);
        var first = mesh.Count;
        for (var i = 0; i <= Along; i++)
            for (var k = 0; k < Around; k++)
            {
                var ((wide, deep), (sine, cosine)) = (MathF.SinCos(MathF.PI * i / Along), MathF.SinCos(MathF.Tau * k / Around));
                var share = (1 - deep) / 2;
                var outward = across * cosine + up * sine;
                mesh.Add(Vector3.Lerp(from, to, share) + outward * (wide * thick), outward, new(color, 1), (fromBone, 1 - share), (toBone, share));
            }
        for (var i = 0; i < Along; i++)
            for (var k = 0; k < Around; k++)
            {
                var (a, b) = (first + i * Around + k, first + i * Around + (k + 1) % Around);
                corners.AddRange([a, b, a + Around, b, b + Around, a + Around]);
            }
    }
}
