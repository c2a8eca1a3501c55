namespace Tovix.Platform;

/// <summary>Corners and the ground under things are darker. Runs before the effects, which call it: it needs the light of the whole scene.</summary>
public sealed class ScreenSpaceAmbientOcclusion : RenderFeature
{
    public ScreenSpaceAmbientOcclusion() => Active = false;

    public override void Draw(CameraFrame f) { }

    internal RenderTexture Lay(Texture light, Texture? characters)
    {
        var (width, height) = ((light.Width + 1) / 2, (light.Height + 1) / 2);
        var found = Pass.Draw(light, width, height, Pass.Of("OcclusionFind"));
        var mean = Pass.Draw(found, width, height, Pass.Of("OcclusionMean"));
        var lay = Pass.Of("OcclusionLay", characters == null ? "" : "CHARACTERS");
        lay.Set("_Occlusion", mean);
        lay.Set("_Characters", characters);
        lay.Set("_OnCharacters", Drawing.Volumes.Get<CharacterLook>().OcclusionUsage.Value);
        var result = Pass.Draw(light, light.Width, light.Height, lay);
        found.Release();
        mean.Release();
        return result;
    }
}
