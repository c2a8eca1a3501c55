namespace Tovix.Platform;

/// <summary>
/// Darkens corners and contact areas. It needs the finished scene colour, so <see cref="EffectChain"/> runs it as its first pass.
/// </summary>
public sealed class ScreenSpaceAmbientOcclusion : RenderFeature
{
    public ScreenSpaceAmbientOcclusion() => Active = false;

    public override void Draw(CameraFrame f) { }

    internal RenderTexture Apply(Texture color, Texture? marks)
    {
        var (width, height) = ((color.Width + 1) / 2, (color.Height + 1) / 2);
        var occlusion = Pass.Draw(color, width, height, Pass.Of("OcclusionFind"));
        var blurred = Pass.Draw(occlusion, width, height, Pass.Of("OcclusionBlur"));
        var composite = Pass.Of("OcclusionComposite", marks == null ? "" : "CHARACTERS");
        composite.Set("_Occlusion", blurred);
        composite.Set("_Marks", marks);
        composite.Set("_OnCharacters", Drawing.Volumes.Get<CharacterLook>().OcclusionUsage.Value);
        var result = Pass.Draw(color, color.Width, color.Height, composite);
        occlusion.Release();
        blurred.Release();
        return result;
    }
}
