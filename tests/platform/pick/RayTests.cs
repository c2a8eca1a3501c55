/*
 * Casts rays with Physics.Ray and Physics.RayAll against sphere, box and mesh colliders and checks
 * which one is hit, where, and with what normal. The rules tested are that back faces and
 * colliders around the origin are passed through, that layers filter hits, and that changes to
 * objects or meshes take effect at once. Mesh hits may be found with or without a search tree, so
 * a random mesh is also compared with a plain loop over its triangles.
 */
using System.Numerics;
using Xunit;

namespace Tovix.Platform.Tests;

public class RayTests
{
    /// <summary>
    /// The scale is nullable because a default Vector3 would be zero and flatten the object.
    /// </summary>
    static SceneObject CreateObject(string name, Vector3 position, Vector3 euler = default, Vector3? scale = null)
    {
        var item = new SceneObject(name);
        item.Transform.LocalPosition = position;
        item.Transform.LocalEuler = euler;
        item.Transform.LocalScale = scale ?? Vector3.One;
        return item;
    }

    /// <summary>A one-metre quad whose front faces -Z.</summary>
    static Mesh Wall() => new("wall")
    {
        Positions = [new(-0.5f, -0.5f, 0), new(-0.5f, 0.5f, 0), new(0.5f, 0.5f, 0), new(0.5f, -0.5f, 0)],
        Parts = [new([0, 1, 2]), new([0, 1], Topology.Lines), new([0, 2, 3])],
    };

    static void AssertNear(Vector3 expected, Vector3 actual) =>
        Assert.True(Vector3.Distance(expected, actual) < 1e-3f, $"expected {expected}, got {actual}");

    [Fact]
    public void A_ray_ignores_back_faces_and_colliders_that_contain_its_origin() => Stage.Run(() =>
    {
        // The ray starts inside this sphere and inside the room, and then meets the wall's back.
        // All three must be passed through for the cube to be hit.
        CreateObject("camera", default).Add<SphereCollider>(s => s.Radius = 0.7f);
        CreateObject("room", default).Add<BoxCollider>(b => b.Size = new(50));
        CreateObject("wall from behind", new(0, 0, 2), new(0, 180, 0)).Add<MeshCollider>(m => m.Mesh = Wall());
        var cube = CreateObject("cube", new(0, 0, 5), scale: new(2));
        var box = cube.Add<BoxCollider>();
        // The direction has length 3, yet distances are expected in metres: the cube is centred at
        // 5 and reaches 1 to each side, so its face is at 4.
        var ray = new Ray(default, new(0, 0, 3));

        Assert.True(Physics.Ray(ray, out var hit));
        Assert.Same(cube, hit.Object);
        AssertNear(new(0, 0, 4), hit.Point);
        AssertNear(-Vector3.UnitZ, hit.Normal);
        Assert.Equal(4, hit.Distance, 1e-4);
        Assert.False(Physics.Ray(ray, out _, max: 3.9f));

        cube.Transform.Position = new(0, 0, 9);   // Takes effect without a frame in between.
        Assert.True(Physics.Ray(ray, out hit) && Math.Abs(hit.Distance - 8) < 1e-4);
        box.Enabled = false;
        Assert.False(Physics.Ray(ray, out _));
    });

    [Fact]
    public void Layer_two_is_hit_only_when_the_mask_includes_it() => Stage.Run(() =>
    {
        // Stands in front of the actor, so it would be the nearest hit if the default mask
        // included layer 2. With a mask of both layers it is.
        CreateObject("hidden", new(0, 0, 1)).Add<SphereCollider>().Object.Layer = 2;
        var actor = CreateObject("actor", new(0, 0, 3)).Add<SphereCollider>();
        actor.Object.Layer = 8;
        var ray = new Ray(new(0, 0, -1), Vector3.UnitZ);
        Assert.True(Physics.Ray(ray, out var hit) && hit.Collider == actor);
        Assert.True(Physics.Ray(ray, out hit, layers: Layers.Mask(2, 8)) && hit.Object.Name == "hidden");
        Assert.False(Physics.Ray(ray, out _, layers: Layers.Mask(9)));
    });

    [Fact]
    public void Meshes_are_hit_on_their_front_faces_even_when_mirrored() => Stage.Run(() =>
    {
        var wall = Wall();
        var ray = new Ray(new(-0.2f, 0.1f, -2), Vector3.UnitZ);
        for (var i = 0; i < 8; i++)   // Enough rays to test both with and without the tree.
        {
            var item = CreateObject("wall", default, scale: new(i % 2 == 0 ? 1 : -1, 1, 2));
            var collider = item.Add<MeshCollider>(m => m.Mesh = wall);
            Assert.True(Physics.Ray(ray, out var hit));
            AssertNear(new(-0.2f, 0.1f, 0), hit.Point);
            AssertNear(-Vector3.UnitZ, hit.Normal);
            // The hit is above the wall's diagonal, in triangle 0. Mirrored, the same world point
            // becomes (0.2, 0.1) in the mesh, below the diagonal and in the other triangle. Its
            // number is 1 because the part made of lines between them is not counted.
            Assert.Equal(i % 2 == 0 ? 0 : 1, hit.Triangle);
            item.Transform.LocalEuler = new(0, 180, 0);
            Assert.False(Physics.Ray(ray, out _));
            collider.TwoSided = true;
            Assert.True(Physics.Ray(ray, out hit));
            // On a two-sided collider the normal of a back face is turned towards the ray's
            // origin, so it is the same as for the front.
            AssertNear(-Vector3.UnitZ, hit.Normal);
            // Removed at once, or this wall would still be in the way of the next round's ray.
            item.DestroyNow();
        }
    });

    [Fact]
    public void RayAll_returns_one_hit_per_collider_nearest_first() => Stage.Run(() =>
    {
        // Created out of order, so the order of the result can't come from the order of creation.
        foreach (var z in (int[])[3, 1, 2]) CreateObject($"{z}", new(0, 0, z)).Add<MeshCollider>(m => m.Mesh = Shapes.Sphere());
        CreateObject("aside", new(5, 0, 2)).Add<SphereCollider>();
        Assert.Equal("1 2 3", string.Join(' ', Physics.RayAll(new(new(0.01f, 0.02f, -5), Vector3.UnitZ)).Select(h => h.Object.Name)));
        // A ray without a direction or with a NaN origin hits nothing and doesn't throw.
        Assert.Empty(Physics.RayAll(new(default, default)));
        Assert.Empty(Physics.RayAll(new(new(float.NaN), Vector3.UnitZ)));
    });

    [Fact]
    public void The_tree_agrees_with_brute_force() => Stage.Run(() =>
    {
        var random = new Random(3);
        // Gives a point in a cube of the given side around zero, so Point(4) has coordinates from
        // -2 to 2.
        Vector3 Point(float size) =>
            (new Vector3(random.NextSingle(), random.NextSingle(), random.NextSingle()) - new Vector3(0.5f)) * size;
        var positions = new List<Vector3>();
        for (var i = 0; i < 900; i++)
        {
            var position = i < 100 ? Vector3.One : Point(4);   // 100 triangles at one position are hard to split.
            positions.AddRange([position, position + Point(0.6f), position + Point(0.6f)]);
        }
        var mesh = new Mesh { Positions = [.. positions], Parts = [new([.. Enumerable.Range(0, positions.Count)])] };
        // Rotation, uneven scale and a mirrored z together make sure that rays, distances and
        // facing are converted correctly between the world and the mesh.
        var item = CreateObject("mesh", new(1, 2, 3), new(20, 30, 40), new(1, 2, -0.5f));
        item.Add<MeshCollider>(m => m.Mesh = mesh);
        var toWorld = item.Transform.LocalToWorld;
        var hits = 0;
        for (var i = 0; i < 2000; i++)
        {
            var from = Vector3.Transform(Point(12), toWorld);
            // The direction is brought to length 1, so that distances of the plain loop and of
            // Physics.Ray are in the same unit.
            var ray = new Ray(from, Maths.Normal(Vector3.Transform(Point(4), toWorld) - from));
            var nearest = float.PositiveInfinity;
            for (var t = 0; t < positions.Count; t += 3)
            {
                var a = Vector3.Transform(positions[t], toWorld);
                var b = Vector3.Transform(positions[t + 1], toWorld);
                var c = Vector3.Transform(positions[t + 2], toWorld);
                var normal = -Vector3.Cross(b - a, c - a);   // Negated because the transform mirrors.
                // Leaves out triangles seen from behind or edge-on, then those whose plane the ray
                // doesn't reach.
                if (Vector3.Dot(normal, ray.Direction) >= 0 || ray.ToPlane(a, normal) is not { } distance) continue;
                var p = ray.At(distance);
                if (Inside(p, a, b, normal) && Inside(p, b, c, normal) && Inside(p, c, a, normal)) nearest = Math.Min(nearest, distance);
            }
            var found = Physics.Ray(ray, out var hit);
            Assert.Equal(float.IsFinite(nearest), found);
            if (!found) continue;
            hits++;
            Assert.Equal(nearest, hit.Distance, 1e-2f);
        }
        // Of 2000 rays, a fair share must hit and some must miss. Otherwise the comparison would
        // pass without having tested much.
        Assert.InRange(hits, 300, 1900);

        // A point is inside if it lies on the inner side of all three edges. The inner side gives
        // values below zero here because the caller passes a negated normal; zero is on the edge
        // itself.
        static bool Inside(Vector3 p, Vector3 a, Vector3 b, Vector3 normal) => Vector3.Dot(Vector3.Cross(b - a, p - a), normal) <= 0;
    });

    [Fact]
    public void Changing_a_mesh_invalidates_its_tree() => Stage.Run(() =>
    {
        var wall = Wall();
        CreateObject("wall", default).Add<MeshCollider>(m => m.Mesh = wall);
        var ray = new Ray(new(0, 0.1f, -2), Vector3.UnitZ);
        // Repeated rays come first, so that the mesh has its tree when the positions change.
        for (var i = 0; i < 6; i++) Assert.True(Physics.Ray(ray, out _));
        // Assigns a new array that puts the wall at z = 3. From z = -2 that is a distance of 5,
        // where a stale tree would still report 2. The test says nothing about writing into the
        // existing array.
        wall.Positions = Array.ConvertAll(wall.Positions, p => p + 3 * Vector3.UnitZ);
        Assert.True(Physics.Ray(ray, out var hit));
        Assert.Equal(5, hit.Distance, 1e-4);
    });
}
