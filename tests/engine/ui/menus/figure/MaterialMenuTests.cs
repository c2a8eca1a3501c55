/*
 * Drives the material menu of a selected figure by tapping captions, then checks the rows, the
 * highlights, the overrides on the renderer and the values that survive a reload. A test body runs
 * inside Run and first adds and selects a figure, because the menu works on the selection. The
 * captions in one Tap call are an ordered path: a later one is found in a row that earlier ones
 * opened.
 */
using Tovix.Platform;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

public sealed class MaterialMenuTests : MenuTest
{
    [Fact]
    public void The_rows_are_as_approved() => Run(() =>
    {
        Select(AddActor());
        // The first values shown are those of the part chosen last.
        Tap("材质", "自带", "彩色", "编辑", "局部材质", "皮肤", "材质");
        TapAndRecord("材质", "自带");
        foreach (var name in (string[])["彩色", "编辑", "整体材质", "贴图", "操作UV", "贴图选择", "光滑度", "局部材质", "上衣"]) TapAndRecord(name);
        AssertApproved("BottomMenuMaterialInfo");
    });

    [Fact]
    public void The_profiles_stay_listed_after_an_undo_of_an_earlier_edit() => Run(() =>
    {
        var mira = AddActor();
        Select(mira);
        Play("waving", actors: mira);
        Tap("材质", "自带");
        Undo();
        Settle();
        // The undo takes back the pose, not a material edit, and the row of profiles has to
        // outlive it.
        Assert.Contains("彩色", Captions(BottomRow(2)));
    });

    [Fact]
    public void The_profile_that_the_figure_wears_is_highlighted() => Run(() =>
    {
        Select(AddActor());
        Tap("材质", "自带", "彩色");
        Assert.True(IsOn("使用"));
        Tap("白模");
        Assert.False(IsOn("使用"));
        Tap("使用");
        Assert.True(IsOn("使用"));
        // The figure wears 彩色 again while 白模 stays the chosen entry, so the highlight goes out
        // until 彩色 is tapped.
        Undo();
        Assert.False(IsOn("使用"));
        Tap("彩色");
        Assert.True(IsOn("使用"));
    });

    [Fact]
    public void All_parts_together_show_the_values_of_the_part_chosen_last() => Run(() =>
    {
        Select(AddActor());
        Tap("材质", "自带", "彩色", "编辑", "局部材质", "上衣", "整体材质", "光滑度");
        // A field is addressed by its shown text, which starts with the current value; 0.2 must
        // therefore be the value of 上衣.
        Type("0.2/0/1", "0.7");
        var settings = MaterialCom.Get.GetActorData()![0].PartDatas.SelectMany(static part => part.KeyValue);
        Assert.All(settings.Where(static setting => setting.Key == "光滑度"), static setting => Assert.Equal(0.7f, setting.FloatValue));
    });

    [Fact]
    public void A_part_of_a_new_figure_is_edited_and_its_rows_show_the_values_after_loading() => Run(() =>
    {
        var mira = AddActor();
        Select(mira);
        Tap("材质", "自带", "彩色", "编辑", "局部材质", "上衣", "填充色");
        Assert.True(mira.rig.AreHandlesHidden);
        PickColor(0.6f, 0.5f);
        var overrides = TovixUtils.FindDeepChild(mira.Transform, "Top")!.Get<Renderer>()!.Overrides;
        Assert.True(overrides.Has("_BaseColor") && overrides.Has("_BaseMap"));
        Tap("贴图", "贴图选择", "原贴图");
        Assert.True(IsOn("原贴图") && !overrides.Has("_BaseMap"));
        Tap("tex_1", "操作UV");
        Type("1/0/100", "3");
        Tap("材质");
        Assert.False(mira.rig.AreHandlesHidden);

        SaveAndReload();
        // The figure is looked up anew, since mira belongs to the scene before the reload.
        Select(All<ArchiveActor>().Single());
        Tap("材质", "自带", "彩色", "编辑", "局部材质", "上衣", "贴图", "贴图选择");
        Assert.True(IsOn("tex_1"));
        Tap("操作UV");
        Assert.Equal("3", TextOf("3/0/100"));
    });
}
