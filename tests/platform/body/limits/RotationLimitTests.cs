/*
 * Checks that rotation limits bring a bone back into its allowed range. Check does this for random
 * poses: each test passes it a predicate for permitted directions and an action that sets up the
 * limit, and Apply is called by hand. The last test instead steps one hinge through known angles.
 */
using System.Numerics;
using Xunit;

namespace Tovix.Platform.Tests;

public class RotationLimitTests
{
    /// <summary>
    /// The corners are in order round the polygon, since each pair of neighbours spans one edge
    /// plane.
    /// </summary>
    static readonly Vector3[] Cone = [new(0.76f, 0.28f, 0.58f), new(0.67f, 0.53f, -0.52f),
        new(-0.68f, 0.53f, -0.5f), new(-0.77f, 0.27f, 0.58f)];

    static Transform Bone(Quaternion rest) => new SceneObject("bone") { Transform = { LocalRotation = rest } }.Transform;

    /// <summary>Checks on random poses that Apply leaves the axis in an allowed direction and is idempotent.</summary>
    static void Check<T>(Func<Vector3, bool> allowed, Action<T> set) where T : RotationLimit, new() => Stage.Run(() =>
    {
        var random = new Random(1);
        var unchanged = 0;
        var limited = 0;
        for (var i = 0; i < 300; i++)
        {
            var rest = random.Rotation(3);
            var bone = Bone(rest);
            var limit = bone.Add<T>(set);
            // The limit is off after being added, so only the explicit calls to Apply change the
            // bone.
            Assert.False(limit.Enabled);
            var unlimited = bone.LocalRotation = Quaternion.Normalize(rest * random.Rotation(3));
            limit.Apply();
            var once = bone.LocalRotation;
            // Taking out the rest rotation gives the axis as seen from the rest pose; at rest this
            // is the axis itself.
            var direction = Vector3.Transform(limit.Axis, Quaternion.Inverse(rest) * once);
            Assert.True(allowed(direction), $"{direction}");
            limit.Apply();
            Assert.True(Maths.Angle(once, bone.LocalRotation) < 0.1f);
            // An exact comparison: a pose within the limit has to come back without even rounding.
            if (unlimited == once) unchanged++;
            else limited++;
        }
        Assert.True(limited > 20, "nothing was limited");
        // A random turn practically never lies on a hinge's axis, so the hinge has no free poses
        // to count.
        if (typeof(T) != typeof(HingeLimit)) Assert.True(unchanged > 20, "free poses were changed");
    });

    [Fact]
    public void An_angle_limit_clamps_to_its_cone() =>
        Check<AngleLimit>(direction => Maths.Angle(direction, Vector3.UnitY) < 60.1f, l => l.Swing = 60);

    [Fact]
    public void A_hinge_limit_keeps_its_axis_fixed() =>
        Check<HingeLimit>(direction => Maths.Angle(direction, Vector3.UnitX) < 0.1f, l => l.Axis = Vector3.UnitX);

    [Fact]
    public void A_curve_limit_clamps_to_its_widest_angle() => Check<CurveLimit>(direction => Maths.Angle(direction, Vector3.UnitY) < 80.1f,
        l => l.Swing = new([new(0, 20), new(90, 80), new(180, 20), new(270, 80), new(360, 20)]));

    [Fact]
    public void A_polygon_limit_clamps_to_its_edges() => Check<PolygonLimit>(direction =>
    {
        for (var i = 0; i < 4; i++)
        {
            var inward = Vector3.Normalize(Vector3.Cross(Cone[i], Cone[(i + 1) % 4]));
            // Multiplying by the sign of y turns each plane's normal to the side where +Y lies, so
            // the winding of the corners doesn't matter.
            if (Vector3.Dot(inward, direction) * MathF.Sign(inward.Y) < -1e-3f) return false;
        }
        return true;
    }, l => l.Points = Cone);

    [Fact]
    public void A_knee_bends_no_farther_than_its_hinge() => Stage.Run(() =>
    {
        var bone = Bone(Quaternion.Identity);
        var limit = bone.Add<HingeLimit>(l =>
        {
            l.Axis = Vector3.UnitX;
            l.Minimum = -30;
            l.Maximum = 90;
        });
        // Beyond either end the angle stops there, 120 at 90 and -50 at -30, while 45 lies inside
        // and is kept.
        foreach (var (degrees, expected) in new[] { (120f, 90f), (45, 45), (-50, -30) })
        {
            bone.LocalRotation = Maths.AngleAxis(degrees, Vector3.UnitX);
            limit.Apply();
            Assert.True(Maths.Angle(bone.LocalRotation, Maths.AngleAxis(expected, Vector3.UnitX)) < 0.05f, $"{degrees}");
        }
    });
}
