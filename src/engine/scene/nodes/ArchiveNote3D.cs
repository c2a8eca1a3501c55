using System.Numerics;
using Tovix.Platform;
using Tovix3.Tools;

namespace Tovix3;

/// <summary>A text note with a stored camera view. It always faces the camera and keeps a constant size on screen.</summary>
public sealed class ArchiveNote3D() : ArchiveBase(NodeType.Note3D, "3D注解"), ILateUpdate
{
    const float MaxDistance = 10;   // metres; the note has scale 1 at this distance and is hidden beyond it

    TextRenderer titleTe = null!;
    SceneObject bg = null!;

    public bool canShow { get; private set; } = true;
    public string noteTitle { get; private set; } = "";
    public string noteText { get; private set; } = "";

    /// <summary>The camera position of the stored view.</summary>
    public Vector3 cameraPos { get; set; }
    public Quaternion camRotation { get; set; } = Quaternion.Identity;

    internal override bool MovesByItself => true;

    protected override void Created()
    {
        titleTe = Transform.Child("text")!.Get<TextRenderer>()!;
        noteTitle = titleTe.Text;
        bg = Transform.Child("bg")!.Object;
    }

    /// <summary>Moves a new note to the camera's orbit target, or beside what is there.</summary>
    public void Create()
    {
        var scale = Vector3.Distance(CameraCom.Get.View.Position, CameraCom.Get.targetPos) / MaxDistance;
        Transform.Position = FreePlace.ForNote(Transform, NotePlate.SizeFor(titleTe) * scale);
    }

    public void Select() => ExtTransform.SetHighlightShow(Transform);

    /// <summary>Sets the title and the text. An empty title or no text keeps the current one.</summary>
    public void EditInfo(string title, string? des)
    {
        if (title != "") noteTitle = titleTe.Text = title;
        noteText = des ?? noteText;
    }

    /// <summary>Shows or hides the note. A hidden note cannot be picked.</summary>
    public void SetVisible(bool isShow)
    {
        canShow = isShow;
        foreach (var renderer in Object.AllBelow<Renderer>(hidden: true)) renderer.Enabled = isShow;
        SetIsLock(tranInfo.IsLock);
    }

    protected override bool IsPickable => canShow && base.IsPickable;

    void ILateUpdate.LateUpdate(in Tick frame)
    {
        if (!LayerCom.Get.layers.Alive()) return;
        var camera = LayerCom.Get.mainCamera.Transform;
        Transform.LookAt(camera.Position, camera.Up);
        var distance = Vector3.Distance(camera.Position, Transform.Position);
        bg.Active = titleTe.Object.Active = distance < MaxDistance;
        if (distance < MaxDistance) Transform.LocalScale = new(distance / MaxDistance);
    }

    public override ArchiveNode Archive()
    {
        var angles = Maths.ToEuler(camRotation);
        // Further digits drift with every save and load, and 360 degrees would come back as 0.
        for (var axis = 0; axis < 3; axis++) angles[axis] = MathF.Round(angles[axis], 3) % 360;
        var record = Record(new Note3DExt
        {
            Title = noteTitle,
            Text = noteText,
            CameraPos = ProtocalTools.Vector3ToStruct(cameraPos),
            CameraDir = ProtocalTools.Vector3ToStruct(angles),
        });
        record.Root = WithoutView(record.Root);
        return record;
    }

    internal override void SetRecordTransform(ArchiveNode record, NodeTransform transform) =>
        base.SetRecordTransform(record, WithoutView(transform));

    // Rotation and scale depend on the current view, so neutral values are saved instead.
    static NodeTransform WithoutView(NodeTransform transform) =>
        new() { Position = transform.Position, Rotation = new() { W = 1 }, Scale = new() { X = 1, Y = 1, Z = 1 } };

    public override void Unpack(ArchiveNode nd)
    {
        base.Unpack(nd);
        if (ProtocalTools.Unpack<Note3DExt>(nd.Ext, $"The note {nd.Name}") is not { } ext) return;
        cameraPos = ProtocalTools.StructToVector3(ext.CameraPos);
        camRotation = Maths.FromEuler(ProtocalTools.StructToVector3(ext.CameraDir));
        EditInfo(ext.Title, ext.Text);
    }
}
