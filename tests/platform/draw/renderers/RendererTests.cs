/*
 * Checks what the mesh, line, text and immediate-mode renderers put on screen, mostly by taking a
 * small picture and testing its pixels. A test that needs a scene hands its body to Stage.Run,
 * builds objects there, often through AddMesh, and then reads a Snapshot or a camera's render
 * target. Rows count from the bottom, and fixed coordinates such as (160, 100) rely on a stage of
 * 320 by 200 pixels. The test of the primitives is different: it examines vertex data and draws
 * nothing.
 */
using System.Numerics;
using Xunit;

namespace Tovix.Platform.Tests;

public class RendererTests
{
    static readonly Vector3 front = new(0, 0, -3);

    /// <summary>
    /// The set callback runs last, while the renderer is being added, so it can replace the mesh
    /// and material assigned just before it.
    /// </summary>
    static MeshRenderer AddMesh(Mesh mesh, string shader, Vector3 at = default, Action<MeshRenderer>? set = null)
    {
        var item = new SceneObject(mesh.Name);
        item.Transform.Position = at;
        return item.Add<MeshRenderer>(r =>
        {
            r.Mesh = mesh;
            r.Materials = [new Material(shader)];
            set?.Invoke(r);
        });
    }

    /// <summary>
    /// Mean absolute difference per byte, on a scale of 0 to 255 and over all four channels. It
    /// indexes b by the length of a, so both pictures need the same size.
    /// </summary>
    static float Difference(Pixels a, Pixels b)
    {
        var sum = 0f;
        for (var i = 0; i < a.Bytes.Length; i++) sum += Math.Abs(a.Bytes[i] - b.Bytes[i]);
        return sum / a.Bytes.Length;
    }

    [Fact]
    public void Every_primitive_faces_outward()
    {
        Mesh[] shapes = [Shapes.Cube(), Shapes.Sphere(), Shapes.Capsule(0.3f, 1.2f), Shapes.Cylinder(0.4f, 1), Shapes.Cylinder(0.5f, 1, 0),
            Shapes.Torus(), Shapes.Quad(), Shapes.Plane()];
        foreach (var shape in shapes)
        {
            var p = shape.Positions;
            var n = shape.Normals;
            var at = shape.Parts[0].Indices;
            Assert.All(n, normal => Assert.Equal(1, normal.Length(), 0.001f));
            for (var i = 0; i < at.Length; i += 3)
            {
                // With left-handed coordinates and clockwise winding, this cross product is the front-face normal.
                var facing = Vector3.Cross(p[at[i + 1]] - p[at[i]], p[at[i + 2]] - p[at[i]]);
                // Adding the three vertex normals gives the average direction of the triangle on
                // curved shapes. The strict comparison also rejects a triangle without area, whose
                // cross product is zero.
                Assert.True(Vector3.Dot(facing, n[at[i]] + n[at[i + 1]] + n[at[i + 2]]) > 0, $"{shape.Name}, triangle {i / 3}");
            }
        }
    }

    [Theory, InlineData(1, 2), InlineData(2, 1)]
    public void One_of_two_floors_in_the_same_plane_covers_the_other(int redOrder, int greenOrder) => Stage.Run(() =>
    {
        AddFloor(new(1, 0, 0, 1), 0, redOrder);
        // The turn of 33 degrees keeps this floor in the same plane but gives its triangles other
        // edges, so the two interpolated depths can differ by rounding from pixel to pixel. Only
        // the order can then decide evenly across the picture.
        AddFloor(new(0, 1, 0, 1), 33, greenOrder);
        new SceneObject("sun").Add<Light>().Transform.Euler = new(60, 0, 0);
        var camera = new SceneObject("eye").Add<Camera>();
        camera.Transform.Position = new(0, 1, -3);
        camera.Transform.LookAt(Vector3.Zero);
        camera.Target = RenderTexture.Take(Stage.Width, Stage.Height, Format.Byte);
        Drawing.Render(camera);
        var picture = camera.Target.Read();
        camera.Target.Release();
        // Covers the 80 lowest rows, where the camera, which looks down from a height of 1, sees
        // floor and no horizon.
        for (var i = 0; i < Stage.Width * 80; i++)
        {
            var color = picture[i % Stage.Width, i / Stage.Width];
            // The comparisons bind more tightly than ==, so this reads (X > Y) == (redOrder >
            // greenOrder). With orders 2 and 1 red must win in every tested pixel, with 1 and 2 it
            // must not.
            Assert.True(color.X > color.Y == redOrder > greenOrder, $"pixel {i}: {color}");
        }

        static void AddFloor(Vector4 color, float degrees, int order) => AddMesh(Shapes.Plane(30, 3), "Lit", default, floor =>
        {
            floor.Transform.Euler = new(0, degrees, 0);
            floor.Own().Set("_BaseColor", color);
            floor.CoplanarOrder = order;
        });
    });

    [Fact]
    public void A_mirrored_object_looks_the_same() => Stage.Run(() =>
    {
        var ball = AddMesh(Shapes.Sphere(), "Tovix/Normal");
        var plain = Snapshot.Take(front, Vector3.Zero);
        // A negative scale on one axis reverses the winding of the triangles on screen. Unless the
        // renderer allows for that, the inside of the ball would show. The ball itself is
        // symmetric, so its picture should stay nearly the same.
        ball.Transform.LocalScale = new(-1, 1, 1);
        Assert.True(Difference(plain, Snapshot.Take(front, Vector3.Zero)) < 0.5f);
        // A normal that points at the viewer is encoded as (127, 127, 255).
        Assert.Equal([127, 127, 255], plain.Bytes.AsSpan((100 * Stage.Width + 160) * 4, 3).ToArray().Select(b => (int)b),
            (a, b) => Math.Abs(a - b) < 6);
    });

    [Fact]
    public void Overrides_take_precedence_and_a_missing_shader_renders_magenta() => Stage.Run(() =>
    {
        var quad = AddMesh(Shapes.Quad(), "Tovix/Picture");
        // Takes a new picture on each call, so each assertion sees the state set just before it.
        Vector4 Center() => Snapshot.Take(front, Vector3.Zero)[160, 100];
        quad.Materials[0].Set("_Color", new Vector4(0, 1, 0, 1));
        Assert.Equal(new Vector4(0, 1, 0, 1), Center());
        quad.Overrides.Set("_Color", new Vector4(0, 0, 1, 1));
        Assert.Equal(new Vector4(0, 0, 1, 1), Center());
        // The override has to go first, or its blue would still be in force beside the new
        // material.
        quad.Overrides.Clear();
        quad.Materials = [new Material()];
        Assert.Equal(new Vector4(1, 0, 1, 1), Center());
    });

    [Fact]
    public void Materials_are_shared_until_one_is_owned() => Stage.Run(() =>
    {
        var shared = new Material("Lit");
        var a = AddMesh(Shapes.Cube(), "Lit");
        var b = AddMesh(Shapes.Cube(), "Lit");
        // Both renderers are given the same array, so Own must not write its copy into a slot that
        // b can see. The assertion on b.Materials[1] depends on that.
        a.Materials = b.Materials = [shared, shared];
        var own = a.Own(1);
        Assert.Same(own, a.Own(1));
        own.Set("_Smoothness", 0.9f);
        Assert.Same(shared, b.Materials[1]);
        Assert.Same(shared, a.Materials[0]);

        var copy = a.Object.Copy().Get<MeshRenderer>()!;
        // Changed after the object was copied: the copy must keep 0.9, which shows that it has its
        // own version of the owned material, while slot 0 still refers to the shared one.
        own.Set("_Smoothness", 0.1f);
        Assert.Equal(0.9f, copy.Materials[1].Get<float>("_Smoothness"));
        Assert.Same(shared, copy.Materials[0]);

        // With one part and two materials, the second material draws the whole mesh again.
        var camera = new SceneObject().Add<Camera>();
        Assert.Equal([0, -1], Snapshot.Items(camera).Where(i => i.Renderer == a).Select(i => i.Part));
    });

    [Fact]
    public void A_line_keeps_its_width_and_faces_every_camera() => Stage.Run(() =>
    {
        var line = new SceneObject("line").Add<LineRenderer>(l =>
        {
            l.Points = [new(-1, -0.5f, 0), new(0, -0.5f, 0), new(0, 0.5f, 0)];
            l.Width = 0.2f;
            l.Color = new(1, 0, 0, 1);
            l.Materials = [new Material("Tovix/AIBones")];
        });
        foreach (var from in new Vector3[] { new(0, 0, -3), new(0.5f, 1, -3), new(0, 0, 3) })
        {
            var picture = Snapshot.Take(from, Vector3.Zero, set: c => c.FieldOfView = 40);
            // A second camera with the same pose and field of view, used only to convert world
            // positions to pixels for the picture just taken.
            var camera = new SceneObject().Add<Camera>(c => c.FieldOfView = 40);
            camera.Transform.Position = from;
            camera.Transform.LookAt(Vector3.Zero);
            // Pixels per world unit at the distance of the origin, measured along the camera's
            // right so that the viewing angle does not shorten it.
            var metre = Vector3.Distance(camera.ToPixel(Vector3.Zero), camera.ToPixel(camera.Transform.Right));
            // The row at height 0.2 crosses only the upright piece of the line, which runs from
            // -0.5 to 0.5. Its red pixels should number 0.2 * metre, give or take 3.
            var row = (int)camera.ToPixel(new(0, 0.2f, 0)).Y;
            Assert.InRange(Enumerable.Range(0, Stage.Width).Count(x => picture[x, row].X > 0.5f), 0.2f * metre - 3, 0.2f * metre + 3);
        }
        // Facing the camera must not be achieved by changing the caller's points.
        Assert.Equal(new Vector3(0, 0.5f, 0), line.Points[2]);
    });

    [Fact]
    public void Immediate_drawing_reads_the_material_when_it_is_used() => Stage.Run(() =>
    {
        var material = new Material("Custom/Lines");
        void Square(float x, Vector4 color)
        {
            // The same material is recoloured for each square. If its colour were read only when
            // the frame ends, both squares would come out green.
            material.Set("_Color", color);
            Assert.True(Immediate.Use(material));
            Immediate.Begin(Primitive.Quads, Space.Screen);
            foreach (var (u, v) in new[] { (0f, 0f), (0f, 1f), (0.25f, 1f), (0.25f, 0f) }) Immediate.Vertex(new(x + u, v, 0));
            Immediate.End();
        }
        var picture = Snapshot.Take(front, Vector3.Zero, hooks: () =>
        {
            Square(0, new(1, 0, 0, 1));
            Square(0.5f, new(0, 1, 0, 1));
            // This line has no screen space argument and passes through the world origin, so it
            // lies across the middle of the picture, well away from the sampled row 30.
            Immediate.Begin(Primitive.Lines);
            Immediate.Color(new(1, 1, 1, 1));
            Immediate.Vertex(new(-9, 0, 0));
            Immediate.Vertex(new(9, 0, 0));
            Immediate.End();
        });
        // Each square is a quarter of the screen wide. The first covers columns 0 to 80 and the
        // second 160 to 240, so 40 and 200 fall inside them and 120 and 280 beside them.
        Assert.Equal([(1f, 0f), (0f, 0f), (0f, 1f), (0f, 0f)],
            new[] { 40, 120, 200, 280 }.Select(x => (picture[x, 30].X, picture[x, 30].Y)));
        // Column 280 is clear of both squares, so exactly one bright row means that the line is
        // one pixel thick.
        Assert.Equal(1, Enumerable.Range(0, Stage.Height).Count(y => picture[280, y].Y > 0.5f));
        Assert.False(Immediate.Use(new Material()));
        Square(0, Vector4.One);   // outside a render callback this draws nothing and does not throw
    });

    [Theory]
    [InlineData("注", 520), InlineData("注\n", 520), InlineData("W", 100_000)]
    public void Very_long_text_is_drawn_at_its_letter_size(string unit, int count) => Stage.Run(() =>
    {
        var text = new SceneObject("text").Add<TextRenderer>();
        text.Size = 0.5f;
        text.Color = new(0, 0, 0, 1);
        text.Text = string.Concat(Enumerable.Repeat(unit, count));
        Assert.Contains(Snapshot.Take(front, Vector3.Zero, Vector4.One).Bytes, b => b < 200);
        // The smaller extent is the height of a single long line or, for the text with line
        // breaks, the width of a column one letter wide. It has to stay near the size of 0.5
        // however long the text is.
        Assert.InRange(Math.Min(text.Extent.X, text.Extent.Y), 0.5f, 0.7f);
    });

    [Fact]
    public void Text_is_drawn_upright_at_its_size() => Stage.Run(() =>
    {
        var text = new SceneObject("text").Add<TextRenderer>(t =>
        {
            t.Text = "L注";
            t.Size = 0.8f;
            t.Color = new(0, 0, 0, 1);
        });
        var picture = Snapshot.Take(front, Vector3.Zero, Vector4.One);
        picture.Save("text");
        // The L is on the left with its horizontal stroke at the bottom: dark on the stroke, light above it.
        var dark = new List<(int X, int Y)>();
        for (var y = 0; y < Stage.Height; y++)
            for (var x = 0; x < Stage.Width; x++)
                if (picture[x, y].X < 0.5f) dark.Add((x, y));
        var left = dark.Min(p => p.X);
        // Only the first 16 columns from the left edge count, so the second character cannot set
        // the lowest row.
        var low = dark.Where(p => p.X < left + 16).Min(p => p.Y);
        // Two rows above the lowest dark one lies within the foot of the L, and 20 rows above it
        // is the empty space beside its stem. An upside-down or mirrored letter would fail one of
        // the two checks.
        Assert.True(picture[left + 14, low + 2].X < 0.5f);
        Assert.True(picture[left + 14, low + 20].X > 0.5f);
        Assert.InRange(text.WorldBounds.Size.X, 0.8f, 1.8f);
        text.Text = " ";
        // The background is opaque white, so any byte below 255 would mean that the space left a
        // mark.
        Assert.DoesNotContain(Snapshot.Take(front, Vector3.Zero, Vector4.One).Bytes, b => b < 255);
    });
}
