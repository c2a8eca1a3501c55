/*
 * Offers the selected note's title and text in two fields and sends edits and deletions as menu
 * commands. UpdateView fills the fields when the selection changes, and the confirm button sends
 * their contents with the note's index. The selection is read again on each click.
 */
using Tovix.Platform;
using Tovix3;
using static RuruzAdi.PanelTools;
using static Tovix3.OperNote3D.Types;

namespace RuruzAdi;

/// <summary>Edits and deletes the selected 3D note.</summary>
public sealed class TovixNote3DView : ObjectView
{
    Toggle editTog = null!;
    TextInput editOrderInput = null!;
    TextInput editDesInput = null!;
    ArchiveNote3D? shown;   // whose texts the fields show

    static TovixNote3DView() => LegacyWindow.RegisterLow<TovixNote3DView>();

    protected override void Init()
    {
        rect.Toolbar("3D注解", Button("删除", OnDeleteBtnClick), ShowHide, Relation, Position,
            row => editTog = row.Toggle("编辑"), Button("确认", OnEditSureBtnClick));
        editOrderInput = AddField("标题");
        editDesInput = AddField("描述");
    }

    protected override void UpdateView()
    {
        var selected = ArchiveCom.SelectedNode as ArchiveNote3D;
        // Refilling on every update would wipe out what the user is typing, so the same note is
        // left alone. Selecting something that isn't a note gives null and empties the fields.
        if (selected == shown) return;
        shown = selected;
        editOrderInput.Text = shown?.noteTitle ?? "";
        editDesInput.Text = shown?.noteText ?? "";
    }

    TextInput AddField(string caption)
    {
        var row = rect.Row();
        row.Line(caption, cells: 1, Align.Middle);
        return row.Field("", cells: 5).Slim();
    }

    static void OnDeleteBtnClick()
    {
        if (ArchiveCom.SelectedNode is ArchiveNote3D note)
            Menu.Send(Method.OperNote3D, new OperNote3D { OperType = OperType.Del, NoteIndex = note.index });
    }

    void OnEditSureBtnClick()
    {
        // Without a selected note nothing is sent and the edit toggle stays as it is.
        if (ArchiveCom.SelectedNode is not ArchiveNote3D note) return;
        Menu.Send(Method.OperNote3D, new OperNote3D
        {
            OperType = OperType.Edit,
            NoteIndex = note.index,
            Title = editOrderInput.Text,
            Des = editDesInput.Text,
        });
        editTog.IsOn = false;
    }
}
