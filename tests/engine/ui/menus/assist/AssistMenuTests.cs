/*
 * Drives the rows of the assist tools: clip planes, masks, notes, paths and locators. Tests start
 * through RunInTools, which clears the selection and opens the tool row, so names in a test are
 * tapped from there downwards. Most tests then compare three things: what the row shows, which
 * objects the scene holds, and what undo and redo leave. Some commands are sent directly with
 * Send, as a host would, to change the camera or an object behind the open row.
 */
using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

/// <summary>The rows of the assist tools.</summary>
public sealed class AssistMenuTests : MenuTest
{
    /// <summary>
    /// Deselecting comes first because the bottom bar depends on the selected type, and 辅助工具 is
    /// looked up in the rows shown without a selection.
    /// </summary>
    static void RunInTools(Action test) => Run(() =>
    {
        Deselect();
        Tap("辅助工具");
        test();
    });

    /// <summary>
    /// Button takes the deepest row that has the name, so a tool whose name also occurs further
    /// down is looked up in row 1 only.
    /// </summary>
    static void TapTool(string name) => Tap(Button(name, BottomRow(1)));

    /// <summary>
    /// Each x is a fraction of the screen width, at half the height: 0.3 taps 30 % from the left
    /// edge.
    /// </summary>
    static void TapGround(params float[] xs)
    {
        foreach (var x in xs)
        {
            Ui.Tap(Screen.Size * new System.Numerics.Vector2(x, 0.5f));
            Frames(30);   // Not a double tap.
        }
    }

    [Fact]
    public void The_rows_are_as_approved() => RunInTools(() =>
    {
        foreach (var branch in new[] { "遮罩门", "3D注解", "辅助控制", "路径", "定位器" }) TapAndRecord(branch);
        // Tapped through TapTool, which records nothing, so its row is recorded by hand.
        TapTool("视图");
        Record("视图: bottom row 3", BottomRow(3));
        foreach (var branch in new[] { "截面", "快捷", "快捷视图", "历史视图", "框显视图" }) TapAndRecord(branch);
        AssertApproved(nameof(BottomMenuAssistInfo));
    });

    [Fact]
    public void The_clip_and_mask_rows_follow_the_camera_that_is_looked_through() => RunInTools(() =>
    {
        // Camera 1 gets its own near plane before it is looked through. The row is already open
        // then, so 42 can appear only if the row refreshes when the camera changes.
        var shot = CameraCom.FindByIndex(1)!;
        shot.cameraNode.Near = 42;
        TapTool("视图");
        Tap("截面");
        Send(Method.SetCamera, new SetCamera { Id = "c_1" });
        Settle();
        Assert.Equal("42", TextOf("近截面"));
        Tap("重置");
        Assert.True(shot.cameraNode is { Near: 0, Far: 100 });
        Assert.Equal("0", TextOf("近截面"));

        shot.OnSetHollowOutMask(true, 2, 3, 50);
        Tap("遮罩门");
        Assert.True(IsOn("纵向") && IsOn("7:5"));
        // The orientation stays upright, so the ratio 16:9 is stored turned: W 9 and H 16.
        Tap("16:9");
        Assert.True(shot.Mask is { W: 9, H: 16 });
        Send(Method.SetCamera, new SetCamera { Id = "c_0" });
        Settle();
        Assert.True(IsOn("正方形") && !IsOn("横向"));
    });

    [Fact]
    public void The_window_of_a_mask_is_as_large_as_the_view_allows() => RunInTools(() =>
    {
        Tap("遮罩门", "关");
        var mask = LayerCom.Get.layers!.hollowOutImage.Texture!.Read();
        // The window is a centred square as high as the texture. At 1600 × 900 the margin is 350:
        // pixel 351 lies inside and is clear, pixel 348 lies outside and is covered. Row 0 is
        // sampled to prove that the window reaches the edge.
        var margin = (mask.Width - mask.Height) / 2;
        Assert.Equal(0, mask[margin + 1, 0].W);
        Assert.Equal(0.85f, mask[margin - 2, 0].W, 0.01f);
    });

    [Fact]
    public void A_number_is_not_typed_for_the_camera_that_a_host_chooses_meanwhile() => RunInTools(() =>
    {
        var shot = CameraCom.FindByIndex(1)!;
        shot.cameraNode.Near = 42;
        TapTool("视图");
        Tap("截面");
        // The number stays unconfirmed while the camera changes. Enter then must not write 30 into
        // camera 1, which keeps its 42.
        BeginTyping("近截面", "30");
        Send(Method.SetCamera, new SetCamera { Id = "c_1" });
        Settle();
        Ui.Key(Key.Enter);
        Settle();
        Assert.Equal((42, "42"), (shot.cameraNode.Near, TextOf("近截面")));
    });

    /// <summary>
    /// The text field of the note row, told from number inputs by not lying inside a button. It is
    /// searched anew at each use, so it stays right after the row is rebuilt; Single throws if
    /// there is none or more than one.
    /// </summary>
    static TextInput Field =>
        BottomRow(3)!.Object.AllBelow<TextInput>().Single(static input => input.Object.Above<CommonButton>() == null);

    [Fact]
    public void Notes_are_created_edited_chosen_and_deleted() => RunInTools(() =>
    {
        Tap("3D注解");
        Assert.True(IsDisabled("删除注解"));
        // The second new note is the chosen one, so the typed text belongs to 注解2 and the first
        // note stays empty.
        Tap("新建注解", "新建注解");
        Ui.Tap(((RectNode)Field.Transform).Middle());
        Ui.Type("key light");
        Ui.Key(Key.Enter);
        Settle();
        Assert.Equal(["", "key light"], SceneObject.All<ArchiveNote3D>().OrderBy(static n => n.noteTitle).Select(static n => n.noteText));
        Tap("注解1");
        Assert.Equal("", Field.Text);
        Tap("删除注解");
        Assert.Equal(["注解2"], Captions(BottomRow(4)));
        Assert.Equal("key light", Field.Text);

        Ui.Tap(((RectNode)Field.Transform).Middle());
        // A single Backspace empties the nine characters, so the tap must have selected the whole
        // text.
        Ui.Key(Key.Backspace);
        Ui.Key(Key.Enter);
        Settle();
        Assert.Equal("", Field.Text);
        OperStackCom.Get.Undo();
        Settle();
        Assert.Equal("key light", Field.Text);
    });

    [Fact]
    public void The_row_shows_the_note_that_is_selected_in_the_scene_or_was_chosen_since() => RunInTools(() =>
    {
        Tap("3D注解", "新建注解", "新建注解");
        var notes = SceneObject.All<ArchiveNote3D>().OrderBy(static n => n.noteTitle).ToArray();
        // Two rounds, because selecting the same note again must win over the list choice made in
        // between, and not be ignored as already known.
        for (var i = 0; i < 2; i++)
        {
            Select(notes[0]);   // again after the other one was chosen in the list
            Assert.True(IsOn("注解1"));
            Tap("注解2");
            Frames(60);
            Assert.True(IsOn("注解2"));
        }
        Select(notes[0]);
        Tap("新建注解");
        Ui.Tap(((RectNode)Field.Transform).Middle());
        Ui.Type("new");
        Ui.Key(Key.Enter);
        Settle();
        Assert.Equal(["", "", "new"], SceneObject.All<ArchiveNote3D>().OrderBy(static n => n.noteTitle).Select(static n => n.noteText));
        Select(notes[0]);
        Tap("删除注解");
        Assert.Equal(["注解2", "注解3"], Captions(BottomRow(4)));
    });

    [Fact]
    public void The_title_of_a_note_is_shown_with_its_slash() => RunInTools(() =>
    {
        Tap("3D注解", "新建注解", "新建注解");
        var note = SceneObject.All<ArchiveNote3D>().Single(static note => note.noteTitle == "1");
        Send(Method.OperNote3D, new OperNote3D { OperType = OperNote3D.Types.OperType.Edit, NoteIndex = note.index, Title = "1/2" });
        Settle();
        // The slash of the title appears as a full-width slash in the caption, and the button is
        // found only by that form.
        Tap("注解2", "注解1／2", "注解2");
        Assert.Equal(["注解1／2", "注解2"], Captions(BottomRow(4)));
    });

    [Fact]
    public void The_row_shows_a_note_that_undo_or_redo_brings_back() => RunInTools(() =>
    {
        Tap("3D注解", "新建注解", "新建注解");
        OperStackCom.Get.Undo();
        Settle();
        // Undo removes the second note and the choice falls back to the first; redo must choose
        // the returning note again.
        Assert.True(IsOn("注解1"));
        OperStackCom.Get.Redo();
        Settle();
        Assert.True(IsOn("注解2"));
        Tap("注解1", "删除注解");
        OperStackCom.Get.Undo();
        Settle();
        Assert.True(IsOn("注解1"));
    });

    [Fact]
    public void The_view_that_choosing_a_note_has_replaced_can_be_restored() => RunInTools(() =>
    {
        Tap("3D注解", "新建注解", "新建注解");
        Frames(60);
        var view = InputCom.Get.curCameraTran;
        // The view is moved by hand and reported to the archive, so that UndoCamera has this place
        // to return to. The waits of 60 frames let the moves of the view end before positions are
        // compared.
        var shot = view.Position = new(3, 2, 1);
        CameraCom.Get.UpdateArchiveCameraPos();
        Tap("注解1");
        Frames(60);
        Assert.NotEqual(shot, view.Position);
        OperStackCom.Get.UndoCamera();
        Frames(60);
        Near(shot, view.Position);
    });

    [Fact]
    public void A_path_is_drawn_until_it_is_finished_or_its_row_closes() => RunInTools(() =>
    {
        Tap("路径", "新建路径");
        TapGround(0.3f, 0.5f, 0.7f);
        var path = Assert.Single(SceneObject.All<ArchivePath>());
        // Three taps make 7 points and two make 4, so each tap after the first adds three.
        Assert.Equal(7, path.Points.Count);
        Tap("撤回", "完成");
        TapGround(0.8f);
        Assert.Equal(4, path.Points.Count);
        Assert.Equal(["路径0"], Captions(BottomRow(4)));

        Tap("新建路径");
        // Changing the tool closes the row while the new path is still empty; that path must
        // vanish and leave just the finished one.
        TapTool("定位器");
        Assert.Same(path, Assert.Single(SceneObject.All<ArchivePath>()));
    });

    [Fact]
    public void Undoing_a_path_leaves_the_edit_before_it() => RunInTools(() =>
    {
        Tap("定位器", "新建定位");
        Deselect();
        Tap("辅助工具", "路径", "新建路径");
        TapGround(0.3f, 0.5f);
        Tap("完成");
        for (var steps = 0; SceneObject.All<ArchivePath>().Any(); steps++)
        {
            // Checked before each undo, so a fourth undo fails here instead of going on to take
            // the locator.
            Assert.InRange(steps, 0, 2);   // the two points and the path
            Undo();
        }
        Assert.Single(SceneObject.All<ArchiveLocator>());
    });

    [Fact]
    public void A_path_without_points_is_no_undo_step_and_undoing_its_first_point_lets_drawing_go_on() => RunInTools(() =>
    {
        Tap("定位器", "新建定位");
        Deselect();
        Tap("辅助工具", "路径", "新建路径", "完成");
        // The path finished without points must have left no step, so this undo reaches the
        // locator. Redo brings it back for the second half.
        Undo();
        Assert.Empty(SceneObject.All<ArchiveLocator>());
        Redo();

        Tap("新建路径");
        TapGround(0.3f);
        Undo();
        Assert.Single(SceneObject.All<ArchiveLocator>());
        TapGround(0.4f, 0.6f);
        Assert.Equal(4, Assert.Single(SceneObject.All<ArchivePath>()).Points.Count);
    });

    [Fact]
    public void Undo_before_the_first_point_takes_the_path_and_not_the_edit_before_it() => RunInTools(() =>
    {
        Tap("定位器", "新建定位");
        Deselect();
        Tap("辅助工具", "路径", "新建路径");
        Undo();
        Assert.Empty(SceneObject.All<ArchivePath>());
        Tap("新建路径");
        TapGround(0.3f);
        Undo();
        // The first undo takes the point and the second the path. Only a third may reach the
        // locator that was made earlier.
        Undo();   // the point, then the path
        Assert.Empty(SceneObject.All<ArchivePath>());
        Assert.Single(SceneObject.All<ArchiveLocator>());
        Undo();
        Assert.Empty(SceneObject.All<ArchiveLocator>());
    });

    [Fact]
    public void Undoing_the_second_point_takes_the_gizmo_off_it_and_drawing_goes_on() => RunInTools(() =>
    {
        Tap("路径", "新建路径");
        TapGround(0.3f, 0.5f);
        // The gizmo sits on the newest point. If it kept its target after the undo, it would hold
        // on to a point that is gone.
        Assert.NotNull(ModelSublineCom.Get.targetObj);
        Undo();
        Assert.Null(ModelSublineCom.Get.targetObj);
        TapGround(0.6f);
        Assert.Equal(4, Assert.Single(SceneObject.All<ArchivePath>()).Points.Count);
    });

    [Fact]
    public void Locators_are_added_one_after_the_other_and_can_be_selected_from_the_list() => RunInTools(() =>
    {
        Tap("定位器", "新建定位", "新建定位");
        Assert.Equal(["定位器0", "定位器1"], Captions(BottomRow(4)));
        // Clears the selection that creating a locator leaves, so the one found at the end comes
        // from the list entry.
        Deselect();
        Tap("辅助工具", "定位器", "定位器0");
        Assert.IsType<ArchiveLocator>(Assert.Single(ObjSelectCom.Get.Selected).archiveBase);
    });

    [Fact]
    public void Locators_keep_their_order_when_one_is_deleted() => RunInTools(() =>
    {
        Tap("定位器", "新建定位", "新建定位", "新建定位", "新建定位");
        var locators = All<ArchiveLocator>().OrderBy(static locator => locator.index).ToList();
        // Deletes the first of four, so that three remain, enough to show a changed order.
        Send(Method.OperLocator, new OperLocator { OperType = OperLocator.Types.OperType.Del, Index = locators[0].index });
        locators.RemoveAt(0);
        Settle();
        Assert.Equal(locators.Select(static locator => locator.index), LocatorCom.Get.GetNodes().Select(static node => node.Object));
    });
}
