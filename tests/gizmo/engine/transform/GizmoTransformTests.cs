/*
 * Checks GizmoTransform, which holds a 3D frame and a separate 2D screen frame under one parent
 * link, along with the axis maps that turn it. The main test mirrors random writes onto two scene
 * transforms per gizmo transform, one for each frame, and compares them after each step. The
 * others pin down how change events are ordered and nested, and how a mapped axis is set.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Xunit;

namespace Zarn.Tests;

public class GizmoTransformTests : GizmoTest
{
    [Fact]
    public void Both_frames_agree_with_scene_transforms_under_random_writes() => Stage.Run(() =>
    {
        var random = new Random(3);
        var nodes = Enumerable.Range(0, 6)
            .Select(_ => (Gizmo: new GizmoTransform(), World: new SceneObject().Transform, Screen: new SceneObject().Transform)).ToArray();
        float Next() => random.NextSingle() * 2 - 1;

        for (var step = 0; step < 600; step++)
        {
            // The fixed seed repeats the same run each time. World mirrors the 3D frame, while
            // Screen mirrors the 2D one and is only ever moved in the XY plane and turned about Z.
            var (gizmo, world, screen) = nodes[random.Next(nodes.Length)];
            var point = new Vector3(Next(), Next(), Next());
            var flat = point with { Z = 0 };
            // Reaches up to 500 degrees either way, so angles beyond a full turn are covered.
            var degrees = Next() * 500;
            var rotation = Maths.AngleAxis(degrees, point);
            var spin = Maths.AngleAxis(degrees, Vector3.UnitZ);
            switch (random.Next(9))
            {
                // A chained assignment hands `point` itself to both sides without reading the
                // scene transform back, so neither result can leak into the other.
                case 0: gizmo.Position3D = world.Position = point; break;
                case 1: gizmo.LocalPosition3D = world.LocalPosition = point; break;
                case 2: gizmo.Rotation3D = world.Rotation = rotation; break;
                case 3: gizmo.LocalRotation3D = world.LocalRotation = rotation; break;
                case 4: gizmo.Position2D = (screen.Position = flat).AsVector2(); break;
                case 5: gizmo.LocalPosition2D = (screen.LocalPosition = flat).AsVector2(); break;
                case 6:
                    gizmo.Rotation2DDegrees = degrees;
                    screen.Rotation = spin;
                    break;
                case 7:
                    gizmo.LocalRotation2DDegrees = degrees;
                    screen.LocalRotation = spin;
                    break;
                default:
                    // The parent may be the node itself or one of its descendants, so the gizmo
                    // transform must treat such a request as the scene transform does.
                    var parent = nodes[random.Next(nodes.Length)];
                    gizmo.SetParent(parent.Gizmo);
                    world.SetParent(parent.World);
                    screen.SetParent(parent.Screen);
                    break;
            }
            // All nodes are compared, not just the written one, because a write also moves its
            // descendants.
            foreach (var node in nodes)
            {
                AssertNear(node.World.ToWorld(point), node.Gizmo.TransformPoint3D(point));
                AssertNear(node.Screen.ToLocal(flat), node.Gizmo.InverseTransformPoint2D(flat.AsVector2()).ToVector3());
                // Angles are compared as rotations, since 400 and 40 degrees are the same turn.
                AssertNear(node.Screen.Rotation, Maths.AngleAxis(node.Gizmo.Rotation2DDegrees, Vector3.UnitZ));
                AssertNear(node.Screen.LocalRotation, Maths.AngleAxis(node.Gizmo.LocalRotation2DDegrees, Vector3.UnitZ));
            }
        }
    });

    [Fact]
    public void Children_are_told_first_and_a_listener_can_only_write_the_other_frame()
    {
        var parent = new GizmoTransform();
        var child = new GizmoTransform();
        child.SetParent(parent);
        var told = new List<string>();
        child.Changed += (_, change) => told.Add($"child {change.TRSDimension}");
        parent.Changed += (_, change) =>
        {
            told.Add($"parent {change.TRSDimension}");
            // During a 3D notification this write must be ignored; otherwise the position would
            // not end as UnitX. The 2D write on the next line is accepted and raises its own round
            // of events inside the first.
            parent.Position3D = Vector3.UnitY;
            parent.Position2D = Vector2.One;
        };
        // Neither a move of a millionth nor the negated identity, which is the same rotation,
        // counts as a change.
        parent.Position3D = new(1e-6f, 0, 0);
        parent.Rotation3D = -Quaternion.Identity;
        Assert.Empty(told);
        parent.Position3D = Vector3.UnitX;
        // The 2D entries come last because the parent's listener sets them off after logging its
        // own 3D entry.
        Assert.Equal(["child Dim3D", "parent Dim3D", "child Dim2D", "parent Dim2D"], told);
        Assert.Equal((Vector3.UnitX, Vector2.One), (child.Position3D, child.Position2D));
    }

    /// <summary>
    /// The mapped axis is -Up, which starts at (0, -1, 0). The rows therefore cover no turn, a half
    /// turn, where the two directions alone do not define an axis to turn about, and an ordinary
    /// turn that must leave Up at (-0.6, -0.8, 0).
    /// </summary>
    [Theory]
    [InlineData(0, -1, 0)]
    [InlineData(0, 1, 0)]
    [InlineData(0.6f, 0.8f, 0)]
    public void Setting_a_mapped_axis_turns_the_transform(float x, float y, float z)
    {
        var transform = new GizmoTransform();
        var world = new GizmoTransformAxisMap3D();
        var screen = new GizmoTransformAxisMap2D();
        world.Map(transform, 1, AxisSign.Negative);
        screen.Map(transform, 1, AxisSign.Negative);
        world.SetAxis(new(x, y, z));
        screen.SetAxis(new(x, y));
        AssertNear(new(x, y, z), -transform.Up3D);
        AssertNear(new(x, y, 0), -transform.Up2D.ToVector3());
    }
}
