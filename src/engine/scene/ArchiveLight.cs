/*
 * Writes the light's kind into its record and takes its local transform from one; Init sets the
 * kind.
 */
using Tovix.Platform;
using Tovix3.Tools;

namespace Tovix3;

/// <summary>A light.</summary>
public sealed class ArchiveLight : ArchiveBase
{
    /// <summary>Selected, it shows how far it reaches.</summary>
    public bool isShowRangeSubline { get; set; } = true;

    public ArchiveLight() => nodeType = NodeType.Light;

    public void Init(TXLightType t)
    {
        // Casts by number, as Archive does in reverse, so both enums must number the kinds alike.
        if (Get<Light>() is { } light) light.Kind = (LightKind)t;
    }

    public override ArchiveNode Archive() => Record(new LightExt { LType = (TXLightType)(Get<Light>()?.Kind ?? default) });

    public override void Unpack(ArchiveNode nd)
    {
        base.Unpack(nd);
        ProtocalTools.SetLocalTransform(nd.Root, Transform);
    }
}
