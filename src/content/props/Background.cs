using System.Numerics;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>What a background brings besides its model: a sun, a point of view, the sky and the light of the surroundings.</summary>
static class Background
{
    public static void Furnish(SceneObject root, Model model, PackageWriter package)
    {
        AddSun(root.Transform, model.Sun!);
        AddCamera(root.Transform, model.Views[0]);
        package.AddData("SceneProfile", new Dictionary<string, object>
        {
            ["skyBoxType"] = model.Sky!,
            ["reflectHDRType"] = "None",   // reflects the sky
            ["isMainLightOn"] = true,
            ["skyIntensityMul"] = 1f,
        });
        var ambient = model.Ambient ?? new();
        package.AddProfile("Global Volume Profile", new Dictionary<string, Dictionary<string, object>>
        {
            ["EnvironmentLook"] = new() { ["Tint"] = ToDisplay(ambient.Tint), ["Add"] = ToDisplay(ambient.Add) },
        });
    }

    static void AddSun(Transform parent, Sun sun)
    {
        var made = new SceneObject("Sun", parent);
        made.Transform.LocalEuler = sun.Euler;
        made.Add<Light>(light =>
        {
            (light.Kind, light.Color, light.Intensity) = (LightKind.Directional, Colors.Read(sun.Color), sun.Intensity);
            (light.Shadows, light.ShadowStrength) = (LightShadows.Soft, sun.Shadow);
        });
    }

    static void AddCamera(Transform parent, View view)
    {
        var made = new SceneObject("Camera", parent);
        made.Transform.LocalPosition = view.Eye;
        made.Transform.LocalRotation = Maths.Look(view.To - view.Eye, Vector3.UnitY);
        made.Add<Camera>(camera => camera.FieldOfView = view.Fov);
    }

    static float[] ToDisplay(Vector3 light)
    {
        var display = ColorSpace.ToDisplay(light);
        return [display.X, display.Y, display.Z];
    }
}
