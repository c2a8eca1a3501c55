/*
 * Checks snapping of objects to each other and to surfaces, alignment to a plane, root placement
 * and spawning, mostly against positions worked out by hand. Each test builds its objects inside
 * Run, and those that look for neighbours or spawn before the camera call Update first. The object
 * tests vary Nearby through with expressions. The surface tests take their config from OnSlope,
 * which also creates the surface in the scene.
 */
using System.Numerics;
using Tovix.Platform;
using Xunit;
using static Zarn.Object2ObjectSnap;
using Surface = Zarn.ObjectSurfaceSnap.Type;

namespace Zarn.Tests;

public sealed class SnappingTests : SceneTest
{
    /// <summary>
    /// The layer mask -1 has every bit set, so it rules out no layer.
    /// </summary>
    static readonly Config Nearby = DefaultConfig with { DestinationLayers = -1, SnapRadius = 0.2f };

    [Fact]
    public void A_cube_snaps_flush_to_its_neighbour_however_both_are_turned() => Run(() =>
    {
        for (var i = 0; i < 10; i++)
        {
            var target = Prop(new(i * 4, 0, 0));
            target.Transform.Rotation = Rotation();
            // In the target's frame the moved cube starts 1.01 to 1.11 away along X and up to 0.05
            // off along Y and Z. That is within the radius of 0.2, and a flush fit puts it at
            // exactly (1, 0, 0).
            var moved = Prop(target.Transform.ToWorld(new Vector3(1.06f, 0, 0) + Point(0.05f)));
            moved.Transform.Rotation = target.Transform.Rotation;
            Update();
            Assert.True(Snap(moved, Nearby).Success);
            AssertNear(target.Transform.ToWorld(Vector3.UnitX), moved.Transform.Position);
        }
    });

    [Fact]
    public void Snap_areas_cover_only_the_geometry_near_each_face() => Run(() =>
    {
        var frustum = Prop(mesh: CylinderMesh.CreateCylinder(1, 0.25f, 1, 4, 1, 1, 1, Vector4.One));
        frustum.Transform.LocalScale = new(-2, 1, 2);
        var data = Object2ObjectSnapDataDb.Get.GetObject2ObjectSnapData(frustum)!;
        // The narrow end has radius 0.25, so a scale of 2 makes its bounds 1 wide. The wide end
        // has radius 1 and bounds of 4 by 4, hence the area of 16: it is that of the rectangle,
        // not of the four-sided outline.
        AssertNear(new(1, 0, 1), data.GetWorldSnapAreaBounds(BoxFace.Top).Size);
        Assert.Equal(16, data.GetWorldSnapAreaDesc(BoxFace.Bottom).Area, 3);
        frustum.Destroy();
        Assert.Empty(data.GetAllWorldSnapAreaBounds());

        var sprite = Object2ObjectSnapDataDb.Get.GetObject2ObjectSnapData(SpriteAt(new(3, 0, 0)))!;
        // A sprite has no depth, so its top is a line as long as the sprite is wide.
        Assert.Equal(new(BoxFaceAreaType.Line, 2), sprite.GetWorldSnapAreaDesc(BoxFace.Top));
        Assert.All(sprite.GetWorldSnapAreaBounds(BoxFace.Front).GetCornerPoints(), corner => AssertNear(new(3, 0, 0), corner));

        var hidden = Prop();
        hidden.GetMeshRenderer()!.Enabled = false;
        Assert.Null(Object2ObjectSnapDataDb.Get.GetObject2ObjectSnapData(hidden));
    });

    [Fact]
    public void Matching_areas_win_over_nearer_points_when_preferred() => Run(() =>
    {
        var moved = Prop();
        Prop(new(1.15f, 0, 0));
        Prop(new(-0.8f, 0, 0)).Transform.LocalScale = new(0.5f);
        Update();
        // The cube at 1.15 leaves a gap of 1.15 - 1 = 0.15. The half-size cube at -0.8 leaves 0.8
        // - 0.5 - 0.25 = 0.05 but has smaller faces, so it wins by distance and loses once equal
        // areas are preferred.
        Assert.Equal(0.05f, CalculateSnapResult(moved, Nearby).SnapDistance, 3);
        Assert.Equal(0.15f, CalculateSnapResult(moved, Nearby with { Prefs = Object2ObjectSnap.Prefs.TryMatchArea }).SnapDistance, 3);
        Assert.Equal(Vector3.Zero, moved.Transform.Position);
    });

    [Fact]
    public void Snapping_at_every_pointer_move_allocates_nothing() => Run(() =>
    {
        var moved = Prop();
        for (var i = 1; i < 10; i++) Prop(new(0, 0.2f * i, 1));
        Update();
        // Runs once before the measurement, so that one-time allocations do not count. The with
        // expression of the second call lies inside the measured span as well.
        Assert.True(CalculateSnapResult(moved, Nearby with { SnapRadius = 1 }).Success);
        var before = GC.GetAllocatedBytesForCurrentThread();
        CalculateSnapResult(moved, Nearby with { SnapRadius = 1 });
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);
    });

    [Fact]
    public void A_snap_that_fails_says_why_and_moves_nothing() => Run(() =>
    {
        var moved = Prop();
        // This child is nearer than the target but belongs to the moved object, so it must not
        // serve as a destination when the target is ignored.
        Prop(new(0, 1.05f, 0), parent: moved);
        var target = Prop(new(1.1f, 0, 0));
        var crowd = new SceneObject("crowd");
        // Starts at 1 because the crowd object itself counts, which brings its hierarchy to
        // exactly MaxSourceObjects.
        for (var i = 1; i < MaxSourceObjects; i++) _ = new SceneObject("member", crowd.Transform);
        Update();
        Assert.Equal(SnapFailReson.NoDestinationFound, Snap(moved, Nearby with { DestinationLayers = 2 }).FailReason);
        Assert.Equal(SnapFailReson.NoDestinationFound, Snap(moved, Nearby with { IgnoreDestObjects = [target] }).FailReason);
        Assert.Equal(SnapFailReson.InvalidSourceObjects, Snap(crowd, Nearby).FailReason);
        var oneTooMany = new SceneObject("member", crowd.Transform);
        Assert.Equal(SnapFailReson.MaxObjectsExceeded, Snap([moved, crowd], Nearby).FailReason);
        Assert.Equal(Vector3.Zero, moved.Transform.Position);

        oneTooMany.DestroyNow();
        // Both hierarchies together still exceed the limit, so it applies to each root by itself.
        // The crowd has no mesh and is carried along by the 0.1 that closes the other object's
        // gap.
        Assert.True(Snap([crowd, moved], Nearby).Success);
        AssertNear(new(0.1f, 0, 0), crowd.Transform.Position);
    });

    [Theory]
    [InlineData(Surface.SceneGrid, false)]
    [InlineData(Surface.SceneGrid, true)]
    [InlineData(Surface.Mesh, false)]
    [InlineData(Surface.Mesh, true)]
    [InlineData(Surface.TerrainMesh, true)]
    [InlineData(Surface.StageTerrain, true)]
    public void On_a_slope_the_lowest_vertex_ends_at_the_gap_asked_for(Surface type, bool align) => Run(() =>
    {
        for (var i = 0; i < 10; i++)
        {
            var config = OnSlope(type) with { AlignAxis = align, AlignmentAxis = TransformAxis.NegativeZ, OffsetFromSurface = 0.05f * i };
            var root = Scatter(Prop(), 0);
            root.Transform.LocalScale = Size(1);
            root.Transform.Position = new Vector3(5, 4, 5) + Point(1);
            var result = ObjectSurfaceSnap.SnapHierarchy(root, config);
            Assert.True(result.Success);
            Assert.Equal(0.05f * i, WorldVertices(root).Min(vertex => config.SurfaceHitPlane.GetDistanceToPoint(vertex)), 2e-3f);
            Assert.Equal(0, config.SurfaceHitPlane.GetDistanceToPoint(result.SittingPoint), 2e-3f);
            if (align) AssertNear(config.SurfaceHitNormal, -root.Transform.Forward, 0.01f);
        }
    });

    [Theory]
    [InlineData(Surface.TerrainMesh, 6)]
    [InlineData(Surface.StageTerrain, 6)]
    [InlineData(Surface.StageTerrain, -3)]
    public void An_upright_object_sinks_into_terrain_until_no_foot_is_in_the_air(Surface type, float height) => Run(() =>
    {
        var root = Prop(new(4, height, 5));
        Assert.True(ObjectSurfaceSnap.SnapHierarchy(root, OnSlope(type)).Success);
        var position = root.Transform.Position;
        // Under the cube the ground is lowest at X - 0.5, and the bottom comes to rest at that
        // height. At X = 4 this is 0.3 * 3.5 = 1.05, which buries the uphill side.
        Assert.Equal(0.3f * (position.X - 0.5f), position.Y - 0.5f, 2e-3f);
        Assert.False(ObjectSurfaceSnap.SnapHierarchy(Prop(new(-5, 3, 0)), OnSlope(type)).Success);
    });

    [Fact]
    public void Spheres_missed_meshes_and_empty_hierarchies_have_their_own_rules() => Run(() =>
    {
        var globe = Prop(new(1, 0, 0), Shapes.Sphere());
        globe.Transform.LocalScale = new(4);
        var root = Prop(new(1, 3, 4));
        var config = OnSlope(Surface.SphericalMesh) with { SurfaceObject = globe, AlignAxis = true };
        config.AlignmentAxis = TransformAxis.PositiveY;
        // Seen from the globe's centre, the root lies in the direction (0, 0.6, 0.8). The radius
        // of 2 along it gives the sitting point, and half the cube's height makes that 2.5 for the
        // position.
        AssertNear(new(1, 1.2f, 1.6f), ObjectSurfaceSnap.SnapHierarchy(root, config).SittingPoint);
        AssertNear(new(1, 1.5f, 2), root.Transform.Position);

        config = OnSlope(Surface.Mesh) with { OffsetFromSurface = 1 };
        var beside = Prop(new(-20, 0, 0));
        var empty = new SceneObject("empty");
        Assert.True(ObjectSurfaceSnap.SnapHierarchy(beside, config).Success && ObjectSurfaceSnap.SnapHierarchy(empty, config).Success);
        // This prop is beside the mesh, so the hit plane decides where it goes. The empty object
        // has no vertices, and its own position ends one unit along the normal.
        Assert.Equal(1, WorldVertices(beside).Min(vertex => config.SurfaceHitPlane.GetDistanceToPoint(vertex)), 3);
        AssertNear(config.SurfaceHitNormal, empty.Transform.Position);
    });

    [Theory]
    [InlineData(Axis.X, 1, 2, 10)]
    [InlineData(Axis.Y, 1, 9, 3)]
    [InlineData(Axis.Z, 10, 2, 3)]
    public void Aligning_puts_the_centre_of_each_root_on_the_plane(Axis axis, float x, float y, float z) => Run(() =>
    {
        var root = Prop(new(1, 2, 3));
        var child = Prop(new(0, 2, 0), parent: root);
        // The boxes of root and child reach from Y 1.5 to 4.5, so their centre at 3 must rise by
        // 7, which takes the root from 2 to 9. Axis.X changes the Z coordinate and Axis.Z changes
        // X. The child is listed too, yet may only follow its root.
        Assert.Equal(ObjectAlign.Result.Success, ObjectAlign.AlignToWorldAxis([child, root], axis, new(10)));
        AssertNear(new(x, y, z), root.Transform.Position);
        AssertNear(new(0, 2, 0), child.Transform.LocalPosition);
        Assert.Equal(ObjectAlign.Result.Err_NoObjects, ObjectAlign.AlignToWorldAxis([], axis, default));
    });

    [Fact]
    public void The_calculated_root_position_puts_the_box_where_it_was_wanted() => Run(() =>
    {
        var root = Scatter(Prop(), 3);
        Scatter(Prop(parent: root), 3);
        var scale = Size(3);
        var rotation = Rotation();
        // Must be applied together with the same scale and rotation, which the root does not have
        // yet at this point.
        root.Transform.Position = ObjectPositionCalculator.CalculateRootPosition(root, new(1, 2, 3), scale, rotation);
        root.Transform.Rotation = rotation;
        root.Transform.LocalScale = scale;
        AssertNear(new(1, 2, 3), ObjectBounds.CalcHierarchyWorldOBB(root, ObjectBounds.DefaultQConfig).Center);
    });

    [Fact]
    public void A_spawned_copy_floats_before_the_camera_or_sits_on_the_mesh_in_view() => Run(() =>
    {
        var source = Prop(new(20, 0, 0));
        Update();
        var floating = ObjectSpawnUtil.SpawnInFrontOfCamera(source, Camera, 0.5f)!;
        AssertNear(new(0, 0, -60 + 2 * MathF.Sqrt(3)), floating.Transform.Position);
        // Registers the floating copy, so that the next one finds it in view and stops one cube
        // width nearer to the camera.
        Update();
        var sitting = ObjectSpawnUtil.SpawnInFrontOfCamera(source, Camera, 0.5f)!;
        AssertNear(floating.Transform.Position - Vector3.UnitZ, sitting.Transform.Position);
    });

    /// <summary>
    /// The terrain has height 0 at X = 0, so the plane goes through the origin. Types other than
    /// StageTerrain get a prop with the terrain's mesh as their surface, while the terrain stays in
    /// the scene too.
    /// </summary>
    static ObjectSurfaceSnap.SnapConfig OnSlope(Surface type)
    {
        var slope = Slope();
        var normal = Vector3.Normalize(new(-0.3f, 1, 0));
        return new()
        {
            SurfaceType = type,
            SurfaceObject = type == Surface.StageTerrain ? slope : Prop(mesh: slope.Get<Terrain>()!.Data!.Mesh),
            SurfaceHitNormal = normal,
            SurfaceHitPlane = new(normal, 0),
        };
    }
}
