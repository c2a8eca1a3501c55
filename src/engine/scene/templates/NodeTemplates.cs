using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// What the built-in kinds of nodes look like, before they get their node component:
/// <c>Resources.Load&lt;SceneObject&gt;(NodeTemplates.Locator)!.Copy()</c>.
/// </summary>
public static class NodeTemplates
{
    public const string Light = "tovix3/light/light_prefab", Camera = "tovix3/Prop/camera", Locator = "tovix3/locator/locator",
        Path = "tovix3/path/path", Note = "tovix3/note3d/note3d",
        Quad = "Shader/Painting/Quad3D", QuadBack = "tovix3/Quad/QuadBack", FlatQuad = "Shader/Painting/QuadUI";

    internal static readonly Vector4 Violet = Rgb(0x8A57F5), Ink = Rgb(0x3F4656), Slate = Rgb(0x5C6577), White = Vector4.One, Sun = Rgb(0xFFC94D), Shine = Rgb(0xFFF0C2);

    public static void Register()
    {
        Resources.AddTemplate(Light, LightTemplate.Build);
        Resources.AddTemplate(Camera, CameraTemplate.Build);
        Resources.AddTemplate(Locator, BuildLocator);
        Resources.AddTemplate(Path, BuildPath);
        Resources.AddTemplate(Note, NotePlate.Build);
        Resources.AddTemplate(Quad, BuildQuad);
        Resources.AddTemplate(QuadBack, BuildQuadBack);
        Templates.Add(FlatQuad, static root =>
        {
            root.Fix(0, 0);
            root.AnchorMin = root.AnchorMax = root.Pivot = Vector2.Zero;
            root.Add<Image>();
        });
    }

    internal static Vector4 Rgb(int code) => new(new Vector3(code >> 16, code >> 8 & 255, code & 255) / 255, 1);

    /// <summary>Unlit, in the colours of its vertices.</summary>
    internal static Material Painted(string name) => new("Tovix/AIBones", name);

    internal static void Show(SceneObject on, Mesh mesh) => on.Add<MeshRenderer>(renderer =>
    {
        (renderer.Mesh, renderer.CastShadows) = (mesh, false);
        renderer.Materials = [Painted(mesh.Name)];
    });

    internal static void AddLine(SceneObject on, float widthMetres, Vector4 color) => on.Add<LineRenderer>(line =>
    {
        (line.Width, line.Color, line.CastShadows) = (widthMetres, color, false);
        line.Materials = [Painted("line")];
    });

    /// <summary>Three bars in the colours of their axes.</summary>
    static void BuildLocator(SceneObject root)
    {
        const float Length = 0.3f, Thick = 0.012f;
        Show(root, new Symbol()
            .Add(Shapes.Cube(), Rgb(0xE4575A), scale: new(Length, Thick, Thick))
            .Add(Shapes.Cube(), Rgb(0x6BB957), scale: new(Thick, Length, Thick))
            .Add(Shapes.Cube(), Rgb(0x4C8DE6), scale: new(Thick, Thick, Length))
            .Add(Shapes.Sphere(16, 8), White, scale: new(Thick * 2.6f))
            .Build("locator"));
        root.Add<BoxCollider>(box => box.Size = new(Length));
        root.SetLayer(SceneLayers.Locator);
    }

    static void BuildPath(SceneObject root)
    {
        AddLine(root, 0.02f, Violet);
        root.Add<MeshCollider>(line => line.TwoSided = true);
        AddPoint("node", 0.05f, White, Violet);
        AddLine(AddPoint("handle", 0.035f, Violet, White), 0.008f, Violet);
        root.SetLayer(SceneLayers.Path, deep: true);

        SceneObject AddPoint(string name, float radius, Vector4 core, Vector4 ring)
        {
            var point = new SceneObject(name, root.Transform) { Active = false };
            Show(point, new Symbol()
                .Add(Shapes.Sphere(20, 10), core, scale: new(2 * radius))
                .Add(Shapes.Torus(radius, radius * 0.25f, 24, 8), ring)
                .Build(name));
            point.Add<SphereCollider>(ball => ball.Radius = radius * 1.5f);
            return point;
        }
    }

    /// <summary>1 x 1, seen from -Z; the first three vertices are its lower left, lower right and upper right corner.</summary>
    static void BuildQuad(SceneObject root)
    {
        ShowSide(root, White);
        root.Add<MeshCollider>(plane => (plane.Mesh, plane.TwoSided) = (Shapes.Quad(), true));
        root.SetLayer(SceneLayers.Quad);
    }

    static void BuildQuadBack(SceneObject root)
    {
        ShowSide(root, Rgb(0x7D7D7D));
        root.SetLayer(SceneLayers.Quad);
    }

    // One side only: the other belongs to the back of the quad.
    static void ShowSide(SceneObject on, Vector4 color) => on.Add<MeshRenderer>(renderer =>
    {
        var material = new Material("Tovix/Picture", on.Name);
        material.Set("_Color", color);
        material.Set("_CullMode", 2);
        (renderer.Mesh, renderer.Materials) = (Shapes.Quad(), [material]);
        renderer.CastShadows = false;   // a cut-out picture would throw the shadow of its whole plane
    });
}
