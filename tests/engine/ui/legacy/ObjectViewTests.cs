/*
 * Drives the object toolbars of the lab scene through simulated taps and checks the archive nodes,
 * messages and panels that result. Most tests start with Open, which loads the "object-views" lab,
 * taps the button for one kind of object and returns the single ObjectView that appears. They then
 * tap toolbar captions and compare node state, while the two download tests call ReplaceableView
 * directly and step the stage until a file or tip arrives. The scene is kept in a static field, so
 * Open must run before a test uses it.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

public sealed class ObjectViewTests : LegacyViewTest
{
    /// <summary>
    /// Filled by Open and read afterwards by the failed download test to listen for tips; it stays
    /// null until Open has run.
    /// </summary>
    static LabScene lab = null!;

    /// <summary>Opens the lab's toolbar for one kind of object, with such an object selected.</summary>
    static ObjectView Open(string kind)
    {
        lab = Lab.Open("object-views");
        Settle();
        Tap(lab, kind);
        return Assert.Single(SceneObject.All<ObjectView>());
    }

    [Theory]
    [InlineData("Figure", NodeType.Actor), InlineData("Group", NodeType.Group), InlineData("Locator", NodeType.Locator)]
    [InlineData("Note", NodeType.Note3D), InlineData("Path", NodeType.Path), InlineData("Image", NodeType.Quad)]
    [InlineData("Scene", NodeType.Scene), InlineData("Effect", NodeType.Prop)]
    public void A_toolbar_deletes_the_selected_object_and_then_does_nothing(string kind, NodeType type) => Run(() =>
    {
        var view = Open(kind);
        var node = ArchiveCom.SelectedNode!;
        Assert.Equal(type, node.nodeType);
        Tap(view, "删除");
        Assert.False(node.Alive());
        // Copied into an array after the deletion, so that the comparison below is made against a
        // fixed list. Tapping the remaining buttons without a selected object must neither add nor
        // remove a node.
        var remaining = All<ArchiveBase>().ToArray();
        foreach (var button in Controls<PushButton>(view)) Tap(button);
        Assert.Equal(remaining, All<ArchiveBase>());
    });

    [Fact]
    public void The_group_toolbar_aligns_the_members() => Run(() =>
    {
        Tap(Open("Group"), "Y对齐");
        Assert.Single(All<ArchiveGroup>().Single().members.Select(static member => member.Transform.Position.Y).Distinct());
    });

    [Fact]
    public void The_note_toolbar_writes_both_texts_and_ends_the_edit() => Run(() =>
    {
        var view = Open("Note");
        Tap(view, "编辑");
        var fields = view.Object.AllBelow<TextInput>();
        fields[0].Text = "7";
        fields[1].Text = "light from here";
        Tap(view, "确认");
        var note = All<ArchiveNote3D>().Single();
        Assert.Equal(("7", "light from here", false), (note.noteTitle, note.noteText, Controls<Toggle>(view, "编辑")[0].IsOn));
    });

    [Fact]
    public void The_path_toolbar_adds_and_takes_back_points() => Run(() =>
    {
        var view = Open("Path");
        var path = All<ArchivePath>().Single();
        Tap(view, "加点");
        // Three taps at different widths give seven points, and one step back takes three of them
        // away, 7 to 4. A step is therefore larger than a single point.
        foreach (var x in (float[])[0.3f, 0.42f, 0.6f])
        {
            Ui.Tap(Screen.Size * new Vector2(x, 0.08f));
            Settle();
        }
        Assert.Equal(7, path.Points.Count);
        Tap(view, "回退");
        Assert.Equal(4, path.Points.Count);
        Tap(view, "完成");
        Assert.False(path.IsDrawing);
        Tap(view, "编辑");
        Assert.True(path.EditEnable);
        Tap(view, "完成");
        Assert.False(Controls<Toggle>(view, "编辑")[0].IsOn);
    });

    [Fact]
    public void The_prop_toolbar_moves_a_selected_image_to_a_layer() => Run(() =>
    {
        var view = Open("Image layers");
        Tap(view, "面片图层");
        Tap(view, "后景3D");
        var report = WaitFor<ModifyQuad>(Method.ModifyQuad);
        Assert.Equal((true, false), (report.Is3D, report.IsTop));
    });

    [Fact]
    public void The_figure_toolbar_copies_and_hides_and_takes_its_constraints_with_it() => Run(() =>
    {
        var view = Open("Figure");
        Tap(view, "复制");
        Assert.Equal(2, All<ArchiveActor>().Count());
        // Read after the copy, so the node that must turn inactive is whichever one the copy left
        // selected.
        var selected = ArchiveCom.SelectedNode!;
        Tap(view, "显示隐藏");
        Assert.False(selected.Object.Active);
        Tap(view, "约束");
        Assert.Single(SceneObject.All<ConstraintPanel>());
        view.OnHide();
        Frames();
        Assert.Empty(SceneObject.All<ConstraintPanel>());
    });

    [Theory, InlineData(true), InlineData(false)]
    public void A_download_replaces_the_prop_even_if_another_is_selected_meanwhile(bool isStillSelected) => Run(() =>
    {
        Open("Prop");
        var chair = All<ArchiveProp>().Single();
        var other = AddProp("pro/table", Vector3.UnitX);
        Select(chair);
        // The record is indexed on the next line, so the dictionary must have been filled with
        // this key first.
        Stage.StepUntil(static () => DataModel.Instance.uriDict.ContainsKey("pro/handheld/ball"));
        var record = DataModel.Instance.uriDict["pro/handheld/ball"];
        var cached = PathTools.GetFileCache(record.uri);
        // Without the cached file the replacement has to wait for a download, which leaves time to
        // change the selection before it arrives.
        PathTools.DeleteFile(cached);
        ReplaceableView.OnReplaceObject(record);
        if (!isStillSelected) InputCom.Get.SelectTargetObject(other.Get<VuVOD.GoEntity>()!, startOpt: true, isSendSelectEvt: true);
        Stage.StepUntil(() => System.IO.File.Exists(cached));
        Settle();
        // The chair is replaced in both cases, because the target is the object selected at the
        // time of the request. With false, the table must also survive and remain selected.
        Assert.Equal((false, true, !isStillSelected), (chair.Alive(), other.Alive(), ArchiveCom.SelectedNode == other));
    });

    [Fact]
    public void A_failed_download_replaces_nothing() => Run(() =>
    {
        Open("Prop");
        var sent = Commands<ReplaceObject>(Method.ReplaceObject);
        var isTipCleared = false;
        // An animated empty tip marks the end of the failed attempt. Each tip overwrites the flag,
        // so an earlier text does not stop the wait.
        lab.Listen(UIEvent.SHOW_TIPS, (text, isAnimated) => isTipCleared = text == "" && isAnimated);
        LoggedErrors.Expect("下载失败");
        ReplaceableView.OnReplaceObject(new() { uri = "pro/nowhere.txb", file_name = "nowhere" });
        Stage.StepUntil(() => isTipCleared);
        Settle();
        Assert.Empty(sent);
    });
}
