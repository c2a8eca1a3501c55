/*
 * Checks the rotation maths and the scene transform with numeric cases, many of them random. The
 * Maths tests turn vectors or angles into quaternions and compare what those do to known axes,
 * since different numbers can describe one rotation. The transform tests build small parent and
 * child trees, change one side and read the world pose on the other. The test bodies run inside
 * Stage.Run, and the random helpers draw from one seeded generator, so adding or reordering draws
 * within a test changes the cases that follow.
 */
using System.Numerics;
using Xunit;

namespace Tovix.Platform.Tests;

public sealed class SpaceTests
{
    /// <summary>
    /// The seed is fixed and xUnit builds a new instance for each test, so a failing random case
    /// comes back on the next run.
    /// </summary>
    readonly Random random = new(7);

    /// <summary>
    /// NextSingle gives 0 up to but not including 1, so each component lies from -size up to size;
    /// a size of 720 covers two full turns either way.
    /// </summary>
    Vector3 RandomPoint(float size = 1) =>
        new Vector3(random.NextSingle(), random.NextSingle(), random.NextSingle()) * 2 * size - new Vector3(size);

    static void AssertNear(Vector3 expected, Vector3 actual, float tolerance = 1e-4f) =>
        Assert.True(Vector3.Distance(expected, actual) <= tolerance, $"expected {expected}, got {actual}");

    [Fact]
    public void Euler_angles_round_trip_including_gimbal_lock() => Stage.Run(() =>
    {
        // Eleven values on three axes give 1331 combinations. The ones at or close to 90 and 270
        // matter most for X, where the Y and Z turns fall onto one axis and only their combination
        // can be recovered.
        float[] edges = [0, 90, 180, 270, 360, -90, 89.9f, 89.95f, 90.05f, 269.95f, 1e-3f];
        var cases = (from x in edges from y in edges from z in edges select new Vector3(x, y, z))
            .Concat(Enumerable.Range(0, 20_000).Select(_ => RandomPoint(720)));
        foreach (var euler in cases)
        {
            var rotation = Maths.FromEuler(euler);
            var roundTripped = Maths.ToEuler(rotation);
            // Compares the rotations and not the angles, because at an X of 90 many pairs of Y and
            // Z describe the same rotation.
            Assert.True(Maths.Angle(rotation, Maths.FromEuler(roundTripped)) < 0.1f, $"{euler} came back as {roundTripped}");
            // The componentwise maximum with zero equals the vector only if no component is
            // negative, so this demands angles from 0 up to but not including 360.
            Assert.True(Vector3.Max(roundTripped, Vector3.Zero) == roundTripped && roundTripped.X < 360 && roundTripped.Y < 360
                && roundTripped.Z < 360, $"{euler} came back as {roundTripped}");
        }
    });

    [Fact]
    public void A_transform_ignores_non_finite_values() => Stage.Run(() =>
    {
        var parent = new SceneObject("place").Transform;
        var child = new SceneObject("below", parent).Transform;
        // The child keeps its default local pose, so its world pose mirrors the parent's. One bad
        // component must reject the whole assignment: (0, NaN, 0) leaves (1, 1, 1) and not (0, 1,
        // 0).
        parent.Position = Vector3.One;
        parent.Position = new(0, float.NaN, 0);
        parent.Rotation = new(0, 0, 0, float.PositiveInfinity);
        parent.LocalScale = new(float.NegativeInfinity);
        Assert.Equal((Vector3.One, Quaternion.Identity, Vector3.One), (child.Position, child.Rotation, child.WorldScale));
    });

    [Fact]
    public void Euler_angles_rotate_about_z_then_x_then_y() => Stage.Run(() =>
    {
        AssertNear(Vector3.UnitY, Vector3.Transform(Vector3.UnitX, Maths.FromEuler(new(0, 0, 90))));
        AssertNear(-Vector3.UnitY, Vector3.Transform(Vector3.UnitZ, Maths.FromEuler(new(90, 0, 0))));
        AssertNear(Vector3.UnitX, Vector3.Transform(Vector3.UnitZ, Maths.FromEuler(new(0, 90, 0))));
        // The Z rotation takes +X to +Y, the X rotation takes that to +Z, and the Y rotation back to +X.
        AssertNear(Vector3.UnitX, Vector3.Transform(Vector3.UnitX, Maths.FromEuler(new(90, 90, 90))));
    });

    [Fact]
    public void FromTo_and_Look_handle_degenerate_directions() => Stage.Run(() =>
    {
        // The targets include the same direction, its exact opposite, where the cross product
        // vanishes and gives no axis, and one a hair away from the opposite. Inputs need not have
        // unit length, so both sides are normalised before comparing, with a wider tolerance.
        foreach (var a in (Vector3[])[Vector3.UnitX, Vector3.UnitY, -Vector3.UnitZ, new(1, 1, 0), RandomPoint(), RandomPoint()])
            foreach (var b in (Vector3[])[a, -a, -a + new Vector3(1e-4f, 0, 0), RandomPoint(), Vector3.UnitY])
                AssertNear(Maths.Normal(b), Vector3.Transform(Maths.Normal(a), Maths.FromTo(a, b)), 2e-3f);

        Assert.Equal(Quaternion.Identity, Maths.Look(Vector3.Zero, Vector3.UnitY));
        // In the first two cases forward is parallel to up, so up cannot settle the roll and a
        // fixed substitute is expected: +Z when looking along +Y, +X when looking along +Z. The
        // third is the ordinary case.
        foreach (var (forward, up, expectedUp) in ((Vector3, Vector3, Vector3)[])[
            (Vector3.UnitY, Vector3.UnitY, Vector3.UnitZ), (Vector3.UnitZ, Vector3.UnitZ, Vector3.UnitX),
                (Vector3.UnitX, Vector3.UnitY, Vector3.UnitY)])
        {
            var rotation = Maths.Look(forward, up);
            AssertNear(forward, Vector3.Transform(Vector3.UnitZ, rotation));
            AssertNear(expectedUp, Vector3.Transform(Vector3.UnitY, rotation));
        }
    });

    [Fact]
    public void Reparenting_keeps_the_world_pose() => Stage.Run(() =>
    {
        for (var i = 0; i < 200; i++)
        {
            var a = new SceneObject("a");
            var b = new SceneObject("b");
            foreach (var parent in (Transform[])[a.Transform, b.Transform])
            {
                parent.LocalPosition = RandomPoint(5);
                parent.LocalRotation = Maths.FromEuler(RandomPoint(180));
                // The parents get a uniform scale between 0.2 and 3.2. An uneven one under a
                // rotation would shear the item, which position, rotation and scale cannot
                // express.
                parent.LocalScale = new(0.2f + 3 * random.NextSingle());
            }
            var item = new SceneObject("item", a.Transform).Transform;
            item.LocalPosition = RandomPoint(3);
            item.LocalRotation = Maths.FromEuler(RandomPoint(180));
            item.LocalScale = new(1, 2, -0.5f);
            var position = item.Position;
            var rotation = item.Rotation;
            var size = item.WorldScale;

            // Moves the item below b, to the top level and back below a. It is compared with the
            // first pose each time, so drift over the three moves counts too.
            foreach (var parent in (Transform?[])[b.Transform, null, a.Transform])
            {
                Assert.True(item.SetParent(parent));
                AssertNear(position, item.Position, 1e-3f);
                Assert.True(Maths.Angle(rotation, item.Rotation) < 0.05f);
                AssertNear(size, item.WorldScale, 1e-2f);
            }
            // The loop has left the item below a, so this would close a cycle. SetParent refuses
            // by returning false, as it does for a node below itself.
            Assert.False(a.Transform.SetParent(item));
            Assert.False(a.Transform.SetParent(a.Transform));
        }
    });

    [Fact]
    public void World_scale_keeps_signs_and_can_be_set_under_a_rotated_parent() => Stage.Run(() =>
    {
        var parent = new SceneObject("parent").Transform;
        parent.LocalScale = new(2, 3, 4);
        parent.LocalEuler = new(0, 90, 0);
        var item = new SceneObject("item", parent).Transform;
        item.LocalEuler = new(0, 90, 0);
        item.LocalScale = new(1, -1, 1);
        // The item's quarter turn lays its X along the parent's Z and its Z along the parent's X,
        // so (1, -1, 1) under (2, 3, 4) becomes (4, -3, 2). The parent's own turn has no
        // influence.
        AssertNear(new(4, -3, 2), item.WorldScale);
        item.WorldScale = new(1, 1, -5);
        AssertNear(new(1, 1, -5), item.WorldScale);
    });

    [Fact]
    public void What_keeps_its_shape_is_not_distorted_when_it_is_turned_below_a_stretched_parent() => Stage.Run(() =>
    {
        var parent = new SceneObject("seat").Transform;
        var figure = new SceneObject("figure").Transform;
        figure.KeepsShape = true;
        parent.LocalScale = new(3, 0.4f, 0.5f);
        figure.SetParent(parent);
        figure.LocalEuler = new(20, 45, 0);
        figure.Euler = new(0, 130, 10);
        parent.Euler = new(0, 70, 0);
        // World images of the three unit axes. Unit lengths rule out stretching, and X cross Y
        // giving Z rules out shear and mirroring.
        var corners = Array.ConvertAll([Vector3.UnitX, Vector3.UnitY, Vector3.UnitZ], corner => figure.ToWorld(corner) - figure.Position);
        AssertNear(Vector3.One, new(corners[0].Length(), corners[1].Length(), corners[2].Length()));
        AssertNear(corners[2], Vector3.Cross(corners[0], corners[1]));
        // The figure still follows its parent's size: doubling the parent takes its world scale
        // from 1 to 2.
        parent.LocalScale *= 2;
        AssertNear(new(2), figure.WorldScale);
    });

    [Fact]
    public void Version_changes_only_with_the_world_pose() => Stage.Run(() =>
    {
        var parent = new SceneObject("parent").Transform;
        parent.LocalPosition = new(0.1f, 0.2f, 0.3f);
        parent.LocalRotation = Maths.FromEuler(new(10, 20, 30));
        parent.LocalScale = new(1.1f, 0.9f, 1.3f);
        var item = new SceneObject("item", parent).Transform;
        item.LocalPosition = new(1.7f, 2.1f, 0.3f);
        item.LocalRotation = Maths.FromEuler(new(1, 2, 3));
        item.LocalScale = new(0.7f);
        var other = new SceneObject("other").Transform;

        var before = item.Version;
        Changes.Next();
        // Writes back what was just read. The world setters convert through a rotated, unevenly
        // scaled parent, so rounding may disturb the last digits, and that must not count as a
        // change.
        item.LocalPosition = item.LocalPosition;
        item.Position = item.Position;
        item.Rotation = item.Rotation;
        item.WorldScale = item.WorldScale;
        other.LocalPosition = Vector3.One;
        Assert.Equal(before, item.Version);

        // Only the parent is written here, yet the item's version must rise because its world
        // position moves along.
        parent.LocalPosition += Vector3.UnitX;
        Assert.True(item.Version > before);
        AssertNear(parent.ToWorld(item.LocalPosition), item.Position);
        before = item.Version;
        item.SetParent(other);
        Assert.True(item.Version > before);
    });
}
