using System.Numerics;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>A stick figure on the same bones. Image generators that take a pose as input identify each limb by its hue.</summary>
static class StickFigure
{
    const float LimbRadius = 0.012f;   // In metres.
    const float JointRadius = 0.018f;
    const int Segments = 8;
    const int Rings = 8;

    // The keypoints: a bone and an offset from it in metres.
    static readonly (string Bone, Vector3 Offset)[] points =
    [
        ("Head", new(0, 0.035f, 0.11f)), ("Neck", default), ("RightArm", default), ("RightForeArm", default), ("RightHand", default),
        ("LeftArm", default), ("LeftForeArm", default), ("LeftHand", default), ("RightUpLeg", default), ("RightLeg", default),
        ("RightFoot", default),
        ("LeftUpLeg", default), ("LeftLeg", default), ("LeftFoot", default), ("RightEye", default), ("LeftEye", default),
        ("Head", new(0.078f, 0.06f, 0)), ("Head", new(-0.078f, 0.06f, 0)),
    ];

    // The limbs as pairs of keypoint indices, in hue order.
    static readonly (int From, int To)[] limbs =
    [
        (1, 2), (1, 5), (2, 3), (3, 4), (5, 6), (6, 7), (1, 8), (8, 9), (9, 10), (1, 11), (11, 12), (12, 13), (1, 0), (0, 14), (14, 16),
        (0, 15), (15, 17),
    ];

    public static Mesh Make(Rig rig)
    {
        var mesh = new SkinnedMeshBuilder(rig);
        var indices = new List<int>();
        // A keypoint at a joint is bound to the parent bone, because its own bone would only rotate it in place.
        var keypoints = points.Select(point =>
        {
            var index = rig[point.Bone];
            var bone = rig.Bones[index];
            return (At: bone.At + point.Offset, Bone: index, Carrier: point.Offset == default ? bone.Parent : index);
        }).ToArray();
        for (var i = 0; i < limbs.Length; i++)
        {
            var from = keypoints[limbs[i].From];
            var to = keypoints[limbs[i].To];
            var fromBone = to.Carrier == from.Bone ? from.Bone : from.Carrier;
            AddEllipsoid(mesh, indices, from.At, to.At, LimbRadius, Hue(i) * 0.6f, fromBone, to.Carrier);
        }
        for (var i = 0; i < keypoints.Length; i++)
        {
            var half = new Vector3(0, JointRadius, 0);
            AddEllipsoid(mesh, indices, keypoints[i].At - half, keypoints[i].At + half, JointRadius, Hue(i), keypoints[i].Carrier,
                keypoints[i].Carrier);
        }
        return mesh.Build("Bones", new MeshPart([.. indices]));
    }

    /// <summary>Hues in steps of 20 degrees, starting at red.</summary>
    static Vector3 Hue(int step)
    {
        float Channel(float shift) => Math.Clamp(MathF.Abs((step / 3f + shift) % 6 - 3) - 1, 0, 1);
        return new(Channel(0), Channel(4), Channel(2));
    }

    /// <summary>Adds an ellipsoid whose two ends are bound to their own bones.</summary>
    static void AddEllipsoid(SkinnedMeshBuilder mesh, List<int> indices, Vector3 from, Vector3 to, float radius, Vector3 color,
        int fromBone, int toBone)
    {
        var direction = Maths.Normal(to - from);
        var across = Maths.Normal(Vector3.Cross(direction, MathF.Abs(direction.Z) < 0.9f ? Vector3.UnitZ : Vector3.UnitX));
        var up = Vector3.Cross(direction, across);
        var first = mesh.Count;
        for (var i = 0; i <= Rings; i++)
            for (var k = 0; k < Segments; k++)
            {
                var (radial, axial) = MathF.SinCos(MathF.PI * i / Rings);
                var (sine, cosine) = MathF.SinCos(MathF.Tau * k / Segments);
                var share = (1 - axial) / 2;
                var outward = across * cosine + up * sine;
                mesh.Add(Vector3.Lerp(from, to, share) + outward * (radial * radius), outward, new(color, 1), (fromBone, 1 - share),
                    (toBone, share));
            }
        for (var i = 0; i < Rings; i++)
            for (var k = 0; k < Segments; k++)
            {
                var a = first + i * Segments + k;
                var b = first + i * Segments + (k + 1) % Segments;
                indices.AddRange([a, b, a + Segments, b, b + Segments, a + Segments]);
            }
    }
}
