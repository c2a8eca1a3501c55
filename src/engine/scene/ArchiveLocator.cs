using Tovix3.Tools;

namespace Tovix3;

/// <summary>A point in space to which things can be bound.</summary>
public sealed class ArchiveLocator : ArchiveBase
{
    /// <summary>A camera looks at it, and keeps it in its own record.</summary>
    public bool isCameraTarget { get; set; }

    internal override ArchiveNode? ArchiveAlone() => isCameraTarget ? null : base.ArchiveAlone();

    public ArchiveLocator() => nodeType = NodeType.Locator;

    public override ArchiveNode Archive() => Record();

    public override void Unpack(ArchiveNode nd)
    {
        base.Unpack(nd);
        Object.Name = nd.Name;
        ProtocalTools.SetLocalTransform(nd.Root, Transform);
    }
}
