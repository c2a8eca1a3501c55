namespace Tovix.Platform;

/// <summary>An environment map stored as an equirectangular image, with +Z in the centre and +X to its right.</summary>
public sealed class CubeMap : Texture
{
    public CubeMap(string name = "") : base(name) { }

    public CubeMap(Pixels picture, string name = "") : base(picture, mips: false, name) { }

    /// <summary>The derived lighting. It is computed on upload, which usually happens on a worker thread.</summary>
    internal SkyView? View { get; private set; }

    public override void Upload(Pixels picture, bool mips = false)
    {
        View = SkyView.Of(picture);
        base.Upload(picture, mips);
    }
}
