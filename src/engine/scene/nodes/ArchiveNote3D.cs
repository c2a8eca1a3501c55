using System.Numerics;
using Tovix.Platform;
using Tovix3.Tools;

namespace Tovix3;

/// <summary>A note in the scene, and the view that belongs to it. It faces the working camera and keeps its size in the picture.</summary>
public sealed class ArchiveNote3D : ArchiveBase, ILateUpdate
{
    const float Far = 10;   // metres, from where on it is not shown; there its size is the template's

    TextRenderer titleTe = null!;
    SceneObject bg = null!;

    public bool canShow { get; private set; } = true;
    public string noteTitle { get; private set; } = "";
    public string noteText { get; private set; } = "";

    /// <summary>The stored view.</summary>
    public Vector3 cameraPos { get; set; }
    public Quaternion camRotation { get; set; } = Quaternion.Identity;

    public ArchiveNote3D() => nodeType = NodeType.Note3D;

    protected override void Created() =>
        (titleTe, bg) = (Transform.Child("text")!.Get<TextRenderer>()!, Transform.Child("bg")!.Object);

    /// <summary>To where the view looks.</summary>
    public void Create() => Transform.Position = CameraCom.Get.targetPos;

    public void Select() => ExtTransform.SetHighlightShow(Transform);

    /// <summary>Empty texts leave the old ones.</summary>
    public void EditInfo(string title, string des)
    {
        if (title != "") noteTitle = titleTe.Text = title;
        if (des != "") noteText = des;
    }

    /// <summary>Hidden, it cannot be picked either.</summary>
    public void SetVisible(bool isShow)
    {
        canShow = isShow;
        foreach (var renderer in Object.AllBelow<Renderer>(hidden: true)) renderer.Enabled = isShow;
        SetIsLock(tranInfo.IsLock);
    }

    public override void SetIsLock(bool isLock)
    {
        base.SetIsLock(isLock);
        if (canShow) return;
        foreach (var collider in Object.AllBelow<Collider>()) collider.Enabled = false;
    }

    void ILateUpdate.LateUpdate(in Tick frame)
    {
        if (!LayerCom.Get.layers.Alive()) return;
        var camera = LayerCom.Get.mainCamera.Transform;
        Transform.LookAt(camera.Position, camera.Up);
        var distance = Vector3.Distance(camera.Position, Transform.Position);
        bg.Active = titleTe.Object.Active = distance < Far;
        if (distance < Far) Transform.LocalScale = new(distance / Far);
    }

    public override ArchiveNode Archive()
    {
        var angles = Maths.ToEuler(camRotation);
        for (var axis = 0; axis < 3; axis++) angles[axis] = MathF.Round(angles[axis], 3);   // finer ones change with each way there and back
        var record = Record(new Note3DExt
        {
            Title = noteTitle,
            Text = noteText,
            CameraPos = ProtocalTools.Vector3ToStruct(cameraPos),
            CameraDir = ProtocalTools.Vector3ToStruct(angles),
        });
        SetPlace(record, record.Root);
        return record;
    }

    // Turn and size are those of the present view: in a file they would be chance.
    internal override void SetPlace(ArchiveNode record, NodeTransform place) =>
        record.Root = new() { Position = place.Position, Rotation = new() { W = 1 }, Scale = new() { X = 1, Y = 1, Z = 1 } };

    public override void Unpack(ArchiveNode nd)
    {
        base.Unpack(nd);
        if (nd.Name != "") Object.Name = nd.Name;
        Log.Info($"读取到3D注解 : {nd.Name} ==> {Object.Name}");
        ProtocalTools.SetLocalTransform(nd.Root, Transform);
        if (ProtocalTools.Unpack<Note3DExt>(nd.Ext, $"The note {nd.Name}") is not { } ext) return;
        cameraPos = ProtocalTools.StructToVector3(ext.CameraPos);
        camRotation = Maths.FromEuler(ProtocalTools.StructToVector3(ext.CameraDir));
        EditInfo(ext.Title, ext.Text);
    }
}
