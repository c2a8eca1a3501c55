/*
 * Drives material editing through messages and checks what reaches the renderers, the stored
 * profiles and the handles of the rig. Most tests start with AddAndEdit, which adds a figure and
 * opens the edit with GetMaterialData, and then change a named profile through Set. Both helpers
 * let frames pass after sending, so the assertions see the finished result. A profile can be
 * changed without being worn; the key Profile puts it on.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

public sealed class MaterialTests : FigureTest
{
    static Renderer Part(ArchiveActor actor, string name) => TovixUtils.FindDeepChild(actor.Transform, name)!.Get<Renderer>()!;

    /// <summary>
    /// GetMaterialData has to come before a call of Set, because it opens the edit for the figure
    /// with this index.
    /// </summary>
    static ArchiveActor AddAndEdit()
    {
        var actor = AddActor();
        Send(Method.GetMaterialData, new GetMaterialData { Index = actor.index });
        Frames();
        return actor;
    }

    /// <summary>
    /// With an empty part the setting is meant for the whole figure: Metallic sent that way also
    /// reaches the hair. A part name limits it to that part.
    /// </summary>
    static void Set(string profile, MaterialKeyValue setting, string part = "")
    {
        Send(Method.MaterialOperation, new MaterialOperation { ProfilelName = profile, PartName = part, OperKeyValue = setting });
        Frames();
    }

    /// <summary>
    /// The same parameter has another property name in each family. A shader without editable
    /// parameters gives an empty list and null names instead of an exception.
    /// </summary>
    [Theory]
    [InlineData("Lit", 6, "_BaseMap", "_Metallic")]
    [InlineData("Tovix/Lit", 11, "_BaseTexture", "_Metallic_intensity")]
    [InlineData("Tovix/Skin", 6, "_BaseTexture", "_Metallic")]
    [InlineData("Tovix/Toon", 6, "_BaseMap", "_Metallic")]
    [InlineData("Tovix/Normal", 0, null, null)]
    public void Each_shader_family_names_its_properties(string shader, int count, string? texture, string? metallic) => Run(() =>
    {
        var material = new Material(shader);
        Assert.Equal(count, ShaderUtils.GetEditAbleParmeters(material).Count);
        Assert.Equal(texture, ShaderUtils.GetShaderProprety(material, EditAbleParmeter.MainTexture));
        Assert.Equal(metallic, ShaderUtils.GetShaderProprety(material, EditAbleParmeter.Metallic));
    });

    [Fact]
    public void Edits_of_another_profile_wait_until_it_is_applied_and_then_survive_copying_and_saving() => Run(() =>
    {
        var mira = AddAndEdit();
        Set("clay", new() { Key = MaterialKeys.UvScale, FloatValue = 2 }, "上衣");
        Set("clay", new() { Key = MaterialKeys.Metallic, FloatValue = 0.5f });
        // Two settings are stored in "clay" by now, but the figure does not wear it, so the
        // renderer must still be untouched.
        Assert.True(Part(mira, "Top").Overrides.IsEmpty);
        Set("clay", new() { Key = MaterialKeys.Profile });
        // Copying comes after the profile is put on and before the reload, so the checks below
        // cover both the original and its copy as loaded from the save.
        AssetsCom.Get.CopyAsset(mira);
        SaveAndReload();
        Assert.Equal(2, All<ArchiveActor>().Count());
        Assert.All(All<ArchiveActor>(), static actor =>
        {
            Assert.Equal("mira_clay_top", Part(actor, "Top").Materials[0].Name);
            Assert.Equal(new Vector2(2), Part(actor, "Top").Materials[0].MainScale);
            // The scale was set for one part, so the hair keeps 1, while the metallic value
            // without a part name must have arrived there.
            Assert.Equal(Vector2.One, Part(actor, "Hair").Materials[0].MainScale);
            Assert.True(Part(actor, "Hair").Overrides.Has("_Metallic"));
        });
    });

    [Fact]
    public void An_edit_of_a_profile_that_is_not_worn_is_an_undo_step() => Run(() =>
    {
        var mira = AddAndEdit();
        Frames(5);
        Set("clay", new() { Key = MaterialKeys.UvScale, FloatValue = 2 }, "上衣");
        Frames(5);
        Assert.Equal(2, Scale());
        Undo();
        Assert.Equal(1, Scale());

        // Single throws if an entry is missing or doubled, so after the undo the setting must
        // still be there exactly once, with 1 instead of 2.
        float Scale() => mira.matprofiles!.Single(static profile => profile.ProfileName == "clay")
            .PartDatas.Single(static part => part.PartName == "上衣")
            .KeyValue.Single(static setting => setting.Key == MaterialKeys.UvScale).FloatValue;
    });

    [Fact]
    public void A_profile_applied_under_a_substitute_appears_when_that_is_taken_off() => Run(() =>
    {
        var mira = AddAndEdit();
        MaterialCom.Get.ChangeMat(mira.index, new("Lit", "first"));
        // The second substitute goes on top of the first. One RestoreOriginMat must then lead
        // straight to the material of the profile, not back to "first".
        MaterialCom.Get.ChangeMat(mira.index, new("Lit", "second"));
        Set("clay", new() { Key = MaterialKeys.Profile });
        Assert.Equal("second", Part(mira, "Top").Materials[0].Name);
        MaterialCom.Get.RestoreOriginMat(mira.index);
        Assert.Equal("mira_clay_top", Assert.Single(Part(mira, "Top").Materials).Name);
    });

    [Fact]
    public void The_round_handles_come_back_when_another_figure_is_selected() => Run(() =>
    {
        var first = AddActor();
        Select(first);
        Send(Method.GetMaterialData, new GetMaterialData { Index = first.index });
        Frames();
        Assert.True(first.rig.AreHandlesHidden);
        // Selecting a newly added figure takes the selection from the first one, so that selecting
        // the first again is a real change.
        Select(AddActor());
        Select(first);
        Assert.False(first.rig.AreHandlesHidden);
    });

    [Fact]
    public void No_handle_or_bone_comes_back_during_the_edit_with_an_undo_or_an_export() => Run(() =>
    {
        var mira = AddActor();
        Select(mira);
        Frames(20);
        ObjSelectCom.Get.ClearAndAddSelectEntity(mira.rig.ikDict[IKtype.LeftHand].Transform, ObjType.IK, startOpt: true);
        Frames(2);
        Send(Method.EditCurSelectNodes, new EditCurSelectNodes { OperType = EditCurSelectNodes.Types.OperType.SetActive });
        Frames(2);
        // Something must be visible before the edit, or the later comparisons with (null, 0) would
        // prove nothing. Shown pairs the bone point found at the right hand's place on the screen
        // with the number of bones whose mesh renderer is enabled.
        Assert.NotEqual((null, 0), Shown());
        Send(Method.GetMaterialData, new GetMaterialData { Index = mira.index });
        Frames();
        Assert.Equal((null, 0), Shown());
        OperStackCom.Get.Undo();
        Frames(2);
        Assert.Equal((null, 0), Shown());
        // The handle counts as active although nothing is shown: the undo has to restore this
        // state without making anything visible during the edit.
        Assert.True(mira.rig.ikDict[IKtype.LeftHand].active);
        OptModelIkCom.Get.SetActive(false);   // as an export does
        OptModelIkCom.Get.SetActive(true);
        Assert.Equal((null, 0), Shown());

        (BonePoint? Handle, int Bones) Shown() => (
            OptModelIkCom.Get.GetNearestBone(LayerCom.Get.mainCamera.ToPixel(mira.rig.fkNodes[BonePath.RightHand].Position).AsVector2()),
            mira.rig.fk.bonesInfo.Count(static bone => bone.Get<MeshRenderer>() is { Enabled: true }));
    });

    [Fact]
    public void A_replacement_wears_its_own_version_of_the_profile() => Run(() =>
    {
        Select(AddAndEdit());
        Set("clay", new() { Key = MaterialKeys.Profile });
        Send(Method.ReplaceObject, new ReplaceObject { Id = "tomo", Path = "ch/movable/tomo" });
        Frames(2);
        // The profile is carried over by its name, while the material comes from the new figure,
        // hence the prefix "tomo". Single also makes sure that the replaced figure is gone.
        Assert.Equal("tomo_clay_top", Part(All<ArchiveActor>().Single(), "Top").Materials[0].Name);
    });
}
