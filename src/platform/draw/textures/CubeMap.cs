namespace Tovix.Platform;

/// <summary>All that lies around a place, as one equirectangular picture: middle +Z, right of it +X.</summary>
public sealed class CubeMap : Texture
{
    public CubeMap(string name = "") : base(name) { }

    public CubeMap(Pixels picture, string name = "") : base(picture, mips: false, name) { }

    /// <summary>Worked out by whoever brings the picture, which is mostly another thread than the one that draws.</summary>
    internal SkyView? View { get; private set; }

    public override void Upload(Pixels picture, bool mips = false)
    {
        View = SkyView.Of(picture);
        base.Upload(picture, mips);
    }
}
