namespace Tovix.Platform;

/// <summary>All that lies around a place, as one equirectangular picture: middle +Z, right of it +X.</summary>
public sealed class CubeMap : Texture
{
    public CubeMap(string name = "") : base(name) { }

    public CubeMap(Pixels picture, string name = "") : base(picture, mips: false, name) { }
}
