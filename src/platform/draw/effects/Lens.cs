namespace Tovix.Platform;

/// <summary>Draws <see cref="LensDistortion"/> and <see cref="ChromaticAberration"/>, both in one pass.</summary>
static class Lens
{
    static LensDistortion Distortion => Drawing.Volumes.Get<LensDistortion>();
    static float Fringes => Drawing.Volumes.Get<ChromaticAberration>().Intensity.Value;

    public static bool Wanted => Fringes > 0 || Distortion.Intensity.Value != 0 || Distortion.Scale.Value != 1;

    public static RenderTexture Bend(Texture light)
    {
        var pass = Pass.Of("Lens", Fringes > 0 ? "FRINGES" : "");
        pass.Set("_Bend", Distortion.Intensity.Value);
        pass.Set("_Scale", Distortion.Scale.Value);
        pass.Set("_Fringes", Fringes);
        return Pass.Draw(light, light.Width, light.Height, pass);
    }
}
