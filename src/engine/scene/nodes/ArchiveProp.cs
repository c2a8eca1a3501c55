using System.Numerics;
using Tovix.Platform;
using Tovix3.Tools;

namespace Tovix3;

/// <summary>A prop. Its model is the first child; the node's own object is the pivot.</summary>
public sealed class ArchiveProp : ArchiveBase, IPivot
{
    Vector3 curPos;
    Quaternion curTurn;

    /// <summary>The package's file.</summary>
    public string filePath { get; set; } = "";

    /// <summary>Null for props without an animation.</summary>
    public ClipState? clip => Object.Below<ClipPlayer>(hidden: true) is { Default: { } first } player ? player[first.Name] : null;

    Transform? childTran => Transform.Children.FirstOrDefault();

    public ArchiveProp() => nodeType = NodeType.Prop;

    // Moving props rest until somebody starts them.
    protected override void Created()
    {
        if (clip is { } moving) moving.Speed = 0;
    }

    public override ArchiveNode Archive()
    {
        var record = Record(new PropExt { FilePath = PackagePaths.ToStored(filePath), Progress = clip?.Progress ?? 0, IsPlaying = clip is { Speed: not 0 } });
        record.Id = id;
        record.TranInfo = tranInfo.Clone();
        return record;
    }

    public override void Unpack(ArchiveNode nd)
    {
        base.Unpack(nd);
        Object.Name = nd.Name;
        Log.Info($"读取到道具 : {nd.Name} ==> {Object.Name}");
        ProtocalTools.SetLocalTransform(nd.Root, Transform);
        if (ProtocalTools.Unpack<PropExt>(nd.Ext, nd.Name) is not { } ext) return;
        filePath = ext.FilePath;
        if (clip is { } moving) (moving.Progress, moving.Speed) = (ext.Progress, ext.IsPlaying ? 1 : 0);
    }

    /// <summary>Another prop in the same place.</summary>
    public void OnReplace(ArchiveProp oldProp)
    {
        var file = filePath;
        Transform.SetParent(oldProp.Transform.Parent, keepWorld: false);
        Unpack(oldProp.Archive());
        filePath = file;
        Succession.TakeOver(oldProp, this, part => part == oldProp.childTran ? childTran : null);
    }

    void IPivot.CaptureContents()
    {
        if (childTran is { } model) (curPos, curTurn) = (model.Position, model.Rotation);
    }

    void IPivot.RestoreContents()
    {
        if (childTran is { } model) (model.Position, model.Rotation) = (curPos, curTurn);
    }
}
