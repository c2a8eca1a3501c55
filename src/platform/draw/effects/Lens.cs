namespace Tovix.Platform;

/// <summary>Renders <see cref="LensDistortion"/> and <see cref="ChromaticAberration"/> in one pass.</summary>
static class Lens
{
    static LensDistortion Distortion => Drawing.Volumes.Get<LensDistortion>();
    static float Aberration => Drawing.Volumes.Get<ChromaticAberration>().Intensity.Value;

    public static bool IsEnabled => Aberration > 0 || Distortion.Intensity.Value != 0 || Distortion.Scale.Value != 1;

    public static RenderTexture Apply(Texture color)
    {
        var pass = Pass.Of("Lens", Aberration > 0 ? "FRINGES" : "");
        pass.Set("_Distortion", Distortion.Intensity.Value);
        pass.Set("_Scale", Distortion.Scale.Value);
        pass.Set("_Vertical", Distortion.Vertical.Value);
        pass.Set("_Fringes", Aberration);
        return Pass.Draw(color, color.Width, color.Height, pass);
    }
}
