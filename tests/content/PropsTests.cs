/*
 * Builds models from the props file with an Assembler and checks their geometry, without rendering
 * them. A node keeps its corners by material, as indices into its positions and normals, and three
 * in a row form a triangle. The theories take their model paths from the file, so a new model is
 * tested at once. Other tests compare whole packages, look for captions and check the polygon
 * filling on a shape of known area.
 */
using System.Numerics;
using Xunit;

namespace Tovix.Content.Tests;

public sealed class PropsTests
{
    static readonly PropsFile file = PropsFile.Read();

    public static TheoryData<string> Models => [.. file.Models.Keys];

    public static TheoryData<string> Scenes => [.. file.Models.Keys.Where(static path => path.StartsWith("bg/"))];

    [Fact]
    public void Two_builds_give_equal_packages()
    {
        // Both builds start from an empty output, so the bytes differ if anything depends on
        // chance, time or an unstable order.
        Assert.Equal(Build(), Build());

        static byte[] Build()
        {
            var output = new Output();
            Props.Make(output);
            Looks.Make(output);
            string[] packages = ["pro/outdoors/windmill", "bg/room"];
            return [.. output.BuiltIn.ToBytes(), .. packages.SelectMany(path => output.Library(path).ToBytes())];
        }
    }

    // An inward normal renders black. The tolerance allows for tiny triangles on bevels.
    [Theory, MemberData(nameof(Models))]
    public void Normals_agree_with_the_triangle_winding(string model)
    {
        // Both sums hold twice the area, the length of a cross product. The factor cancels out, as
        // only their ratio matters.
        var outwardArea = 0f;
        var inwardArea = 0f;
        foreach (var node in WithChildren(new Assembler(file).Make(model)))
            foreach (var corners in node.Triangles.Values)
                for (var i = 0; i < corners.Count; i += 3)
                {
                    var a = corners[i];
                    var b = corners[i + 1];
                    var c = corners[i + 2];
                    var front = Vector3.Cross(node.Positions[b] - node.Positions[a], node.Positions[c] - node.Positions[a]);
                    // Adding the three normals judges a smoothly shaded triangle by its average
                    // direction.
                    var along = Vector3.Dot(front, node.Normals[a] + node.Normals[b] + node.Normals[c]);
                    // NaN is not greater than 0 and would otherwise be counted as an inward
                    // triangle.
                    Assert.True(float.IsFinite(along));
                    if (along > 0) outwardArea += front.Length();
                    else inwardArea += front.Length();
                }
        // One part in 10,000 may face inward: for 10 m² facing outward, less than 10 cm².
        Assert.True(inwardArea < outwardArea * 1e-4f, $"{inwardArea / outwardArea:P3} of {model} is turned inside out");
    }

    // A camera outside looks through the walls, so it would see such a triangle in the middle of its picture.
    [Fact]
    public void Nothing_on_the_walls_of_the_room_looks_outward()
    {
        var room = new Assembler(file).Make("bg/room");
        foreach (var index in room.Triangles.Values.SelectMany(static corners => corners))
        {
            var (position, normal) = (room.Positions[index], room.Normals[index]);
            if (position.X > 2.999f) continue;   // The window is seen from outside, too.
            // The product is positive where the normal points away from the middle. At X = -3 a
            // normal of -1 gives 3 and fails, while one into the room gives -3. The limit on Z
            // leaves out the ends of the wall.
            Assert.False(position.X * normal.X > 2.99f && MathF.Abs(position.Z) < 2.499f, $"{position}");
            Assert.False(position.Z * normal.Z > 2.49f && position.X > -2.999f, $"{position}");
            // At this height, whatever is within about 4 cm of the back wall has to face the room.
            if (position.Z < -2.46f && position.Y is > 1 and < 2.5f) Assert.True(normal.Z > 0.9f, $"{position} of the painting");
        }
    }

    [Theory, MemberData(nameof(Models))]
    public void Models_stand_on_the_ground(string model)
    {
        if (model == "pro/handheld/sword") return;   // Its origin is the grip.
        var root = new Assembler(file).Make(model);
        var low = root.Positions.Min(p => p.Y);
        // Scenes may reach half a metre below the ground, other models 2 mm. None may float by
        // more than 2 mm.
        Assert.InRange(low, model.StartsWith("bg/") ? -0.5f : -0.002f, 0.002f);
    }

    [Fact]
    public void No_flower_grows_through_the_wall_of_the_vase()
    {
        const float Thickness = 0.003f;
        var vase = new Assembler(file).Make("pro/tabletop/vase");
        // Keeps the outer side of the glaze, where the normal points away from the axis. Nearly
        // vertical normals are dropped, since they tell nothing about the side.
        var wall = vase.Triangles["glaze"].Distinct()
            .Where(i => Radius(vase.Normals[i]) > 0.01f && Vector3.Dot(vase.Normals[i], vase.Positions[i] * new Vector3(1, 0, 1)) > 0)
            .Select(i => (vase.Positions[i].Y, Radius: Radius(vase.Positions[i]))).ToArray();
        var rim = vase.Triangles["glaze"].Max(i => vase.Positions[i].Y);
        foreach (var (material, corners) in vase.Triangles.Where(static part => part.Key != "glaze"))
            for (var i = 0; i < corners.Count; i++)
                for (var along = 0f; along <= 1; along += 0.05f)
                {
                    // The next corner of the same triangle: 3 leads to 4, 4 to 5, and 5 back to 3.
                    // Points along the edges are tested because a long stem could pass through the
                    // wall between two good corners.
                    var next = i % 3 == 2 ? i - 2 : i + 1;
                    var point = Vector3.Lerp(vase.Positions[corners[i]], vase.Positions[corners[next]], along);
                    if (point.Y > rim) continue;
                    // Compares with the ring nearest in height, which assumes a round vase around
                    // the Y axis. With a ring of 50 mm, a point at 46 mm passes with 4 mm and one
                    // at 48 mm fails.
                    var depth = wall.MinBy(ring => MathF.Abs(ring.Y - point.Y)).Radius - Radius(point);
                    Assert.True(depth > Thickness, $"{material} is in or outside of the wall at {point}");
                }

        static float Radius(Vector3 v) => MathF.Sqrt(v.X * v.X + v.Z * v.Z);
    }

    // The two would flicker through each other.
    [Theory, MemberData(nameof(Scenes))]
    public void No_floor_of_a_scene_lies_in_the_plane_of_another(string model)
    {
        var scene = new Assembler(file).Make(model);
        // Keeps triangles that face up within about 0.8 degrees and are larger than 10 cm², as the
        // cross product has twice the area.
        var tops = scene.Triangles.SelectMany(part => part.Value.Chunk(3)
            .Select(t => (Material: part.Key, A: scene.Positions[t[0]], B: scene.Positions[t[1]], C: scene.Positions[t[2]])))
            .Where(static t => Vector3.Cross(t.B - t.A, t.C - t.A) is var up && up.Y > 0.002f && up.Y > up.Length() * 0.9999f)
            .ToArray();
        // Heights that round to the same tenth of a millimetre count as one plane.
        foreach (var level in tops.GroupBy(static t => MathF.Round(t.A.Y, 4)))
            foreach (var top in level)
            {
                var middle = (top.A + top.B + top.C) / 3;
                // The middle has to lie strictly inside the other triangle, so neighbours that
                // share an edge pass. Overlaps within one material are allowed.
                Assert.DoesNotContain(level, other => other.Material != top.Material
                    && IsLeft(other.A, other.B, middle) && IsLeft(other.B, other.C, middle) && IsLeft(other.C, other.A, middle));
            }
    }

    // Otherwise the paper of a page is seen between them.
    [Fact]
    public void The_houses_of_the_square_stand_on_its_ground()
    {
        var scene = new Assembler(file).Make("bg/square");
        var ground = scene.Triangles["joint"].Chunk(3).Select(t => t.Select(i => scene.Positions[i]).ToArray()).ToArray();
        // Picks the corners of the houses at ground level, within 1 cm of 0 and 10 m of the
        // middle.
        var plinths = scene.Triangles["granite"].Select(i => scene.Positions[i])
            .Where(static p => MathF.Abs(p.Y) < 0.01f && MathF.Abs(p.X) < 10);
        Assert.All(plinths, foot => Assert.Contains(ground,
            t => IsLeft(t[0], t[1], foot) && IsLeft(t[1], t[2], foot) && IsLeft(t[2], t[0], foot)));
    }

    /// <summary>
    /// Seen from above, whatever the heights. A point on the line itself is not left of it. Three
    /// such tests find a point inside a triangle only if that triangle faces up.
    /// </summary>
    static bool IsLeft(Vector3 from, Vector3 to, Vector3 point) => Vector3.Cross(to - from, point - from).Y > 0;

    [Fact]
    public void Every_package_and_folder_has_a_caption()
    {
        var output = new Output();
        Props.Make(output);
        // Splits a path into all its levels: pro/tabletop/vase gives pro, pro/tabletop and the
        // path itself.
        var paths = file.Models.Keys.SelectMany(static path =>
            path.Split('/').Select((_, i) => string.Join('/', path.Split('/').Take(i + 1)))).Distinct();
        Assert.Empty(paths.Except(output.Names.Keys));
    }

    /// <summary>
    /// Goes through the whole tree, parents first. Indices are valid only within their own node.
    /// </summary>
    static IEnumerable<Node> WithChildren(Node node) => node.Children.SelectMany(WithChildren).Prepend(node);

    [Theory]
    [InlineData(false, false)]
    [InlineData(true, false)]
    [InlineData(true, true)]
    public void Triangles_fill_an_outline_exactly(bool hasHole, bool twoHoles)
    {
        // An L shape, so that a wrong ear would cover its concave corner.
        Vector2[] outline = [new(0, 0), new(4, 0), new(4, 1), new(1, 1), new(1, 3), new(0, 3)];
        // The holes run clockwise, against the direction of the outline.
        Vector2[][] holes = [[new(0.2f, 0.2f), new(0.2f, 0.8f), new(0.8f, 0.8f), new(0.8f, 0.2f)],
            [new(2, 0.4f), new(2, 0.6f), new(3, 0.6f), new(3, 0.4f)]];
        var loops = new[] { outline }.Concat(holes.Take(twoHoles ? 2 : hasHole ? 1 : 0)).ToArray();
        var points = loops.SelectMany(l => l).ToList();
        var first = 0;
        // Numbers the points on from loop to loop: 0 to 5 for the outline, 6 to 9 and 10 to 13 for
        // the holes.
        var numbers = loops.Select(l => Enumerable.Range((first += l.Length) - l.Length, l.Length).ToList()).ToList();

        var fill = Polygon.Fill(points, numbers);

        var area = 0f;
        for (var i = 0; i < fill.Count; i += 3)
        {
            var a = points[fill[i]];
            var b = points[fill[i + 1]];
            var c = points[fill[i + 2]];
            var doubleArea = Outline.Cross(b - a, c - a);
            Assert.True(doubleArea > -1e-6f, "a triangle is turned over");
            area += doubleArea / 2;
        }
        // The L has 4 + 2 = 6, the holes 0.6 × 0.6 and 1 × 0.2, so 5.44 remain with both. As no
        // triangle counts negatively, a filled hole would show as too large an area.
        Assert.Equal(6 - (hasHole ? 0.36f : 0) - (twoHoles ? 0.2f : 0), area, 1e-4f);
    }
}
