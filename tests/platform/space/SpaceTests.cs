using System.Numerics;
using Xunit;

namespace Tovix.Platform.Tests;

public sealed class SpaceTests
{
    readonly Random random = new(7);

    Vector3 Point(float size = 1) => new Vector3(random.NextSingle(), random.NextSingle(), random.NextSingle()) * 2 * size - new Vector3(size);

    static void Near(Vector3 expected, Vector3 got, float within = 1e-4f) =>
        Assert.True(Vector3.Distance(expected, got) <= within, $"expected {expected}, got {got}");

    [Fact]
    public void Euler_angles_read_back_as_the_same_turn_poles_included() => Stage.Run(() =>
    {
        float[] edges = [0, 90, 180, 270, 360, -90, 89.9f, 89.95f, 90.05f, 269.95f, 1e-3f];
        var cases = (from x in edges from y in edges from z in edges select new Vector3(x, y, z))
            .Concat(Enumerable.Range(0, 20_000).Select(_ => Point(720)));
        foreach (var euler in cases)
        {
            var turn = Maths.FromEuler(euler);
            var back = Maths.ToEuler(turn);
            Assert.True(Maths.Angle(turn, Maths.FromEuler(back)) < 0.1f, $"{euler} came back as {back}");
            Assert.True(Vector3.Max(back, Vector3.Zero) == back && back.X < 360 && back.Y < 360 && back.Z < 360, $"{euler} came back as {back}");
        }
    });

    [Fact]
    public void A_transform_takes_no_endless_values() => Stage.Run(() =>
    {
        var place = new SceneObject("place").Transform;
        var below = new SceneObject("below", place).Transform;
        place.Position = Vector3.One;
        place.Position = new(0, float.NaN, 0);
        place.Rotation = new(0, 0, 0, float.PositiveInfinity);
        place.LocalScale = new(float.NegativeInfinity);
        Assert.Equal((Vector3.One, Quaternion.Identity, Vector3.One), (below.Position, below.Rotation, below.WorldScale));
    });

    [Fact]
    public void Euler_degrees_turn_about_z_then_x_then_y() => Stage.Run(() =>
    {
        Near(Vector3.UnitY, Vector3.Transform(Vector3.UnitX, Maths.FromEuler(new(0, 0, 90))));
        Near(-Vector3.UnitY, Vector3.Transform(Vector3.UnitZ, Maths.FromEuler(new(90, 0, 0))));
        Near(Vector3.UnitX, Vector3.Transform(Vector3.UnitZ, Maths.FromEuler(new(0, 90, 0))));
        // x goes to y by z, then to z by x, then to x by y
        Near(Vector3.UnitX, Vector3.Transform(Vector3.UnitX, Maths.FromEuler(new(90, 90, 90))));
    });

    [Fact]
    public void FromTo_and_Look_hold_in_their_corners() => Stage.Run(() =>
    {
        foreach (var a in (Vector3[])[Vector3.UnitX, Vector3.UnitY, -Vector3.UnitZ, new(1, 1, 0), Point(), Point()])
            foreach (var b in (Vector3[])[a, -a, -a + new Vector3(1e-4f, 0, 0), Point(), Vector3.UnitY])
                Near(Maths.Normal(b), Vector3.Transform(Maths.Normal(a), Maths.FromTo(a, b)), 2e-3f);

        Assert.Equal(Quaternion.Identity, Maths.Look(Vector3.Zero, Vector3.UnitY));
        foreach (var (forward, up, upNow) in ((Vector3, Vector3, Vector3)[])[
            (Vector3.UnitY, Vector3.UnitY, Vector3.UnitZ), (Vector3.UnitZ, Vector3.UnitZ, Vector3.UnitX), (Vector3.UnitX, Vector3.UnitY, Vector3.UnitY)])
        {
            var turn = Maths.Look(forward, up);
            Near(forward, Vector3.Transform(Vector3.UnitZ, turn));
            Near(upNow, Vector3.Transform(Vector3.UnitY, turn));
        }
    });

    [Fact]
    public void Another_parent_keeps_the_world_pose() => Stage.Run(() =>
    {
        for (var i = 0; i < 200; i++)
        {
            var (a, b) = (new SceneObject("a"), new SceneObject("b"));
            foreach (var parent in (Transform[])[a.Transform, b.Transform])
            {
                parent.LocalPosition = Point(5);
                parent.LocalRotation = Maths.FromEuler(Point(180));
                parent.LocalScale = new(0.2f + 3 * random.NextSingle());
            }
            var item = new SceneObject("item", a.Transform).Transform;
            (item.LocalPosition, item.LocalRotation, item.LocalScale) = (Point(3), Maths.FromEuler(Point(180)), new(1, 2, -0.5f));
            var (at, turn, size) = (item.Position, item.Rotation, item.WorldScale);

            foreach (var parent in (Transform?[])[b.Transform, null, a.Transform])
            {
                Assert.True(item.SetParent(parent));
                Near(at, item.Position, 1e-3f);
                Assert.True(Maths.Angle(turn, item.Rotation) < 0.05f);
                Near(size, item.WorldScale, 1e-2f);
            }
            Assert.False(a.Transform.SetParent(item));
            Assert.False(a.Transform.SetParent(a.Transform));
        }
    });

    [Fact]
    public void World_scale_keeps_signs_and_can_be_written_under_a_turned_parent() => Stage.Run(() =>
    {
        var parent = new SceneObject("parent").Transform;
        (parent.LocalScale, parent.LocalEuler) = (new(2, 3, 4), new(0, 90, 0));
        var item = new SceneObject("item", parent).Transform;
        item.LocalEuler = new(0, 90, 0);
        item.LocalScale = new(1, -1, 1);
        Near(new(4, -3, 2), item.WorldScale);
        item.WorldScale = new(1, 1, -5);
        Near(new(1, 1, -5), item.WorldScale);
    });

    [Fact]
    public void Version_tells_changes_of_the_world_pose_and_nothing_else() => Stage.Run(() =>
    {
        var parent = new SceneObject("parent").Transform;
        (parent.LocalPosition, parent.LocalRotation, parent.LocalScale) = (new(0.1f, 0.2f, 0.3f), Maths.FromEuler(new(10, 20, 30)), new(1.1f, 0.9f, 1.3f));
        var item = new SceneObject("item", parent).Transform;
        (item.LocalPosition, item.LocalRotation, item.LocalScale) = (new(1.7f, 2.1f, 0.3f), Maths.FromEuler(new(1, 2, 3)), new(0.7f));
        var other = new SceneObject("other").Transform;

        var before = item.Version;
        Changes.Next();
        item.LocalPosition = item.LocalPosition;
        item.Position = item.Position;
        item.Rotation = item.Rotation;
        item.WorldScale = item.WorldScale;
        other.LocalPosition = Vector3.One;
        Assert.Equal(before, item.Version);

        parent.LocalPosition += Vector3.UnitX;
        Assert.True(item.Version > before);
        Near(parent.ToWorld(item.LocalPosition), item.Position);
        before = item.Version;
        item.SetParent(other);
        Assert.True(item.Version > before);
    });
}
