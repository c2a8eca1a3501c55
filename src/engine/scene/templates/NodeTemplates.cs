/*
 * Registers a build callback for each built-in template path, and holds the colours and helpers
 * that the callbacks share. Register has to run before a path is loaded. Most callbacks go through
 * its local Add, which builds the object and then assigns its scene layer. The light and camera
 * templates are built in their own classes but come back here for AddIcon, AddLine and the
 * palette, so a change to those helpers shows in several node types.
 */
using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// The object templates of the built-in node types, without their node components. Instantiate one with
/// <c>Resources.Load&lt;SceneObject&gt;(NodeTemplates.Locator)!.Copy()</c>.
/// </summary>
public static class NodeTemplates
{
    public const string Light = "tovix3/light/light_prefab";
    public const string Camera = "tovix3/Prop/camera";
    public const string Locator = "tovix3/locator/locator";
    public const string Path = "tovix3/path/path";
    public const string Note = "tovix3/note3d/note3d";
    public const string Quad = "Shader/Painting/Quad3D";
    public const string QuadBack = "tovix3/Quad/QuadBack";
    public const string FlatQuad = "Shader/Painting/QuadUI";

    internal static readonly Vector4 Violet = Rgb(0x8A57F5);
    internal static readonly Vector4 DarkGray = Rgb(0x3F4656);
    internal static readonly Vector4 Slate = Rgb(0x5C6577);
    internal static readonly Vector4 White = Vector4.One;
    internal static readonly Vector4 Sun = Rgb(0xFFC94D);
    internal static readonly Vector4 Glow = Rgb(0xFFF0C2);

    public static void Register()
    {
        Add(Light, SceneLayers.Light, LightTemplate.Build);
        Add(Camera, SceneLayers.Camera, CameraTemplate.Build);
        Add(Locator, SceneLayers.Locator, BuildLocator);
        Add(Path, SceneLayers.Path, BuildPath);
        Add(Note, SceneLayers.Note, NotePlate.Build);
        Add(Quad, SceneLayers.Quad, BuildQuad);
        Add(QuadBack, SceneLayers.Quad, static root => AddQuadFace(root, Rgb(0x7D7D7D)));
        // Registered directly rather than through Add, so no scene layer is assigned here;
        // QuadComponent.MoveToLayer later puts the image into a layer of the view.
        Templates.Add(FlatQuad, static root =>
        {
            root.Fix(0, 0);
            // With anchors and pivot at zero, the position is that of the image's lower left
            // corner, measured from the parent's. QuadComponent.Init2D and Place rely on this when
            // they exchange pixel rectangles.
            root.AnchorMin = root.AnchorMax = root.Pivot = Vector2.Zero;
            root.Add<Image>();
        });

        static void Add(string path, int layer, Action<SceneObject> build) => Resources.AddTemplate(path, root =>
        {
            build(root);
            // This must follow the build, since the deep setting can only reach children that
            // already exist.
            root.SetLayer(layer, deep: true);
        });
    }

    /// <summary>
    /// Splits 0xRRGGBB into channels from 0 to 1, with alpha 1. For example, 0x8A57F5 gives 138, 87
    /// and 245, or about 0.54, 0.34 and 0.96. Red is not masked, so a code above 0xFFFFFF would
    /// push it past 1.
    /// </summary>
    internal static Vector4 Rgb(int code) => new(new Vector3(code >> 16, code >> 8 & 255, code & 255) / 255, 1);

    /// <summary>An unlit material that shows vertex colours.</summary>
    internal static Material VertexColorMaterial(string name) => new("Tovix/AIBones", name);

    internal static void AddRenderer(SceneObject target, Mesh mesh) => target.Add<MeshRenderer>(renderer =>
    {
        renderer.Mesh = mesh;
        renderer.CastShadows = false;
        renderer.Materials = [VertexColorMaterial(mesh.Name)];
    });

    /// <summary>Adds a child that can be picked by the box around it.</summary>
    internal static void AddIcon(SceneObject root, string name, IconBuilder builder)
    {
        var icon = new SceneObject(name, root.Transform);
        var mesh = builder.Build(name);
        AddRenderer(icon, mesh);
        // The collider sits on the same object as the mesh, so the mesh bounds fit without
        // conversion.
        icon.Add<BoxCollider>(box =>
        {
            box.Center = mesh.Bounds.Center;
            box.Size = mesh.Bounds.Size;
        });
    }

    /// <summary>
    /// Leaves the line's points unset; CameraTemplate.Build, for instance, assigns two of its own
    /// afterwards.
    /// </summary>
    internal static void AddLine(SceneObject target, float widthMetres, Vector4 color) => target.Add<LineRenderer>(line =>
    {
        line.Width = widthMetres;
        line.Color = color;
        line.CastShadows = false;
        line.Materials = [VertexColorMaterial("line")];
    });

    /// <summary>Three bars in the colours of their axes.</summary>
    static void BuildLocator(SceneObject root)
    {
        const float Length = 0.3f;
        const float Thickness = 0.012f;
        AddRenderer(root, new IconBuilder()
            .Add(Shapes.Cube(), Rgb(0xE4575A), scale: new(Length, Thickness, Thickness))
            .Add(Shapes.Cube(), Rgb(0x6BB957), scale: new(Thickness, Length, Thickness))
            .Add(Shapes.Cube(), Rgb(0x4C8DE6), scale: new(Thickness, Thickness, Length))
            .Add(Shapes.Sphere(16, 8), White, scale: new(Thickness * 2.6f))
            .Build("locator"));
        // The cube is as wide as the bars are long, so a click in the empty space between them
        // also picks the locator.
        root.Add<BoxCollider>(box => box.Size = new(Length));
    }

    /// <summary>
    /// The root carries the path's line and its collider, which gets no mesh here. The two children
    /// are inactive samples of a point and of a handle, told apart by size and swapped colours.
    /// </summary>
    static void BuildPath(SceneObject root)
    {
        AddLine(root, 0.02f, Violet);
        root.Add<MeshCollider>(line => line.TwoSided = true);
        AddPoint("node", 0.05f, White, Violet);
        // AddPoint runs first and returns the handle, which then gets a thin line of its own.
        AddLine(AddPoint("handle", 0.035f, Violet, White), 0.008f, Violet);

        SceneObject AddPoint(string name, float radius, Vector4 core, Vector4 ring)
        {
            var point = new SceneObject(name, root.Transform) { Active = false };
            AddRenderer(point, new IconBuilder()
                .Add(Shapes.Sphere(20, 10), core, scale: new(2 * radius))
                .Add(Shapes.Torus(radius, radius * 0.25f, 24, 8), ring)
                .Build(name));
            // Half as large again as the core, to make small points easier to hit: 0.075 for a
            // core radius of 0.05.
            point.Add<SphereCollider>(ball => ball.Radius = radius * 1.5f);
            return point;
        }
    }

    /// <summary>A unit quad that faces -Z. Its first three vertices are the lower left, lower right and upper right corners.</summary>
    static void BuildQuad(SceneObject root)
    {
        AddQuadFace(root, White);
        // The collider is two-sided although the face is culled from behind, so the quad can be
        // hit from either side.
        root.Add<MeshCollider>(collider =>
        {
            collider.Mesh = Shapes.Quad();
            collider.TwoSided = true;
        });
    }

    // Back faces are culled because a separate object draws the back of the quad.
    static void AddQuadFace(SceneObject target, Vector4 color) => target.Add<MeshRenderer>(renderer =>
    {
        var material = new Material("Tovix/Picture", target.Name);
        material.Set("_Color", color);
        material.Set("_CullMode", 2);
        renderer.Mesh = Shapes.Quad();
        renderer.Materials = [material];
        renderer.CastShadows = false;   // a partly transparent image would cast the shadow of the whole quad
    });
}
