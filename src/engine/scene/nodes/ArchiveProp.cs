using System.Numerics;
using Tovix.Platform;
using Tovix3.Tools;

namespace Tovix3;

/// <summary>A prop. The node's object is the pivot, and its first child is the model.</summary>
public sealed class ArchiveProp() : ArchiveBase(NodeType.Prop, "道具"), IPivot
{
    // The model's local placement as its package defines it.
    Vector3 restPosition;
    Quaternion restRotation = Quaternion.Identity;

    /// <summary>The playback state of the prop's animation, or null if it has none.</summary>
    public ClipState? clip => Object.Below<ClipPlayer>(hidden: true) is { Default: { } first } player ? player[first.Name] : null;

    internal override bool MovesByItself => clip is { Speed: not 0 };

    Transform? childTran => Transform.Children.FirstOrDefault();

    IEnumerable<Transform> IPivot.Contents => Transform.Children.Take(1);

    protected override void Created()
    {
        clip?.Speed = 0;   // animated props start paused
        if (childTran is not { } model) return;
        restPosition = model.LocalPosition;
        restRotation = model.LocalRotation;
    }

    public override ArchiveNode Archive() => Record(
        new PropExt
        {
            FilePath = PackagePaths.ToStored(filePath),
            Progress = clip?.Progress ?? 0,
            IsPlaying = MovesByItself,
            ModelOffset = GetModelOffset(),
        },
        id);

    public override void Unpack(ArchiveNode nd)
    {
        base.Unpack(nd);
        if (ProtocalTools.Unpack<PropExt>(nd.Ext, nd.Name) is not { } ext) return;
        filePath = ext.FilePath;
        SetModelOffset(ext.ModelOffset ?? Placement.Identity.ToRecord());
        clip?.Progress = ext.Progress;
        clip?.Speed = ext.IsPlaying ? 1 : 0;
    }

    /// <summary>
    /// How far pivot edits have displaced the model from its rest placement, or null if they have not. An offset is stored
    /// instead of the model's transform so that it also fits the different model of a replacement prop.
    /// </summary>
    NodeTransform? GetModelOffset()
    {
        if (childTran is not { } model || model.LocalPosition == restPosition && model.LocalRotation == restRotation) return null;
        var rotation = model.LocalRotation * Quaternion.Inverse(restRotation);
        return new Placement(model.LocalPosition - Vector3.Transform(restPosition, rotation), rotation, Vector3.One).ToRecord();
    }

    void SetModelOffset(NodeTransform offset)
    {
        if (childTran is not { } model) return;
        var scale = model.LocalScale;
        ProtocalTools.SetLocalTransform(offset, model);
        model.LocalPosition += Vector3.Transform(restPosition, model.LocalRotation);
        model.LocalRotation *= restRotation;
        model.LocalScale = scale;
    }

    /// <summary>Takes over the placement, settings and attachments of another prop, and removes that prop.</summary>
    /// <param name="keepsSize">Whether this prop keeps its own scale.</param>
    public void OnReplace(ArchiveProp oldProp, bool keepsSize = false)
    {
        var scale = Transform.LocalScale;
        var name = Object.Name;
        var file = filePath;
        var hold = ConstraintCom.Get.FindHold(oldProp);
        Transform.SetParent(oldProp.Transform.Parent, keepWorld: false);
        Unpack(oldProp.Archive());
        if (keepsSize) Transform.LocalScale = scale;
        Object.Name = name;
        filePath = file;
        NodeReplacement.Replace(oldProp, this, part => part == oldProp.childTran ? childTran : null);
        if (hold != null) ConstraintCom.Get.RenewHold(this, hold);
    }
}
