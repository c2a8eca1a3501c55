using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// The icon of a camera, which looks along +Z, and the line to its target. The mesh lies entirely behind the origin so that it is not
/// visible from the camera's own position.
/// </summary>
static class CameraTemplate
{
    public static void Build(SceneObject root)
    {
        NodeTemplates.AddIcon(root, "camera", Body());
        var line = new SceneObject("lineRenderer", root.Transform);
        NodeTemplates.AddLine(line, 0.008f, NodeTemplates.Violet);
        line.Get<LineRenderer>()!.Points = new Vector3[2];
    }

    static IconBuilder Body() => new IconBuilder()
        .Add(Shapes.Cube(), NodeTemplates.Slate, new(0, 0, -0.24f), scale: new(0.11f, 0.15f, 0.24f))
        .Add(Shapes.Cube(), NodeTemplates.DarkGray, new(0, -0.083f, -0.24f), scale: new(0.09f, 0.02f, 0.2f))
        .Add(Shapes.Cylinder(0.045f, 0.07f), NodeTemplates.DarkGray, new(0, 0, -0.09f), new(90, 0, 0))
        .Add(Shapes.Cylinder(0.05f, 0.05f, 0.068f), NodeTemplates.DarkGray, new(0, 0, -0.035f), new(90, 0, 0))
        .Add(Shapes.Cylinder(0.056f, 0.004f), NodeTemplates.Rgb(0x9CC7E8), new(0, 0, -0.0105f), new(90, 0, 0))
        .Add(Shapes.Cylinder(0.068f, 0.05f), NodeTemplates.DarkGray, new(0, 0.135f, -0.18f), new(0, 0, 90))
        .Add(Shapes.Cylinder(0.08f, 0.05f), NodeTemplates.DarkGray, new(0, 0.145f, -0.325f), new(0, 0, 90))
        .Add(Shapes.Cylinder(0.024f, 0.054f), NodeTemplates.Slate, new(0, 0.135f, -0.18f), new(0, 0, 90))
        .Add(Shapes.Cylinder(0.028f, 0.054f), NodeTemplates.Slate, new(0, 0.145f, -0.325f), new(0, 0, 90))
        .Add(Shapes.Sphere(12, 8), NodeTemplates.Violet, new(0.045f, 0.05f, -0.118f), scale: new(0.018f));
}
