using Tovix.Platform;
using Tovix3;
using VuVOD;
using static Tovix3.OperNote3D.Types;

namespace RuruzAdi;

/// <summary>The assist rows for 3D notes: the text of the current note, and the list of all notes.</summary>
sealed class NoteRows : Menu
{
    static readonly ClickKey<string> textKey = new("MAIN_UI_ON_BOTTOMMENU_ASSIST_3DTEXT");
    /// <summary>Posted by the notes in the list, with their node index.</summary>
    static readonly ClickKey<int> noteKey = textKey.With<int>();
    /// <summary>Posted by the text area, with the node index of the note whose text it shows.</summary>
    static readonly TextKey<int> textAreaKey = new("MAIN_UI_ON_BOTTOMMENU_ASSIST_TEXT_AREA");

    ArchiveNote3D? curNode;
    HashSet<int> known = [];   // the notes that existed when the row was last shown

    public NoteRows()
    {
        OnTap(textKey, "新建注解", Create);
        OnTap(textKey, "刷新注解", () => SendForNote(OperType.Refresh));
        OnTap(textKey, "删除注解", () => SendForNote(OperType.Del));
        On(noteKey, Choose);
        On(textAreaKey, static (text, note) =>
            Send(Method.OperNote3D, new OperNote3D { OperType = OperType.Edit, NoteIndex = note, Des = text }));
    }

    // In the order of their creation, which the ring does not keep.
    static List<ArchiveNote3D> Notes =>
        [.. Ring.Get.GetGoEntities<ArchiveNote3D>().OrderBy(static entity => entity.id).Select(static e => e.Get<ArchiveNote3D>()!)];

    public void Open()
    {
        Bottom.Open(3, true, TextRow);
        Bottom.Open(4, true, () => [.. Notes.Select(ListEntry)]);
    }

    BaseButtonCombine[] TextRow()
    {
        var notes = Notes;
        if (ArchiveCom.SelectedNode is ArchiveNote3D selected) curNode = selected;
        else if (notes.FindLast(note => !known.Contains(note.index)) is { } added) curNode = added;   // also by undo or redo
        else if (!curNode.Alive()) curNode = notes.LastOrDefault();
        known = [.. notes.Select(static note => note.index)];
        var isEmpty = curNode == null;
        return
        [
            Many(Push("新建注解").Enabled().Posts(textKey)),
            TextBox("注解详情", curNode?.noteText ?? "", textAreaKey, curNode?.index ?? 0, Push("快照").Disabled().Posts(textKey), !isEmpty),
            Many(Row(textKey, Push("刷新注解").Enabled().Disabled(isEmpty), Push("删除注解").Enabled().Disabled(isEmpty))),
        ];
    }

    ButtonParams ListEntry(ArchiveNote3D note) =>
        Radio(Unsplit("注解" + note.noteTitle), note == curNode).Styled(ButtonDefines.buttonViewSmallFont).Posts(noteKey, note.index);

    void Create()
    {
        Deselect();
        var title = $"{Notes.Count + 1}";
        Send(Method.OperNote3D, new OperNote3D { OperType = OperType.Create, Title = title });
    }

    void Choose(bool isOn, int nodeIndex)
    {
        if (!isOn) return;
        Deselect();
        curNode = Notes.Find(note => note.index == nodeIndex);
        SendForNote(OperType.Select);
    }

    // A note that stayed selected in the scene would take the place of the one that is created or chosen here.
    static void Deselect()
    {
        if (ArchiveCom.SelectedNode is ArchiveNote3D selected) Send(Method.UnSelectObject, new UnSelectObject { Object = selected.index });
    }

    void SendForNote(OperType operation)
    {
        if (curNode.Alive()) Send(Method.OperNote3D, new OperNote3D { OperType = operation, NoteIndex = curNode.index });
    }
}
