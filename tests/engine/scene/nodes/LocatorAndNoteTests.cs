/*
 * Checks locators and 3D notes in a running scene: creation, selection, deletion, saving, copying,
 * and how reading a note moves the camera and can be undone. A test either sends a command with
 * Send or calls a singleton such as AssetsCom or InputCom, lets frames pass, and then reads the
 * scene objects. The frames matter, because a command and the camera move it starts need them
 * before the asserted state is reached. MainCamera is the view that the user sees, so most camera
 * checks go through it.
 */
using System.Numerics;
using Google.Protobuf.WellKnownTypes;
using Tovix.Platform;
using Tovix3;
using VuVOD;
using Xunit;

namespace Tovix.Tests;

public sealed class LocatorAndNoteTests : SceneFileTest
{
    static Transform MainCamera => LayerCom.Get.mainCamera.Transform;

    static ArchiveNote3D AddNote(string title, string text)
    {
        // OperType stays at its default here, and that default adds a note. The caller gets the
        // note through Last, so the new note has to come last in the list of notes.
        Send(Method.OperNote3D, new OperNote3D { Title = title, Des = text });
        Frames();
        return All<ArchiveNote3D>().Last();
    }

    static void SendOperation(OperNote3D.Types.OperType operation, int index, string title = "", string text = "")
    {
        // The long wait lets a camera move that the command starts come to its end, because
        // callers compare the camera position right after this returns.
        Send(Method.OperNote3D, new OperNote3D { OperType = operation, NoteIndex = index, Title = title, Des = text });
        Frames(60);
    }

    [Fact]
    public void A_new_locator_is_selected_and_is_deleted_by_its_number() => Run(() =>
    {
        // The number 99 in the command is not taken over by the new locator. The deletions below
        // depend on that: 99 matches nothing, and only the locator's own index removes it.
        Send(Method.OperLocator, new OperLocator { Index = 99 });
        Frames(60);
        var locator = All<ArchiveLocator>().Single();
        Assert.Equal("定位器", locator.Object.Name);
        Assert.Equal(locator.index, Ring.Get.GetGoEntity<SelectedTarget>()!.id);

        Send(Method.OperLocator, new OperLocator { OperType = OperLocator.Types.OperType.Del, Index = 99 });
        Frames();
        // Exactly one node is left, so a deletion with an unknown number does not fall back to the
        // selected locator.
        Assert.Equal([locator.index], LocatorCom.Get.GetNodes().Select(static n => n.Object));
        Send(Method.OperLocator, new OperLocator { OperType = OperLocator.Types.OperType.Del, Index = locator.index });
        Frames();
        Assert.Empty(All<ArchiveLocator>());
    });

    [Fact]
    public void A_locator_restores_its_world_position_but_follows_a_copied_group() => Run(() =>
    {
        var locator = Node<ArchiveLocator>(AssetsCom.Get.AddLocator());
        var group = Node<ArchiveGroup>(AssetsCom.Get.AddGroup());
        locator.Transform.Position = new(1, 2, 3);
        group.AddToGroup(locator);
        // The record is taken before the group moves to x = 5. If it held a position relative to
        // the group, unpacking it afterwards would not lead back to (1, 2, 3).
        var record = locator.Archive();
        group.Transform.Position = new(5, 0, 0);
        locator.Unpack(record);
        Near(new(1, 2, 3), locator.Transform.Position);

        var parent = new SceneObject("moved") { Transform = { Position = new(0, 7, 0) } };
        // With keepWorld false the group keeps its local position and rises with its new parent by
        // 7. Its member goes from (1, 2, 3) to (1, 9, 3), and the member of the copy has to be
        // there too, not at the place the record held.
        group.Transform.SetParent(parent.Transform, keepWorld: false);
        var copy = (ArchiveGroup)AssetsCom.Get.CopyAsset(group)!;
        Near(new(1, 9, 3), copy.members.Single().Transform.Position);
    });

    [Fact]
    public void A_note_keeps_its_screen_size_and_is_hidden_when_far_away() => Run(() =>
    {
        var note = AddNote("title", "text");
        Frames(60);
        var bg = note.Transform.Child("bg")!.Object;
        // The scale has to grow with the distance for the note to look equally large, and 5 units
        // give 0.5. At 12 units the background is hidden, so the limit lies somewhere between the
        // two distances.
        note.Transform.Position = MainCamera.Position + MainCamera.Forward * 5;
        Frames();
        Assert.Equal(0.5f, note.Transform.LocalScale.X, 3);
        Assert.True(bg.ActiveInScene);
        // The note faces the viewer, so its forward axis is opposite to that of the camera.
        Near(-MainCamera.Forward, note.Transform.Forward);
        note.Transform.Position = MainCamera.Position + MainCamera.Forward * 12;
        Frames();
        Assert.False(bg.ActiveInScene);

        Note3DCom.Get.SetNote3DVisable(false);
        // Passing hidden: true includes colliders below inactive objects. It is needed because the
        // background has just become inactive with the distance.
        Assert.All(note.Object.AllBelow<Collider>(hidden: true), static c => Assert.False(c.Enabled));
        // Unlocking a note while notes are switched off must not bring its colliders back. They
        // return only when notes are made visible again.
        note.SetIsLock(false);
        Assert.All(note.Object.AllBelow<Collider>(hidden: true), static c => Assert.False(c.Enabled));
        Note3DCom.Get.SetNote3DVisable(true);
        Assert.All(note.Object.AllBelow<Collider>(hidden: true), static c => Assert.True(c.Enabled));
    });

    [Fact]
    public void A_new_locator_leaves_a_composed_shot_alone() => Run(() =>
    {
        Send(Method.SetViewMode, new SetViewMode { Mode = SetViewMode.Types.ViewMode.Camera });
        Frames(2);
        var place = LayerCom.Get.cameraMain.Transform.Position;
        Send(Method.OperLocator, new OperLocator());
        Frames(60);
        // The position is read before the view mode is set back, since that may move the camera.
        // The assertions come after it, so a failing one cannot skip the reset.
        var after = LayerCom.Get.cameraMain.Transform.Position;
        Send(Method.SetViewMode, new SetViewMode());
        Frames();
        Assert.Single(All<ArchiveLocator>());
        Near(place, after);
    });

    [Fact]
    public void A_note_keeps_its_title_if_its_record_has_none() => Run(() =>
    {
        var note = Node<ArchiveNote3D>(AssetsCom.Get.AddNote3D());
        note.EditInfo("light", "from the left");
        var record = note.Archive();
        // An empty Note3DExt has empty strings for both title and text. The two are treated
        // differently: an empty title keeps "light", while an empty text replaces "from the left".
        record.Ext = Any.Pack(new Note3DExt());
        note.Unpack(record);
        Assert.Equal(("light", ""), (note.noteTitle, note.noteText));
    });

    [Fact]
    public void Selecting_a_note_restores_its_saved_view() => Run(() =>
    {
        var note = AddNote("first", "text");
        // The saved view differs from the one the note was made in, so arriving there later proves
        // that the values came from the file.
        note.cameraPos = new(1, 2, 3);
        note.camRotation = Maths.FromEuler(new(10, 20, 30));
        Save(File());
        Load(File());
        Send(Method.SetCamera, new SetCamera { Id = "c_0" });
        Frames();
        // The variable still refers to the note from before loading, so it has to be looked up
        // again. Single also shows that loading did not leave two notes.
        note = All<ArchiveNote3D>().Single();
        Assert.Equal(("first", "text"), (note.noteTitle, note.noteText));
        Near(new(10, 20, 30), Maths.ToEuler(note.camRotation));
        SendOperation(OperNote3D.Types.OperType.Select, note.index);
        Near(new(1, 2, 3), MainCamera.Position);
        Near(new(10, 20, 30), MainCamera.Euler);
    });

    /// <summary>
    /// The first flag chooses whether the view is taken back by UndoCamera or by a plain Undo, the
    /// second whether the note is read by a tap or by a command. The combination of both is not
    /// among the cases.
    /// </summary>
    [Theory]
    [InlineData(false, false)]
    [InlineData(false, true)]
    [InlineData(true, false)]
    public void The_picture_of_a_shot_camera_comes_back_after_a_note_was_read_in_it(bool byViewUndo, bool byTap) => Run(() =>
    {
        var note = AddNote("first", "text");
        Frames(60);
        note.cameraPos = new(1, 2, 3);
        Send(Method.SetViewMode, new SetViewMode
        {
            Mode = SetViewMode.Types.ViewMode.Camera,
            MixedStartPos = new(),
            MixedViewSize = new() { Width = 320, Height = 200 },
        });
        Frames(2);
        var camera = CameraCom.Get.Current!;
        // The title edit that follows is the oldest of the undo steps this test counts on, and the
        // original title shows at the end whether it was taken back.
        var title = note.noteTitle;
        SendOperation(OperNote3D.Types.OperType.Edit, note.index, "second");
        MainCamera.Position += Vector3.UnitX;   // composed by looking around, which is no edit
        CameraCom.Get.UpdateArchiveCameraPos();
        Frames(2);
        // The whole matrix is kept because both the position and the direction of the composed
        // picture are compared later.
        var composed = MainCamera.LocalToWorld;
        if (byTap)
        {
            InputCom.Get.SelectTargetObject(note.Get<GoEntity>()!, startOpt: true, isSendSelectEvt: true);
            Frames(60);
        }
        else SendOperation(OperNote3D.Types.OperType.Select, note.index);
        Near(new(1, 2, 3), MainCamera.Position);
        // Moving the note and reporting it puts a newer step on top of the jump to the note's
        // view. From newest to oldest the steps are now the move, the view and the title edit.
        note.Transform.Position += Vector3.UnitY;
        Tovix3.Native.EngineChangeCom.Get.Report();
        Frames(2);

        Undo();
        Near(new(1, 2, 3), MainCamera.Position);   // Only the last edit is taken back.
        if (byViewUndo) OperStackCom.Get.UndoCamera();
        else Undo();
        Frames(30);
        Near(composed.Translation, MainCamera.Position);
        Near(composed.Translation, camera.ViewTransform.Position);
        // TransformNormal leaves the translation out, so this turns the local Z axis into the
        // direction in which the composed picture looked.
        Near(Vector3.TransformNormal(Vector3.UnitZ, composed), MainCamera.Forward);
        // The title is still the edited one, so taking back the view did not also use up the step
        // below it.
        Assert.NotEqual(title, note.noteTitle);
        Undo();
        Assert.Equal(title, note.noteTitle);   // after view undo, too, each undo takes something back
        Send(Method.SetViewMode, new SetViewMode());
        Frames(2);
    });

    [Fact]
    public void An_undo_right_after_the_tap_on_a_note_takes_back_only_the_view() => Run(() =>
    {
        var note = AddNote("first", "text");
        Frames(60);
        var view = MainCamera.Position;
        note.cameraPos = new(1, 2, 3);
        // No frame passes between the tap and the undo, so the view is taken back before the
        // camera had time to arrive. The undo must neither miss that step and remove the note
        // instead, nor let the camera travel on to (1, 2, 3).
        InputCom.Get.SelectTargetObject(note.Get<GoEntity>()!, startOpt: true, isSendSelectEvt: true);
        Undo();
        Frames(60);
        Assert.True(note.Alive());
        Near(view, MainCamera.Position);
        Redo();
        Frames(60);
        Near(new(1, 2, 3), MainCamera.Position);
    });

    [Fact]
    public void A_command_for_an_unknown_note_does_not_affect_the_current_one() => Run(() =>
    {
        var note = AddNote("first", "text");
        SendOperation(OperNote3D.Types.OperType.Edit, 999, "wrong");
        SendOperation(OperNote3D.Types.OperType.Del, 999);
        Assert.Equal("first", note.noteTitle);
        // The title is left empty in this command, and an edit with an empty title keeps the old
        // one, so only the text changes.
        SendOperation(OperNote3D.Types.OperType.Edit, 0, text: "changed");   // index 0 means the current note
        Assert.Equal(("first", "changed"), (note.noteTitle, note.noteText));
        SendOperation(OperNote3D.Types.OperType.Del, note.index);
        // With the only note deleted there is no current one. The edit must then do nothing, and
        // in particular not create a note.
        SendOperation(OperNote3D.Types.OperType.Edit, 0, "gone");
        Assert.Empty(All<ArchiveNote3D>());
    });
}
