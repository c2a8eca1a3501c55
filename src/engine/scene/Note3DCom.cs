using Tovix.Platform;
using VuVOD;
using static Tovix3.OperNote3D.Types;

namespace Tovix3;

/// <summary>Notes in the scene. Commands without a node mean the current one: the last that was made, edited or tapped.</summary>
public sealed class Note3DCom : ComSingleton<Note3DCom>
{
    const int FlashDelay = 500;

    public ArchiveNote3D? note { get; private set; }

    static ArchiveBase? Selected => ObjSelectCom.Get.Selected.FirstOrDefault()?.archiveBase;

    protected override void Created()
    {
        On<OperNote3D>(Method.OperNote3D, OnOperNote3D);
        InputCom.Get.onClickDownEvt += _ => OnTouchBegin();
        InputCom.Get.onClickUpEvt += _ => OnTouchEnd();
    }

    void OnOperNote3D(OperNote3D request)
    {
        if (request.OperType == OperType.Create)
        {
            Create(request.Title, request.Des);
            return;
        }
        if (request.NoteIndex != 0)
        {
            if (Ring.Get.GetGoEntity(request.NoteIndex)?.Get<ArchiveNote3D>() is not { } named) return;
            note = named;
        }
        if (!note.Alive()) return;
        switch (request.OperType)
        {
            case OperType.Select: OnNoteSelected(note); break;
            case OperType.Edit: note.EditInfo(request.Title, request.Des); break;
            case OperType.Del: note.Delete(); break;
            case OperType.Refresh: OnRefreshNote(note); break;
        }
    }

    void Create(string title, string des)
    {
        if (AssetsCom.Get.AddNote3D() is not { } entity || entity.Get<ArchiveNote3D>() is not { } made) return;
        note = made;
        made.Create();
        made.EditInfo(title, des);
        OnRefreshNote(made);
        OnNoteSelected(made);
        made.SetVisible(CameraCom.Get.GetCurVCameraNode()?.IsShow3DText ?? true);
        AssetsCom.PlaceNew(entity, () => AssetsCom.SelectNew(entity));
    }

    /// <summary>The note remembers the present view.</summary>
    public void OnRefreshNote(ArchiveNote3D note) => Ring.Get.Execute<ArchiveCamera>(camera =>
    {
        if (camera.IsCurrent) (note.cameraPos, note.camRotation) = (camera.ViewTransform.Position, camera.ViewTransform.Rotation);
    });

    /// <summary>The view goes to the one that the note remembers.</summary>
    public void OnNoteSelected(ArchiveNote3D note) =>
        InputCom.Get.DoLookAt(note.cameraPos, note.camRotation, note.Transform.Position, () => { if (note.Alive()) note.Select(); });

    public void SetNote3DVisable(bool isShow) => Ring.Get.Execute<ArchiveNote3D>(note => note.SetVisible(isShow));

    void OnTouchBegin()
    {
        if (!note.Alive()) note = Selected as ArchiveNote3D;
        else if (Selected != note) note = null;
    }

    // A tap on the selected note shows which one it is.
    void OnTouchEnd()
    {
        if (note.Alive()) GlobalTimeCom.Get.AddTimer("SHOW_NOTE_TEXT", FlashDelay, 1, _ => { if (note.Alive() && Selected == note) note.Select(); });
    }
}
