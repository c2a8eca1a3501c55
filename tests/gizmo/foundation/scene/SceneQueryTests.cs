/*
 * Tests the scene's registry of objects and the ray and box queries that run on it. A typical test
 * builds objects, calls Update or Scene.Update_SystemCall so that the registry takes in the edits,
 * and only then queries. Expected results come from the physics colliders, a direct check of each
 * object, or distances worked out by hand. The last tests run in StageColliders mode, where
 * colliders take the place of meshes.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Xunit;

namespace Zarn.Tests;

public sealed class SceneQueryTests : SceneTest
{
    /// <summary>
    /// Starts slightly off the axis, so that it meets a unit cube at the origin inside a face, at a
    /// distance of 9.5.
    /// </summary>
    static readonly Ray AlongZ = new(new(0.1f, 0.2f, -10), Vector3.UnitZ);

    [Fact]
    public void The_registry_agrees_with_the_colliders_after_each_of_2000_edits() => Run(() =>
    {
        var props = new List<SceneObject>();
        var hits = new List<WorldObjectRayHit>();
        var overlaps = new List<SceneObject>();
        var found = 0;
        for (var edit = 0; edit < 2000; edit++)
        {
            // With an empty list this is null, which is harmless because fewer than 30 props
            // always leads to case 0.
            var prop = props.ElementAtOrDefault(Random.Next(props.Count))!;
            // Adds until there are 30 props. After that, one edit in eight each adds, removes,
            // toggles or nudges, and the other half move a prop far, so both small and large moves
            // are covered.
            switch (props.Count < 30 ? 0 : Random.Next(8))
            {
                case 0:
                    props.Add(Scatter(Prop(), 6).Add<BoxCollider>().Object);
                    Stage.Frames();
                    break;
                case 1:
                    prop.DestroyNow();
                    props.Remove(prop);
                    break;
                case 2:
                    prop.Active = !prop.Active;
                    Stage.Frames();
                    break;
                case 3: prop.Transform.Position += Point(0.1f); break;
                default: Scatter(prop, 6); break;
            }
            // Brings the registry up to date after each single edit, so a failure points to the
            // edit that caused it.
            Scene.Update_SystemCall();

            var ray = RayAt(Point(5));
            // A cube fills its own box, so both precisions must give the same hits.
            Scene.RaycastAllObjectsSorted(ray, edit % 2 == 0 ? SceneRaycastPrecision.BestFit : SceneRaycastPrecision.Box, hits);
            var expected = Physics.RayAll(ray);
            // Compares the sequences, so the order along the ray matters as well as the objects.
            Assert.Equal(expected.Select(hit => hit.Object), hits.Select(hit => hit.HitObject));
            foreach (var (first, second) in expected.Zip(hits)) AssertNear(first.Point, second.HitPoint, 0.01f);

            var box = new OBB(Point(5), Size(4), Rotation());
            Scene.OverlapBox(box, overlaps);
            // The overlap query promises no order, so its result is sorted by position in props.
            // Inactive objects must be absent.
            Assert.Equal(props.Where(item => item.Active && ObjectBounds.GetMeshWorldOBB(item).IntersectsOBB(box)),
                overlaps.OrderBy(props.IndexOf));
            // The smaller count grows only when both queries found something, so the range below
            // shows that neither was idle.
            found += Math.Min(hits.Count, overlaps.Count);
        }
        Assert.InRange(found, 100, 4000);
    });

    [Fact]
    public void Only_living_scene_objects_are_registered() => Run(() =>
    {
        var parent = Prop();
        var child = Prop(parent: parent);
        var ignored = Prop();
        var panel = RectNode.Make("panel").Object;
        // An object under one that carries an IZarnApplication component belongs to the toolkit,
        // not to the scene, and must stay out.
        var toolkitPart = Prop(parent: new SceneObject().Add<FakeApp>().Object);
        Scene.SetRootObjectIgnored(ignored, true);
        Update();
        Assert.Equal([parent, child], new[] { parent, child, ignored, panel, toolkitPart }.Where(Scene.Tree.IsObjectRegistered));

        // Lifting the exclusion has to register the object at the next update, without any change
        // to the object itself.
        Scene.SetRootObjectIgnored(ignored, false);
        Scene.Update_SystemCall();
        Assert.True(Scene.Tree.IsObjectRegistered(ignored));
        parent.Destroy();
        Update();
        // Destroying the parent must remove the child's entry too.
        Assert.False(Scene.Tree.IsObjectRegistered(parent) || Scene.Tree.IsObjectRegistered(child));
    });

    [Fact]
    public void A_child_is_found_where_its_parent_has_carried_it_and_the_walk_allocates_nothing() => Run(() =>
    {
        var parent = new SceneObject("parent");
        var child = Prop(new(0, 0, 2), parent: parent);
        // Only the parent moves, so the child's local transform stays the same and the registry
        // must still find its new world position.
        parent.Transform.Position = new(8, 0, 0);
        Update();
        Assert.False(Scene.Raycast(AlongZ, SceneRaycastPrecision.BestFit).WasAnythingHit);
        parent.Transform.Position = Vector3.Zero;
        Update();
        Assert.Equal(child, Scene.Raycast(AlongZ, SceneRaycastPrecision.BestFit).ObjectHit?.HitObject);

        // Nothing is edited between this call and the measured update, so the figure is the cost
        // of an idle walk, which has to be zero managed bytes on this thread.
        Changes.Next();
        var before = GC.GetAllocatedBytesForCurrentThread();
        Scene.Update_SystemCall();
        Assert.Equal(before, GC.GetAllocatedBytesForCurrentThread());
    });

    [Fact]
    public void Filters_select_by_kind_identity_and_layer() => Run(() =>
    {
        var near = Prop();
        var sprite = SpriteAt(new(0, 0, 2));
        var far = Prop(new(0, 0, 4));
        far.Layer = 5;
        Update();
        var filter = new SceneRaycastFilter();
        // A new filter allows no kinds at all, so it selects nothing until some are added.
        Assert.Empty(Hits());
        filter.AllowedObjectTypes.Add(WorldObjectType.Mesh);
        Assert.Equal([near, far], Hits());
        filter.AllowedObjectTypes.Add(WorldObjectType.Sprite);
        filter.IgnoreObjects.Add(near);
        Assert.Equal([sprite, far], Hits());
        // Starts from all bits set and clears layer 5, which removes far and leaves the sprite.
        filter.LayerMask = LayerEx.ClearLayerBit(-1, 5);
        Assert.Equal([sprite], Hits());

        var overlaps = new List<SceneObject>();
        Scene.OverlapBox(new(Vector3.Zero, new Vector3(10)), new() { AllowedObjectTypes = { WorldObjectType.Sprite } }, overlaps);
        Assert.Equal([sprite], overlaps);

        // Reads the shared filter on each call, so it reflects the changes made so far. Results
        // run from near to far.
        IEnumerable<SceneObject> Hits()
        {
            var hits = new List<WorldObjectRayHit>();
            Scene.RaycastAllObjectsSorted(AlongZ, SceneRaycastPrecision.BestFit, filter, hits);
            return hits.Select(hit => hit.HitObject);
        }
    });

    [Fact]
    public void The_precision_decides_between_the_mesh_and_its_box_and_unseen_meshes_are_not_hit() => Run(() =>
    {
        Prop(mesh: Shapes.Sphere());
        Update();
        // This point is 0.64 from the axis, outside the sphere of radius 0.5 but within its box,
        // which reaches 0.5 to each side.
        var throughCorner = AlongZ with { Origin = new(0.45f, 0.45f, -10) };
        Assert.Null(Scene.Raycast(throughCorner, SceneRaycastPrecision.BestFit).ObjectHit);
        var hit = Scene.Raycast(throughCorner, SceneRaycastPrecision.Box).ObjectHit!;
        AssertNear(new(0.45f, 0.45f, -0.5f), hit.HitPoint);
        AssertNear(-Vector3.UnitZ, hit.HitNormal);

        // The ray still passes through the sphere, but the camera now looks away from it, and an
        // unseen mesh must not be hit.
        Camera.Transform.Turn(Vector3.UnitY, 180);
        Update();
        Assert.Null(Scene.Raycast(AlongZ, SceneRaycastPrecision.BestFit).ObjectHit);
    });

    [Fact]
    public void Reversed_rays_find_what_lies_behind_and_terrain_normals_point_up() => Run(() =>
    {
        var cube = Prop(new(0, 0, -14));
        Assert.Null(Scene.RaycastMeshObject(AlongZ, cube));
        // The ray starts at z = -10 and the cube's near face lies behind it at -13.5, so the
        // reversed ray reports 3.5.
        Assert.Equal(3.5f, Scene.RaycastMeshObjectReverseIfFail(AlongZ, cube)!.HitEnter, 3);

        var slope = Slope();
        var fromBelow = new Ray(new(4, -1, 3), -Vector3.UnitY);
        Assert.Null(Scene.RaycastTerrainObject(fromBelow, slope));
        // Reversed, the ray rises from y = -1 and meets the slope from below at 0.3 * 4 = 1.2. The
        // normal must still point up, as it does in a hit from above.
        var hit = Scene.RaycastTerrainObjectReverseIfFail(fromBelow, slope)!;
        AssertNear(new(4, 1.2f, 3), hit.HitPoint);
        AssertNear(Vector3.Normalize(new(-0.3f, 1, 0)), hit.HitNormal);
        AssertNear(hit.HitNormal, slope.Get<Terrain>()!.GetInterpolatedNormal(hit.HitPoint));
        Update();
        Assert.Equal(slope, Scene.Raycast(new(new(4, 9, 3), -Vector3.UnitY), SceneRaycastPrecision.BestFit).ObjectHit?.HitObject);
    });

    [Fact]
    public void In_collider_mode_only_colliders_answer() => Run(() =>
    {
        var bare = Prop();
        var solid = new SceneObject("solid");
        solid.Add<BoxCollider>().Center = new(0, 0, 3);
        Scene.Settings = new();
        Update();
        Assert.False(Scene.Tree.IsObjectRegistered(bare));
        Assert.Equal(solid, Scene.Raycast(AlongZ, SceneRaycastPrecision.BestFit).ObjectHit?.HitObject);
        // The collider's centre at z = 3 puts its front at 2.5, which is 12.5 from the ray's
        // start. The object has no mesh, so only the collider can answer.
        Assert.Equal(12.5f, Scene.RaycastMeshObject(AlongZ, solid)!.HitEnter, 3);
        Assert.Null(Scene.RaycastMeshObject(AlongZ, bare));
    }, ScenePhysicsMode.StageColliders);

    [Fact]
    public void A_box_overlaps_a_collider_if_it_holds_a_point_of_its_surface() => Run(() =>
    {
        var cube = new SceneObject("box").Add<BoxCollider>().Object;
        var shell = new SceneObject("mesh").Add<MeshCollider>(collider => collider.Mesh = CubeMesh).Object;
        var ball = new SceneObject("sphere").Add<SphereCollider>().Object;
        // Sharing one rotation lets the same surface points serve the box and the mesh.
        shell.Transform.Rotation = cube.Transform.Rotation = Rotation();
        // Dividing by the largest component pushes a random point onto a cube's surface, and
        // halving fits it to the unit cube: (0.2, -0.4, 0.1) becomes (0.25, -0.5, 0.125).
        var onCube = Enumerable.Range(0, 20_000).Select(_ => Point(1))
            .Select(point => cube.Transform.ToWorld(point / point.GetMaxAbsComp() / 2)).ToList();
        // The colliders are centred on the origin, so normalizing and halving moves the points
        // onto the sphere of radius 0.5.
        var onBall = onCube.ConvertAll(point => Vector3.Normalize(point) / 2);
        var overlaps = new List<SceneObject>();
        var touching = 0;
        for (var i = 0; i < 150; i++)
        {
            // Longer than the colliders, so that it never lies wholly inside one.
            var box = new OBB(Point(1.2f), Size(0.8f) with { X = 2 }, Rotation());
            Scene.OverlapBox(box, overlaps);
            foreach (var (item, surface) in new[] { (cube, onCube), (shell, onCube), (ball, onBall) })
            {
                // The distance is zero when a sampled surface point lies inside the box.
                var distance = surface.Min(point => Vector3.Distance(point, box.GetClosestPoint(point)));
                // Between the two limits the samples cannot decide, because the box may touch the
                // surface between two of them. Such cases are skipped.
                if (distance is < 1e-5f or > 0.05f) Assert.Equal(distance < 1e-5f, overlaps.Contains(item));
            }
            touching += overlaps.Count;
        }
        // At most 3 * 150 = 450 overlaps are possible, so the range demands plenty of both
        // answers.
        Assert.InRange(touching, 60, 390);
    }, ScenePhysicsMode.StageColliders);

    /// <summary>
    /// Has no behaviour of its own and only marks an object as the root of an application for the
    /// registration test.
    /// </summary>
    sealed class FakeApp : Component, IZarnApplication;
}
