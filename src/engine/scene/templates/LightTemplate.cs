using System.Numerics;
using Tovix.Platform;
using Tovix3.Skies;

namespace Tovix3;

/// <summary>A light with a mark for each kind; the node shows the one that fits. It shines along +Z.</summary>
static class LightTemplate
{
    public static void Build(SceneObject root)
    {
        root.Active = false;
        var sun = PaintedSkies.LightOf(PaintedSkies.Default)!;
        root.Transform.LocalEuler = new(sun.Euler);
        root.Transform.LocalPosition = Vector3.UnitY - root.Transform.Forward * 2.5f;   // lamps too light what stands in the middle
        root.Add<Light>(light =>
        {
            (light.Kind, light.Color, light.Intensity) = (LightKind.Directional, new(sun.Color.Display, 1), sun.Intensity);
            (light.Shadows, light.ShadowStrength) = (LightShadows.Soft, sun.Shadow);
            (light.Range, light.CookieSize) = (9, 2);   // as far as their sliders go
        });
        AddMark(root, "point_model", Bulb());
        AddMark(root, "spot_model", Lamp());
        AddMark(root, "directional_model", Sun());
        root.SetLayer(SceneLayers.Light, deep: true);
    }

    static void AddMark(SceneObject root, string name, Symbol symbol)
    {
        var mark = new SceneObject(name, root.Transform);
        var mesh = symbol.Build(name);
        NodeTemplates.Show(mark, mesh);
        mark.Add<BoxCollider>(box => (box.Center, box.Size) = (mesh.Bounds.Center, mesh.Bounds.Size));
    }

    /// <summary>A ball with rays to all sides.</summary>
    static Symbol Bulb()
    {
        var symbol = new Symbol().Add(Shapes.Sphere(24, 12), NodeTemplates.Shine, scale: new(0.13f), glows: true);
        for (var pitch = -45; pitch <= 45; pitch += 45)
            for (var turn = 0; turn < 360; turn += 60) AddRay(symbol, new(90 + pitch, turn + (pitch == 0 ? 0 : 30), 0), 0.1f, 0.045f);
        AddRay(symbol, default, 0.1f, 0.045f);
        AddRay(symbol, new(180, 0, 0), 0.1f, 0.045f);
        return symbol;
    }

    /// <summary>A studio lamp with its bright side ahead.</summary>
    static Symbol Lamp() => new Symbol()
        .Add(Shapes.Cylinder(0.05f, 0.1f), NodeTemplates.Ink, new(0, 0, -0.11f), new(90, 0, 0))
        .Add(Shapes.Cylinder(0.055f, 0.13f, 0.12f), NodeTemplates.Slate, default, new(90, 0, 0))
        .Add(Shapes.Cylinder(0.112f, 0.012f), NodeTemplates.Shine, new(0, 0, 0.064f), new(90, 0, 0), glows: true)
        .Add(Shapes.Torus(0.118f, 0.01f), NodeTemplates.Ink, new(0, 0, 0.066f), new(90, 0, 0));

    /// <summary>A sun that throws an arrow the way its light goes.</summary>
    static Symbol Sun()
    {
        var symbol = new Symbol()
            .Add(Shapes.Sphere(24, 12), NodeTemplates.Shine, scale: new(0.13f), glows: true)
            .Add(Shapes.Cylinder(0.008f, 0.2f, around: 12), NodeTemplates.Sun, new(0, 0, 0.16f), new(90, 0, 0))
            .Add(Shapes.Cylinder(0.028f, 0.07f, 0, 16), NodeTemplates.Sun, new(0, 0, 0.29f), new(90, 0, 0));
        for (var turn = 0; turn < 360; turn += 45) AddRay(symbol, new(0, 0, turn), 0.1f, 0.045f);
        return symbol;
    }

    static void AddRay(Symbol symbol, Vector3 euler, float from, float length) =>
        symbol.Add(Shapes.Cylinder(0.009f, length, around: 10), NodeTemplates.Sun, Vector3.Transform(new(0, from + length / 2, 0), Maths.FromEuler(euler)), euler);
}
