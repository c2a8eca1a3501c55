/*
 * Builds the light template: a root whose Light component starts as the sun of the default painted
 * sky, and three child icons. Bulb, Lamp and Sun each collect shapes in an IconBuilder, and
 * NodeTemplates.AddIcon turns each collection into a mesh with a collider. NodeTemplates.Register
 * registers Build and puts the root and its icons on the light layer.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix3.Skies;

namespace Tovix3;

/// <summary>A light that shines along +Z, with one icon per light type. The node activates the matching icon.</summary>
static class LightTemplate
{
    public static void Build(SceneObject root)
    {
        root.Active = false;
        var sun = PaintedSkies.LightOf(PaintedSkies.Default)!;
        // The rotation has to be set before the position, which is worked out from Forward.
        root.Transform.LocalEuler = new(sun.Euler);
        // So that point and spot lights reach the scene's centre.
        root.Transform.LocalPosition = Vector3.UnitY - root.Transform.Forward * 2.5f;
        root.Add<Light>(light =>
        {
            light.Kind = LightKind.Directional;
            light.Color = new(sun.Color.Display, 1);
            light.Intensity = sun.Intensity;
            light.Shadows = LightShadows.Soft;
            light.ShadowStrength = sun.Shadow;
            light.Range = LightRanges.MaxRange;
            light.CookieSize = LightRanges.MaxCookieSize;
        });
        NodeTemplates.AddIcon(root, "point_model", Bulb());
        NodeTemplates.AddIcon(root, "spot_model", Lamp());
        NodeTemplates.AddIcon(root, "directional_model", Sun());
    }

    /// <summary>A sphere with rays in all directions.</summary>
    static IconBuilder Bulb()
    {
        var builder = new IconBuilder().Add(Shapes.Sphere(24, 12), NodeTemplates.Glow, scale: new(0.13f), isEmissive: true);
        // Three rings of six rays; the upper and lower ones are turned by 30 degrees to stagger
        // them against the middle one. With the two single rays below, that makes 20.
        for (var pitch = -45; pitch <= 45; pitch += 45)
            for (var angle = 0; angle < 360; angle += 60) AddRay(builder, new(90 + pitch, angle + (pitch == 0 ? 0 : 30), 0), 0.1f, 0.045f);
        AddRay(builder, default, 0.1f, 0.045f);
        AddRay(builder, new(180, 0, 0), 0.1f, 0.045f);
        return builder;
    }

    /// <summary>A studio lamp that faces +Z.</summary>
    static IconBuilder Lamp() => new IconBuilder()
        .Add(Shapes.Cylinder(0.05f, 0.1f), NodeTemplates.DarkGray, new(0, 0, -0.11f), new(90, 0, 0))
        .Add(Shapes.Cylinder(0.055f, 0.13f, 0.12f), NodeTemplates.Slate, default, new(90, 0, 0))
        .Add(Shapes.Cylinder(0.112f, 0.012f), NodeTemplates.Glow, new(0, 0, 0.064f), new(90, 0, 0), isEmissive: true)
        .Add(Shapes.Torus(0.118f, 0.01f), NodeTemplates.DarkGray, new(0, 0, 0.066f), new(90, 0, 0));

    /// <summary>A sun with an arrow in the direction of the light.</summary>
    static IconBuilder Sun()
    {
        // Along Z the shaft spans 0.06 to 0.26 and the head 0.255 to 0.325, so they overlap
        // slightly and leave no gap.
        var builder = new IconBuilder()
            .Add(Shapes.Sphere(24, 12), NodeTemplates.Glow, scale: new(0.13f), isEmissive: true)
            .Add(Shapes.Cylinder(0.008f, 0.2f, around: 12), NodeTemplates.Sun, new(0, 0, 0.16f), new(90, 0, 0))
            .Add(Shapes.Cylinder(0.028f, 0.07f, 0, 16), NodeTemplates.Sun, new(0, 0, 0.29f), new(90, 0, 0));
        for (var angle = 0; angle < 360; angle += 45) AddRay(builder, new(0, 0, angle), 0.1f, 0.045f);
        return builder;
    }

    /// <summary>
    /// The centre is turned by the same angles as the cylinder, because IconBuilder.Add rotates a
    /// shape about its own origin before moving it. Radius 0.1 and length 0.045 put the centre at
    /// 0.1225, so the ray covers 0.1 to 0.145.
    /// </summary>
    static void AddRay(IconBuilder builder, Vector3 euler, float innerRadius, float length)
    {
        var center = Vector3.Transform(new(0, innerRadius + length / 2, 0), Maths.FromEuler(euler));
        builder.Add(Shapes.Cylinder(0.009f, length, around: 10), NodeTemplates.Sun, center, euler);
    }
}
