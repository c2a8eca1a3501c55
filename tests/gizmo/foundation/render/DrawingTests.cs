/*
 * Renders real frames and compares the pixels with geometric tests or with known line lengths.
 * Each test runs inside Stage.Run and passes a drawing action to Draw, which makes a new camera,
 * runs the action from its Guides event and reads the window back. AssertCovers builds on Draw and
 * checks the lit area against a predicate. The tests share the camera field, and their lambdas
 * read it only when invoked, so drawing and predicate both see the camera that the latest Draw
 * made.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Xunit;

namespace Zarn.Tests;

public sealed class DrawingTests
{
    static Camera camera = null!;
    /// <summary>
    /// Draw copies this into the new camera, so a test must set it before it draws.
    /// </summary>
    Rect viewport = new(0, 0, 1, 1);

    [Theory]
    [InlineData(0, 0)]
    [InlineData(0.25f, 0.1f)]
    public void Screen_areas_cover_exactly_their_pixels(float viewLeft, float viewBottom) => Stage.Run(() =>
    {
        viewport = Rect.Between(new(viewLeft, viewBottom), Vector2.One);
        var rect = new Rect(100, 40, 60, 20);
        // The rectangle and the picture use the same window pixels in both cases, so a draw call
        // that lost the viewport's offset would light the wrong place.
        AssertCovers(pixel => rect.Contains(pixel), () => GLRenderer.DrawRect2D(rect, camera));
        // A quad of 20 by 60 turned by 90 degrees covers the same 60 by 20 pixels as the
        // rectangle.
        AssertCovers(pixel => rect.Contains(pixel), () => GraphicsEx.DrawQuad2D(rect.Center, new(20, 60), 90, camera));
        // The three points after the corners are too few for a second quad and must light nothing.
        AssertCovers(pixel => rect.Contains(pixel),
            () => GLRenderer.DrawQuads2D([.. rect.GetCornerPoints(), new(0), new(9, 90), new(90)], camera));
        // The fan is a unit square that is scaled by the size and moved by the minimum, so (1, 1)
        // lands on (160, 60).
        AssertCovers(pixel => rect.Contains(pixel),
            () => GLRenderer.DrawTriangleFan2D(Vector2.Zero, [new(0, 1), new(1, 1), new(1, 0)], rect.Min, rect.Size, camera));
        AssertCovers(pixel => Vector2.Distance(pixel, new(130, 90)) < 40, () => GLRenderer.DrawCircle2D(new(130, 90), 40, 100, camera));
    });

    [Fact]
    public void Lines_are_as_long_as_their_segments() => Stage.Run(() =>
    {
        // The legs are 100 and 50 pixels long, which gives 150. The loop adds a diagonal of about
        // 112, whose ink depends on how it is rasterized, hence the wide range. As pairs, the
        // third point has no partner, so only the first 100 remain.
        Vector2[] corner = [new(20.5f, 20.5f), new(120.5f, 20.5f), new(120.5f, 70.5f)];
        Assert.Equal(150, Ink(() => GLRenderer.DrawLines2D(corner, camera)), 5f);
        Assert.InRange(Ink(() => GLRenderer.DrawLineLoop2D(corner, camera)), 245, 270);
        Assert.Equal(100, Ink(() => GLRenderer.DrawLinePairs3D([.. corner.Select(pixel => camera.ToWorld(pixel, 5))])), 5f);

        var box = new OBB(Vector3.Zero, new(3, 2, 1), Maths.FromEuler(new(20, 30, 0)));
        // A fraction above 1 must stop at whole edges: 1.5 gives about the ink of the full wire
        // box, and 0.5 gives half of it.
        var whole = Ink(() => GraphicsEx.DrawWireCornerBox(box, 1.5f));
        Assert.InRange(whole / Ink(() => GraphicsEx.DrawWireBox(box)), 0.85f, 1.15f);
        Assert.InRange(Ink(() => GraphicsEx.DrawWireCornerBox(box, 0.5f)) / whole, 0.45f, 0.55f);

        // Sums the red byte of each four-byte pixel as a fraction of 255. Draw makes the simple
        // colour white, so a line one pixel wide yields roughly one unit per pixel of length.
        float Ink(Action draw) => Draw(MaterialPool.Get.SimpleColor, draw).Bytes.Where((_, i) => i % 4 == 0).Sum(red => red / 255f);
    });

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Ring_shaders_give_the_unit_tori_their_radii_and_hide_the_far_half(bool cylindrical) => Stage.Run(() =>
    {
        var material = new Material(cylindrical ? ShaderPool.Get.CylindricalTorusCull : ShaderPool.Get.TorusCull);
        material.Set("_IsLit", false);
        material.Set("_TorusCoreRadius", 2f);
        material.Set("_TorusTubeRadius", 0.3f);
        material.Set("_TorusHrzRadius", 0.3f);
        material.Set("_TorusVertRadius", 0.1f);
        var rotation = Maths.FromEuler(new(-50, 0, 20));
        // This collider has the real radii in its mesh, while the drawn unit mesh gets them from
        // the shader. The numbers here and in the material must therefore stay equal.
        var sized = new SceneObject().Add<MeshCollider>();
        sized.Transform.Rotation = rotation;
        sized.Mesh = cylindrical
            ? TorusMesh.CreateCylindricalTorus(default, 2, 0.3f, 0.1f, 80, Vector4.One)
            : TorusMesh.CreateTorus(default, 2, 0.3f, 80, 80, Vector4.One);

        material.Set("_CullAlphaScale", 1f);
        AssertCovers(pixel => Physics.Ray(camera.RayAt(pixel), out _), DrawRing, material);
        material.Set("_CullAlphaScale", 0f);
        // The ring is centred at the origin, so the hit point also serves as the direction away
        // from the centre. That leaves only the half of the ring turned to the camera.
        AssertCovers(pixel => Physics.Ray(camera.RayAt(pixel), out var hit) && camera.IsPointFacingCamera(hit.Point, hit.Point),
            DrawRing, material);

        void DrawRing() => Immediate.Draw(cylindrical ? MeshPool.Get.UnitCylindricalTorus : MeshPool.Get.UnitTorus,
            Matrix4x4.CreateFromQuaternion(rotation));
    });

    [Fact]
    public void A_lit_solid_is_brightest_where_it_faces_the_light() => Stage.Run(() =>
    {
        var material = new Material(ShaderPool.Get.GizmoSolidHandle);
        material.SetColor(new(0.5f, 0, 0, 1));
        var picture = Draw(material, () => Immediate.Draw(MeshPool.Get.UnitSphere, Matrix4x4.Identity));
        Assert.True(picture[160, 100].X > picture[186, 100].X + 0.05f);
        Assert.True(picture[186, 100].X > 0.2f);
    });

    [Fact]
    public void Every_pooled_material_and_texture_exists() => Stage.Run(() =>
    {
        // Reflection brings newly added pool properties into the test without an edit here.
        // Drawing with each material also exercises its shader, not just its presence.
        foreach (var property in typeof(MaterialPool).GetProperties())
        {
            var material = Assert.IsType<Material>(property.GetValue(MaterialPool.Get));
            Assert.NotNull(material.Shader);
            Draw(material, () => Immediate.Draw(MeshPool.Get.UnitQuadXY, Matrix4x4.Identity));
        }
        Assert.All(typeof(TexturePool).GetProperties(), property => Assert.NotNull(property.GetValue(TexturePool.Get)));
    });

    Pixels Draw(Material material, Action draw)
    {
        // An earlier camera would still run its own Guides handler and draw into the same window.
        if (camera.Alive()) camera.Object.DestroyNow();
        camera = new SceneObject().Add<Camera>();
        camera.Viewport = viewport;
        camera.Transform.Position = new(0, 0, -6);
        camera.Guides += _ =>
        {
            // The copy keeps the white colour out of the shared pooled material.
            material = material.Copy();
            if (material.Shader == ShaderPool.Get.SimpleColor) material.SetColor(Vector4.One);
            Immediate.Use(material);
            draw();
        };
        Stage.Frames(2);
        return Drawing.ReadWindow();
    }

    /// <summary>Compares the lit pixels with a test, except next to the rim.</summary>
    void AssertCovers(Func<Vector2, bool> isInside, Action draw, Material? material = null)
    {
        // White on an unlit background makes 0.5 a clear threshold for the red channel.
        var picture = Draw(material ?? MaterialPool.Get.SimpleColor, draw);
        Vector2[] neighbours = [new(1, 1), new(1, -1), new(-1, 1), new(-1, -1)];
        var lit = 0;
        for (var y = 0; y < picture.Height; y += 2)
        {
            for (var x = 0; x < picture.Width; x += 2)
            {
                var pixel = new Vector2(x + 0.5f, y + 0.5f);
                var inside = isInside(pixel);
                if (inside) lit++;
                // The comparison with 0.5 binds tighter than the inequality. A mismatch passes
                // only if a diagonal neighbour gives the other answer, which means that the pixel
                // lies at the rim.
                if (inside != picture[x, y].X > 0.5f) Assert.Contains(neighbours, offset => isInside(pixel + offset) != inside);
            }
        }
        // Counts sampled pixels that should be lit, so a predicate that is nearly always false
        // cannot pass. The 60 by 20 rectangle gives 30 * 10 = 300.
        Assert.True(lit > 100);
    }
}
