/*
 * Works the material and animation libraries through their buttons and popup lists, and reads the
 * results from the tips, the files on disk and the figure's clip. Choose opens a button's list and
 * taps an entry; the tips record the captions in the order of the taps. The animation test builds
 * on its own earlier steps, so their order must be kept.
 */
using RuruzAdi;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

public sealed class LibraryPanelTests : LegacyViewTest
{
    static string[] SavedFiles => [.. AnimModel.Instance.GetSavesList(isRefresh: true).Select(static file => file.Name)];

    [Fact]
    public void A_list_shows_its_title_and_the_chosen_entry_as_tips_and_closes_with_its_panel() => Run(() =>
    {
        var panel = Show<MaterialLibraryPanel>();
        Tap(panel, "随机材质");
        Choose(panel, "已购材质", "卡通包2");
        Assert.Equal(["卡通包1", "卡通包2", "卡通包1", "卡通包2"], PopupEntries);
        Assert.Equal(["随机材质", "已购材质", "卡通包2"], Tips);
        panel.OnHide();
        Assert.Null(Popup);
    });

    [Fact]
    public void The_animation_library_saves_reads_and_deletes_only_the_file_that_was_chosen() => Run(() =>
    {
        foreach (var file in AnimModel.Instance.GetSavesList(isRefresh: true)) file.Delete();
        var actor = AddActor();
        Select(actor);
        var ctrl = AnimationCtrl.GetAnimationCtrl(actor.Transform);
        ctrl.OnKeyFrame(Bone(actor, BonePath.Head), 3);
        var panel = Show<AnimLibraryPanel>();
        AnimModel.Instance.saveName = "nod";
        EventManager.Post(AnimateEvent.SAVE_ANIMATION);
        Choose(panel, "操作动画", "保存");
        Choose(panel, "操作动画", "删除");
        // Two saves under one name give two files, and deleting without a chosen file removes
        // neither.
        Assert.Equal(2, SavedFiles.Length);

        Choose(panel, "操作动画", "新建");
        Assert.Empty(AnimationFile.Collect(ctrl, actor.rig));
        Choose(panel, "自制动画", "nod.json");
        Assert.NotEmpty(AnimationFile.Collect(ctrl, actor.rig));

        panel.OnHide();
        panel.OnShow();
        Choose(panel, "操作动画", "删除");
        // Hiding the panel forgets the chosen file, so this deletion has no effect.
        Assert.Equal(2, SavedFiles.Length);

        Choose(panel, "自制动画", "nod.json");
        Tips.Clear();
        Choose(panel, "操作动画", "删除");
        Tap(Popup!, "删除");
        // The second tap on the entry adds only its caption: the choice ended with the deletion,
        // so the other file stays.
        Assert.Equal(["操作动画", "删除", "删除成功", "删除"], Tips);
        Assert.NotEqual("nod.json", Assert.Single(SavedFiles));
        AnimModel.Instance.GetSavesList(isRefresh: false)[0].Delete();
    });
}
