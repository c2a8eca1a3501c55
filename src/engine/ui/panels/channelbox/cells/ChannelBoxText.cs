using System.Numerics;

namespace RuruzAdi;

/// <summary>A caption that is never highlighted.</summary>
public sealed class ChannelBoxText : ChannelBoxButtonBase
{
    protected override Vector4 Background => ButtonDefines.unSelectAColor;
}
