/*
 * Right after the sky, draws the stars that belong to it by name, with the sky's own exposure and
 * rotation so that both follow one setting; other skies, and cameras whose background has W 0, get
 * none.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix3.Skies;

namespace Tovix3;

/// <summary>Draws the stars of the built-in night skies.</summary>
public sealed class StarsRenderFeature : RenderFeature
{
    readonly Material material = new("Tovix/Stars", "stars");

    public StarsRenderFeature() => When = When.AfterSky;

    public override void Draw(CameraFrame frame)
    {
        if (Drawing.Surroundings.Sky is not { } sky || frame.Camera.Background.W == 0) return;
        if (PaintedSkies.StarsOf(sky.Name) is not { } stars) return;
        material.Set("_Exposure", sky.Get<float>("_Exposure"));
        material.Set("_Rotation", sky.Get<float>("_Rotation"));
        frame.Draw(stars, Matrix4x4.Identity, material);
    }
}
