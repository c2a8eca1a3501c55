using Tovix.Platform;
using VuVOD;
using static Tovix3.OperNote3D.Types;

namespace Tovix3;

/// <summary>
/// Handles the commands for 3D notes. A command without a note index applies to the current note, which is the one last created, edited or
/// tapped.
/// </summary>
public sealed class Note3DCom : ComSingleton<Note3DCom>
{
    const int HighlightDelayMs = 500;

    public ArchiveNote3D? note { get; private set; }

    static ArchiveBase? Selected => ObjSelectCom.Get.Selected.FirstOrDefault()?.archiveBase;

    protected override void Created()
    {
        On<OperNote3D>(Method.OperNote3D, OnOperNote3D, needsScene: true);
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
        // An index without a note may be looked at as the current note, but must not change that.
        var isCurrent = request.NoteIndex == 0 || request.OperType == OperType.Select;
        var requested = Ring.Get.GetGoEntity(request.NoteIndex)?.Get<ArchiveNote3D>() ?? (isCurrent ? note : null);
        if (!requested.Alive())
        {
            Log.Warn("OperNote3D found no such note; SceneSnapshot lists them, and noteIndex chooses one");
            return;
        }
        note = requested;
        switch (request.OperType)
        {
            case OperType.Select: OnNoteSelected(note); break;
            case OperType.Edit: note.EditInfo(request.Title, request.HasDes ? request.Des : null); break;
            case OperType.Del: note.Delete(); break;
            case OperType.Refresh: OnRefreshNote(note); break;
        }
    }

    void Create(string title, string description)
    {
        if (AssetsCom.Get.AddNote3D() is not { } entity || entity.Get<ArchiveNote3D>() is not { } created) return;
        note = created;
        created.EditInfo(title, description);
        created.Create();
        OnRefreshNote(created);
        OnNoteSelected(created);
        created.SetVisible(CameraCom.Get.GetCurVCameraNode()?.IsShow3DText ?? true);
        AssetsCom.PlaceNew(entity, () => AssetsCom.SelectNew(entity));
    }

    /// <summary>Stores the current view in the note.</summary>
    public void OnRefreshNote(ArchiveNote3D note) => (note.cameraPos, note.camRotation, _) = CameraCom.Get.View;

    /// <summary>Moves the camera to the view stored in the note, then highlights the note.</summary>
    public void OnNoteSelected(ArchiveNote3D note)
    {
        InputCom.Get.DoLookAt(note.cameraPos, note.camRotation, note.Transform.Position, () =>
        {
            if (note.Alive()) note.Select();
        });
    }

    public void SetNote3DVisable(bool isShow) => Ring.Get.Execute<ArchiveNote3D>(note => note.SetVisible(isShow));

    void OnTouchBegin()
    {
        if (!note.Alive()) note = Selected as ArchiveNote3D;
        else if (Selected != note) note = null;
    }

    // Tapping the selected note highlights it after a short delay.
    void OnTouchEnd()
    {
        if (!note.Alive()) return;
        GlobalTimeCom.Get.AddTimer("SHOW_NOTE_TEXT", HighlightDelayMs, 1, _ =>
        {
            if (note.Alive() && Selected == note) note.Select();
        });
    }
}
