/*
 * Turns the scenery settings of a model into scene objects and package data. Furnish hangs a light
 * and a camera under the model's root, then writes the sky settings and the ambient values to the
 * package. Nothing is checked here, so the model must come with a sun, a sky and at least one
 * view; only the ambient light may be missing.
 */
using System.Numerics;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>Adds what a background has besides its model: a sun, a camera, the sky and the ambient light.</summary>
static class Background
{
    public static void Furnish(SceneObject root, Model model, PackageWriter package)
    {
        AddSun(root.Transform, model.Sun!);
        AddCamera(root.Transform, model.Views[0]);
        package.AddData("SceneProfile", new Dictionary<string, object>
        {
            ["skyBoxType"] = model.Sky!,
            ["reflectHDRType"] = "None",   // Reflections then come from the sky.
            ["isMainLightOn"] = true,
            ["skyIntensityMul"] = 1f,
        });
        // Without ambient settings, Tint is 1 and Add is 0, which leaves the sky light as it is:
        // sky × 1 + 0.
        var ambient = model.Ambient ?? new();
        package.AddProfile("Global Volume Profile", new Dictionary<string, Dictionary<string, object>>
        {
            ["EnvironmentLook"] = new() { ["Tint"] = ToDisplay(ambient.Tint), ["Add"] = ToDisplay(ambient.Add) },
        });
    }

    static void AddSun(Transform parent, Sun sun)
    {
        var item = new SceneObject("Sun", parent);
        item.Transform.LocalEuler = sun.Euler;
        item.Add<Light>(light =>
        {
            light.Kind = LightKind.Directional;
            light.Color = Colors.Read(sun.Color);
            light.Intensity = sun.Intensity;
            light.Shadows = LightShadows.Soft;
            light.ShadowStrength = sun.Shadow;
        });
    }

    static void AddCamera(Transform parent, View view)
    {
        var item = new SceneObject("Camera", parent);
        item.Transform.LocalPosition = view.Eye;
        // The camera looks along the line from Eye to To, so the two points must differ.
        item.Transform.LocalRotation = Maths.Look(view.To - view.Eye, Vector3.UnitY);
        item.Add<Camera>(camera => camera.FieldOfView = view.Fov);
    }

    static float[] ToDisplay(Vector3 light)
    {
        var display = ColorSpace.ToDisplay(light);
        return [display.X, display.Y, display.Z];
    }
}
