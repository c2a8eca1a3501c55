using System.Numerics;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>What changes on the body at an angle of a joint: the offset and the normal of every vertex, in the rest pose.</summary>
sealed record BentJoint(int Bone, Vector3 Axis, float Degrees, Vector3[] Offsets, Vector3[] NormalChanges);

/// <summary>
/// Sculpts elbows and knees in their bent state, with the bones that come forward there. The body's distance field is cut at the joint, and
/// the part below it turned. How far the skinned vertices are from that surface becomes a blend shape.
/// </summary>
sealed class BentJoints(Anatomy anatomy, Rig rig, Body body, (int Bone, float Share)[][] weights, DistanceField sdf)
{
    const float Reach = 15;
    const int SmoothingRounds = 3;   // Neighbours that were projected from different sides would leave dents.

    /// <summary>Both elbows and knees, at each angle that has a blend shape.</summary>
    public BentJoint[] Make() =>
    [
        .. Make("ForeArm", JointShape.StepDegrees),
        .. Make("ForeArm", 2 * JointShape.StepDegrees),
        .. Make("Leg", JointShape.StepDegrees),
        .. Make("Leg", 2 * JointShape.StepDegrees),
    ];

    BentJoint[] Make(string joint, float degrees)
    {
        var isElbow = joint == "ForeArm";
        var axis = isElbow ? -Vector3.UnitY : Vector3.UnitX;
        var turn = Maths.AngleAxis(degrees, axis);
        var half = Maths.AngleAxis(degrees / 2, axis);
        var (offsets, normalChanges) = Sculpt(joint, turn, isElbow ? Elbow(turn, half) : Knee(degrees, turn, half), isElbow ? -1 : 1);
        Vector3[] Mirror(Vector3[] vectors) => [.. body.MirrorIndex.Select(twin => vectors[twin] * new Vector3(-1, 1, 1))];
        return
        [
            new(rig["Right" + joint], axis, degrees, offsets, normalChanges),
            new(rig["Left" + joint], isElbow ? -axis : axis, degrees, Mirror(offsets), Mirror(normalChanges)),
        ];
    }

    static float Union(float a, float b, float fillet) => SdfShape.SmoothMin(a, b, fillet);
    static float Intersection(float a, float b, float fillet) => -SdfShape.SmoothMin(-a, -b, fillet);

    static SphereChain Tube(Vector3 from, float fromRadius, Vector3 to, float toRadius) => new([new(from, fromRadius), new(to, toRadius)]);

    /// <summary>The field around a bent elbow. Positions are relative to the joint.</summary>
    Func<Vector3, float> Elbow(Quaternion turn, Quaternion half)
    {
        var joint = anatomy.At("ForeArm");
        var back = Quaternion.Inverse(turn);
        // Walks from the joint to the skin.
        float DistanceToSkin(Vector3 direction)
        {
            var distance = 0f;
            for (var i = 0; i < 20; i++) distance -= sdf.Distance(joint + direction * distance);
            return distance;
        }
        // The bones lie just below the skin of the straight arm.
        var behind = -DistanceToSkin(-Vector3.UnitZ);
        var inner = -DistanceToSkin(-Vector3.UnitY);
        var outer = DistanceToSkin(Vector3.UnitY);
        // The humerus ends in a roll, the trochlea, between two epicondyles.
        var trochlea = Tube(new(-0.2f, inner + 2.1f, behind + 2.9f), 1.6f, new(-0.2f, outer - 1.9f, behind + 2.9f), 1.6f);
        var innerEpicondyle = Tube(new(-3, inner + 2, behind + 2.8f), 0.8f, new(-0.9f, inner + 1.2f, behind + 2.7f), 1.2f);
        var outerEpicondyle = Tube(new(-3, outer - 2, behind + 2.8f), 0.8f, new(-0.7f, outer - 1.4f, behind + 2.9f), 1.2f);
        Vector3[] hollows = [new(-0.2f, inner + 1.4f, behind), new(-0.2f, outer - 1, behind)];
        // The olecranon is the blunt end of the ulna, which turns with the forearm. The tendon of the triceps runs over the trochlea to it.
        var olecranon = new Vector3(-1.4f, -0.5f, behind + 1.5f);
        var ulna = new SphereChain([new(7, -0.4f, behind + 1.8f, 1.4f), new(olecranon, 1.7f)], flatten: [0, 1, 0, 0.7f]);
        var overTrochlea = Vector3.Transform(new(-0.4f, -0.4f, 0.92f * behind + 1.1f), half);
        var insertion = Vector3.Transform(olecranon, turn);
        var tendon = new SphereChain([new(-8, -0.3f, behind + 1.8f, 1.2f), new(overTrochlea, 1.1f), new(insertion, 1.5f)]);
        return p =>
        {
            var inForearm = Vector3.Transform(p, back);
            var upperArm = Intersection(sdf.Distance(joint + p), p.X - 0.5f, 1.5f);
            var epicondyles = MathF.Min(innerEpicondyle.Distance(p), outerEpicondyle.Distance(p));
            upperArm = Union(upperArm, Union(trochlea.Distance(p), epicondyles, 2), 2.5f);
            foreach (var hollow in hollows) upperArm += 1.3f * Ease.SmoothStep(1 - Vector3.Distance(p, hollow) / 3.2f);
            upperArm = Union(upperArm, tendon.Distance(p), 1.5f);
            var forearm = Intersection(sdf.Distance(joint + inForearm), -inForearm.X - 0.5f, 1.5f);
            return Union(Union(upperArm, forearm, 1.5f), ulna.Distance(inForearm), 1);
        };
    }

    /// <summary>The field around a bent knee. Positions are relative to the joint.</summary>
    Func<Vector3, float> Knee(float degrees, Quaternion turn, Quaternion half)
    {
        var joint = anatomy.At("Leg");
        var back = Quaternion.Inverse(turn);
        var halfBack = Quaternion.Inverse(half);
        // The kneecap slides over the end of the thigh's bone, with its flat side to the front. Its tendons run straight to both sides.
        // In a deep bend it sinks in between the ends of the thigh's bone, which become the corners of the knee.
        var sunk = 1.7f * (degrees / JointShape.StepDegrees - 1);
        var toCap = Quaternion.Inverse(Maths.AngleAxis(degrees * 0.62f, Vector3.UnitX));
        var cap = Vector3.Transform(new(0.1f, 0, 4.6f - sunk), Quaternion.Inverse(toCap));
        Ellipsoid[] boneEnds = [new([3.1f, 0.3f, 2.2f, 2.2f, 4.2f, 3.6f]), new([-3, 0.3f, 2.4f, 2.2f, 4.2f, 3.6f])];
        var kneecap = new Ellipsoid([0.1f, 0.2f, 6.1f - sunk, 2.6f, 2.8f, 3]);
        var overThighBone = Vector3.Transform(new(0, 0, 4.2f), Maths.AngleAxis(degrees * 0.32f, Vector3.UnitX));
        var upperTendon = new SphereChain(
            [new(0, 8, 5.5f, 2.2f), new(0, 3, 4.8f, 2.2f), new(overThighBone, 2), new(cap, 1.1f)], flatten: [1, 0, 0, 1.3f]);
        // Beside the lower one, which ends in a bump at the top of the shin, are two hollows.
        Vector3[] hollows = [new(3.3f, -1.2f, 4.8f), new(-3.1f, -1.2f, 4.8f)];
        Vector4 InShin(float y, float z, float radius) => new(Vector3.Transform(new(0.2f, y, z), turn), radius);
        var lowerTendon = new SphereChain([new(cap, 1.6f), InShin(-6.5f, 4.5f, 1.6f), InShin(-10.5f, 3.2f, 0.7f)]);
        return p =>
        {
            var inShin = Vector3.Transform(p, back);
            var thigh = Intersection(sdf.Distance(joint + p), -p.Y - 0.5f, 1.5f);
            foreach (var end in boneEnds) thigh = Union(thigh, end.Distance(Vector3.Transform(p, halfBack)), 1.5f);
            thigh = Union(thigh, upperTendon.Distance(p), 2.5f);
            thigh = Union(thigh, Intersection(sdf.Distance(joint + inShin), inShin.Y - 0.5f, 1.5f), 2.5f);
            foreach (var hollow in hollows) thigh += 2.8f * Ease.SmoothStep(1 - Vector3.Distance(inShin, hollow) / 3.6f);
            var inCap = Vector3.Transform(p, toCap);
            var flatCap = Intersection(kneecap.Distance(inCap), inCap.Z - 7.6f + sunk, 0.5f);
            return Union(Union(thigh, lowerTendon.Distance(p), 1), flatCap, 0.4f);
        };
    }

    /// <param name="stretchedSide">The side of the joint that stretches: 1 for the front, -1 for the back.</param>
    (Vector3[] Offsets, Vector3[] NormalChanges) Sculpt(string joint, Quaternion turn, Func<Vector3, float> field, int stretchedSide)
    {
        var bent = new DistanceField { Groups = { new() { Operations = [new(OperationKind.Add, new Sculpture(field), 0, 0, 0)] } } };
        var center = anatomy.At(joint);
        var boneToBent = rig.Turn(rig["Right" + joint], turn);
        var toBent = new Matrix4x4[body.Modelled.Length];
        var toRest = new Matrix4x4[toBent.Length];
        var offsets = new Vector3[toBent.Length];
        Parallel.For(0, toBent.Length, i =>
        {
            foreach (var (bone, share) in weights[i]) toBent[i] += boneToBent[bone] * share;
            Matrix4x4.Invert(toBent[i], out toRest[i]);
            var p = body.Modelled[i];
            var distance = Vector3.Distance(p, center);
            if (p.X <= 0 || distance > Reach) return;
            // From outside, because from inside it would only reach the sides of what is pointed.
            var outside = 1 + 0.4f * Ease.SmoothStep((9 - distance) / 4);
            var sculpted = center + bent.Project((Vector3.Transform(p, toBent[i]) - center) * outside, 0.5f, 0.15f, 14);
            // Skinning already makes good creases on the inner side.
            var stretched = Ease.SmoothStep(0.6f + (p.Z - center.Z) * stretchedSide / 4) * Ease.SmoothStep((Reach - distance) / 6);
            offsets[i] = (Vector3.Transform(sculpted, toRest[i]) - p) * stretched;
        });
        for (var round = 0; round < SmoothingRounds; round++) offsets = body.Smooth(offsets, static _ => 0.5f);
        Vector3[] Normals(Func<int, Vector3> position) =>
            Surfaces.Normals([.. toBent.Select((matrix, i) => Vector3.Transform(position(i), matrix))], body.Indices);
        var before = Normals(i => body.Modelled[i]);
        var after = Normals(i => body.Modelled[i] + offsets[i]);
        // A narrow triangle that turns over would show as a dark spot.
        var changes = body.Smooth([.. after.Zip(before, static (to, from) => to - from)], static _ => 0.7f);
        return (offsets, [.. toRest.Select((matrix, i) => Vector3.TransformNormal(changes[i], matrix))]);
    }

    sealed class Sculpture(Func<Vector3, float> distance) : SdfShape
    {
        public override float Distance(Vector3 p) => distance(p);
    }
}
