using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Draws the sky. The usual shader gets a sphere around the camera, whose vertices know their place in the sky's image: a software renderer
/// would take longer to find it for each pixel than for all the rest. Any other shader gets a quad that covers the picture.
/// </summary>
static class SkyDome
{
    const int Columns = 60;

    // Of each section. The edges of the horizon's image are only one or two degrees high.
    static readonly int[] rows = [8, 1, 8, 1, 8];

    static readonly Mesh screen = Shapes.Screen();
    static readonly Mesh dome = Build();
    static readonly Shader plain = Shader.Find("Tovix/Sky")!;
    static readonly Shader fading = Shader.Find("Tovix/Sky", "FADE")!;
    static readonly Shader sharp = Shader.Find("Tovix/Sky", "SHARP")!;
    // For the usual exposure of 1.
    static readonly Shader plainAsIs = Shader.Find("Tovix/Sky", "UNEXPOSED")!;
    static readonly Shader fadingAsIs = Shader.Find("Tovix/Sky", "UNEXPOSED, FADE")!;
    static readonly Shader sharpAsIs = Shader.Find("Tovix/Sky", "UNEXPOSED, SHARP")!;

    static readonly Properties testDepth = TestDepth();

    static Properties TestDepth()
    {
        var state = new Properties();
        state.Set("_ZTest", 4);
        return state;
    }

    /// <summary>Whether a sky is drawn on the sphere, which leaves out no pixel.</summary>
    public static bool IsFor(Material? sky) => sky?.Shader == plain;

    /// <param name="isCovered">Whether depth has been drawn that hides parts of the sky.</param>
    public static void Draw(Material sky, bool isCovered)
    {
        if (!IsFor(sky))
        {
            Painter.Draw(new(screen, sky, Matrix4x4.Identity));
            return;
        }
        var asIs = sky.Get<float>("_Exposure") == 1;
        var plainSection = asIs ? plainAsIs : plain;
        DrawSection(0, plainSection);
        DrawSection(4, plainSection);
        if (sky.Get<Texture>("_Horizon") is not { } horizon) return;
        _ = horizon.Handle;   // makes a DeferredTexture load its image; until then it has one pixel
        var isLoaded = horizon.Width > 1;
        var edge = !isLoaded ? plainSection : asIs ? fadingAsIs : fading;
        DrawSection(1, edge);
        DrawSection(2, !isLoaded ? plainSection : asIs ? sharpAsIs : sharp);
        DrawSection(3, edge);

        void DrawSection(int section, Shader shader) =>
            Painter.Draw(new(dome, sky, Matrix4x4.Identity, section) { Overrides = isCovered ? testDepth : null }, shader, sky.Properties);
    }

    // The sections are the sky below the horizon's image, its lower edge, its middle, its upper edge, and the sky above. X and Z are the
    // direction, and Y counts the sections: the shader knows their elevations.
    static Mesh Build()
    {
        var builder = new MeshBuilder();
        builder.Grid(Columns, rows.Sum(), static (u, v) =>
        {
            var (sin, cos) = MathF.SinCos((u % 1 - 0.5f) * MathF.Tau);   // the modulo makes both sides of the seam exactly equal
            var row = (int)MathF.Round(v * rows.Sum());
            var section = 0;
            while (row > rows[section]) row -= rows[section++];
            return (new(sin, section + row / (float)rows[section], cos), Vector3.UnitY);
        });
        var mesh = builder.Build("sky");
        var indices = mesh.Parts[0].Indices;
        var perRow = indices.Length / rows.Sum();
        var first = 0;
        mesh.Parts = [.. rows.Select(count => new MeshPart(indices[first..(first += count * perRow)]))];
        return mesh;
    }
}
