/*
 * Holds queries on single meshes up to independent answers: a physics collider, a plain loop over
 * vertices, or distances worked out by hand. Picking and vertex overlap use the copy that
 * ZarnMeshDb keeps for a mesh, with its triangle tree, while MeshVertexChunkCollectionDb groups
 * vertices for picking on the screen. Both caches are reached through a global Get, so their state
 * outlasts a single query. A changed mesh must be reported as dirty before queries see the change.
 */
using System.Numerics;
using Tovix.Platform;
using Xunit;

namespace Zarn.Tests;

public sealed class MeshQueryTests : SceneTest
{
    /// <summary>
    /// The scales include uneven ones, a mirrored one and a very small one, since each can upset
    /// normals, winding or tolerances.
    /// </summary>
    [Theory]
    [InlineData(1, 1, 1)]
    [InlineData(3, 0.5f, 2)]
    [InlineData(-2, 1, 1)]
    [InlineData(0.01f, 0.01f, 0.01f)]
    public void Picks_agree_with_a_mesh_collider(float x, float y, float z) => Run(() =>
    {
        var torus = Scatter(Prop(mesh: Shapes.Torus(0.5f, 0.2f)), 1);
        torus.Transform.LocalScale = new(x, y, z);
        torus.Add<MeshCollider>().Mesh = torus.GetMesh();
        var hitCount = 0;
        for (var i = 0; i < 300; i++)
        {
            // The rays aim at random points around the torus in its own space, so some strike the
            // tube and others pass through the hole or beside it.
            var ray = RayAt(torus.Transform.ToWorld(Point(0.7f)));
            // The start moves 30 - 5 * |x| along the ray, so 15 for a scale of 3 and 29.95 for
            // 0.01.
            ray = ray with { Origin = ray.At(30 - 5 * Math.Abs(x)) };
            var hit = Scene.RaycastMeshObject(ray, torus);
            Assert.Equal(Physics.Ray(ray, out var expected), hit != null);
            if (hit == null) continue;
            // The index must count triangles in the mesh's own order, whatever order the search
            // visits them in.
            Assert.Equal(expected.Triangle, hit.MeshRayHit!.HitTriangleIndex);
            AssertNear(expected.Point, hit.HitPoint);
            AssertNear(expected.Normal, hit.HitNormal);
            hitCount++;
        }
        // Both hits and misses must be frequent, or the agreement above would prove little.
        Assert.InRange(hitCount, 50, 250);
    });

    [Fact]
    public void Triangles_of_a_millimetre_are_picked() => Run(() =>
    {
        var bead = Prop(mesh: SphereMesh.CreateSphere(0.01f, 60, 30, Vector4.One)!);
        var hit = Scene.RaycastMeshObject(new(new(0.001f, 0.002f, -8), Vector3.UnitZ), bead);
        // At this offset the front of the bead lies at z = -0.00975, so the distance is about
        // 7.9902. A miss counts as 0 and fails.
        Assert.InRange(hit?.HitEnter ?? 0, 7.99f, 7.991f);
    });

    [Fact]
    public void A_long_strip_is_searched_as_fast_as_a_ball() => Run(() =>
    {
        const int Count = 60_000;
        // Integer division puts vertices 2k and 2k + 1 in column k. Odd triangles swap two indices
        // so that the whole strip faces one way.
        var strip = new Mesh
        {
            Positions = [.. Enumerable.Range(0, Count + 2).Select(i => new Vector3(i / 2, i % 2, 0))],
            Parts = [new([.. Enumerable.Range(0, Count).SelectMany(i => i % 2 == 0 ? new[] { i, i + 1, i + 2 } : [i, i + 2, i + 1])])],
        };
        var tree = new TriangleTree(strip.Positions, strip.Parts[0].Indices);
        // Counts the nodes whose box spans the ray's x, which stands for the work of a search
        // without timing it. A balanced tree over 60,000 triangles is about 16 levels deep, while
        // a badly split one would exceed 40.
        Assert.InRange(tree.NodeBounds.Count(box => box.Min.X <= 777.4f && box.Max.X >= 777.4f), 10, 40);
        var hit = Scene.RaycastMeshObject(new(new(777.4f, 0.2f, -1), Vector3.UnitZ), Prop(mesh: strip));
        // Triangle 1554 has corners (777, 0), (777, 1) and (778, 0). The point (777.4, 0.2) lies
        // inside it because 0.4 + 0.2 is below 1.
        Assert.Equal(2 * 777, hit!.MeshRayHit!.HitTriangleIndex);
    });

    [Fact]
    public void Vertices_in_a_box_agree_with_a_plain_loop_under_uneven_scale() => Run(() =>
    {
        var sphere = Prop(mesh: Shapes.Sphere());
        var mesh = ZarnMeshDb.Get.GetRTMesh(sphere.GetMesh())!;
        // Takes only vertices that a triangle uses, each index once, which is the set the query
        // must report.
        var used = mesh.StageMesh.Parts[0].Indices.Distinct().Select(index => mesh.StageMesh.Positions[index]).ToList();
        var found = new List<Vector3>();
        var total = 0;
        for (var i = 0; i < 50; i++)
        {
            Scatter(sphere, 0.5f);
            var box = new OBB(Point(0.5f), Size(2), Rotation());
            // The list is reused in each round, so the query has to replace its contents, not
            // append to them.
            mesh.OverlapVerts(box, sphere.Transform, found);
            var expected = used.Select(sphere.Transform.ToWorld)
                .Where(point => BoxMath.ContainsPoint(point, box.Center, box.Size, box.Rotation));
            Assert.Equal(expected.Count(), found.Count);
            // The order of the results is free, so the sums of the points are compared.
            AssertNear(expected.Aggregate(Vector3.Zero, Vector3.Add), found.Aggregate(Vector3.Zero, Vector3.Add), 0.01f);
            total += found.Count;
        }
        Assert.True(total > 500);
    });

    [Fact]
    public void The_database_keeps_its_copy_until_told_that_the_mesh_changed() => Run(() =>
    {
        var mesh = Shapes.Cube();
        var prop = Prop(mesh: mesh);
        var ray = new Ray(new(0, 0, -5), Vector3.UnitZ);
        var fixture = Prop(mesh: Shapes.Cube());
        // Compiling the scene must pass over static objects, as the second assertion below shows.
        fixture.Static = true;
        ZarnMeshCompiler.CompileEntireScene();
        Assert.True(ZarnMeshDb.Get.GetRTMesh(mesh)!.IsTreeBuilt);
        Assert.False(ZarnMeshDb.Get.Contains(fixture.GetMesh()));

        // Four times the size moves the front face from z = -0.5 to -2. The ray from -5 still
        // reports 4.5 from the cached copy, and 3 only after SetMeshDirty.
        mesh.Positions = Array.ConvertAll(mesh.Positions, point => point * 4);
        Assert.Equal(4.5f, Scene.RaycastMeshObject(ray, prop)!.HitEnter, 3);
        ZarnMeshDb.Get.SetMeshDirty(mesh);
        Assert.Equal(3, Scene.RaycastMeshObject(ray, prop)!.HitEnter, 3);
        ZarnMeshDb.Get.OnMeshWillBeDestroyed(mesh);
        Assert.False(ZarnMeshDb.Get.Contains(mesh));
    });

    [Fact]
    public void The_databases_do_not_keep_a_mesh_alive()
    {
        var mesh = Cache();
        GC.Collect();
        Assert.False(mesh.IsAlive);

        // Without inlining, the local reference to the mesh ends with this call. Otherwise the
        // caller's frame could keep the mesh alive through the collection.
        [System.Runtime.CompilerServices.MethodImpl(System.Runtime.CompilerServices.MethodImplOptions.NoInlining)]
        static WeakReference Cache()
        {
            var mesh = Shapes.Cube();
            ZarnMeshDb.Get.GetRTMesh(mesh)!.BuildTree();
            Assert.NotNull(MeshVertexChunkCollectionDb.Get[mesh]);
            return new(mesh);
        }
    }

    [Fact]
    public void Chunks_hold_every_vertex_once_and_lead_to_the_vertex_under_the_pointer() => Run(() =>
    {
        Camera.Transform.Position = new(0, 0, -5);
        foreach (var (mesh, mostChunks) in new[] { (Shapes.Sphere(), 27), (Shapes.Plane(2), 9) })
        {
            var chunks = MeshVertexChunkCollectionDb.Get[mesh]!;
            Assert.InRange(chunks.Count, 4, mostChunks);
            Assert.Equal(mesh.Positions.Length, chunks.Sum(chunk => chunk.VertexCount));
            var toWorld = Maths.Compose(Point(1), Rotation(), Size(2));
            for (var i = 0; i < 40; i++)
            {
                var vertex = Vector3.Transform(mesh.Positions[Random.Next(mesh.Positions.Length)], toWorld);
                var pixel = Camera.ToPixel(vertex);
                var hovered = chunks.GetWorldChunksHoveredByPoint(pixel, toWorld, Camera);
                // The vertex must be found exactly, so the chunk has to transform it just as the
                // test does. Several chunks can lie under one pixel, front and back, and it is
                // enough that one of them yields it.
                Assert.Contains(vertex, hovered.Select(chunk => chunk.GetWorldVertClosestToScreenPt(pixel.AsVector2(), toWorld, Camera)));
            }
            var last = chunks[^1].ModelSpaceAABB.Center;
            var lastPixel = Camera.ToPixel(Vector3.Transform(last, toWorld)).AsVector2();
            // The centre of a chunk's box is projected to the screen, and the chunk chosen for
            // that pixel must contain the same centre.
            Assert.True(chunks.GetWorldVertChunkClosestToScreenPt(lastPixel, toWorld, Camera)!.ModelSpaceAABB.ContainsPoint(last));
        }
        Assert.Null(MeshVertexChunkCollectionDb.Get[new Mesh()]);
    });
}
