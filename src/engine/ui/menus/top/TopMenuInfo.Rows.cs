/*
 * Lays out the top bar's default buttons for each kind of selection. GetInfo takes a row from
 * FirstRow and passes each button through WithCurrentState, which swaps those for panels, lock,
 * visibility and the light for toggles with the live state, then through WithRootStyle. A swapped
 * button is a new one, so a state set here, such as Enabled, does not carry over to it. Clicks
 * return to OnBtnClick, which finds the action by label, so a label renamed here must be renamed
 * in both switches too.
 */
using Tovix3;

namespace RuruzAdi;

// The first row of the top bar for each kind of selection.
public sealed partial class TopMenuInfo
{
    /// <summary>
    /// Fills a slot that has no function, so that the buttons after it keep their places. Each read
    /// makes a new button.
    /// </summary>
    static ButtonParams Blank => Push(".").Disabled();

    /// <summary>
    /// Each row holds twelve buttons. In the rows for objects the shared ones keep their slots:
    /// group is second, copy third, lock fourth, visibility fifth, delete sixth, and the last three
    /// are the floating bar, restart and interface buttons. A path has nothing to replace, so a
    /// blank takes its first slot. "保存自制" is a branch for an actor, because OnSaveSelfDIY opens a
    /// further row there, but a push button for a prop, scene or quad, which are saved at once.
    /// Kinds without a case get an empty row.
    /// </summary>
    static ButtonParams[] FirstRow(ObjType type) => type switch
    {
        ObjType.None =>
        [
            Toggle("显示UI"), Choice("总览").Disabled(), Toggle("时间线"), Choice("图层").Disabled(),
            Toggle("大纲"), Toggle("通道盒"), Choice("保存分享").Disabled(), Choice("切换2D").Disabled(),
            Choice("."), Push("临时功能").Disabled(), Toggle(FloatLabel), Branch("新建重启"),
        ],
        ObjType.Actor =>
        [
            Push("替换角色").Enabled(), Push("打组").Enabled(), Branch("复制").Enabled(), Toggle(LockLabel),
            Toggle(VisibleLabel, true), Push("删除"), Branch("保存自制"), Toggle("控制面板"),
            Blank, Toggle(FloatLabel), Branch("新建重启"), Toggle("显示UI"),
        ],
        ObjType.Prop =>
        [
            Push("替换道具").Enabled(), Push("打组").Enabled(), Branch("复制").Enabled(), Toggle(LockLabel),
            Toggle(VisibleLabel).Enabled(), Push("删除"), Push("保存自制"), Branch("道具动画"),
            Blank, Toggle(FloatLabel), Branch("新建重启"), Toggle("显示UI"),
        ],
        ObjType.Scene =>
        [
            Push("替换场景").Disabled(), Push("打组").Enabled(), Branch("复制").Enabled(), Toggle(LockLabel).Enabled(),
            Toggle(VisibleLabel, true), Push("删除"), Push("保存自制").Enabled(), Push("注解开关").Disabled(),
            Blank, Toggle(FloatLabel), Branch("新建重启"), Toggle("显示UI"),
        ],
        ObjType.Quad =>
        [
            Push("替换面片").Disabled(), Push("打组").Enabled(), Branch("复制").Enabled(), Toggle(LockLabel).Enabled(),
            Toggle(VisibleLabel, true), Push("删除").Enabled(), Push("保存自制").Enabled(), Push("透视切换").Disabled(),
            Blank, Toggle(FloatLabel), Branch("新建重启"), Toggle("显示UI"),
        ],
        ObjType.Effect =>
        [
            Push("替换特效").Disabled(), Push("打组").Enabled(), Branch("复制").Disabled(), Toggle(LockLabel).Enabled(),
            Toggle(VisibleLabel, true), Push("删除").Disabled(), Branch("保存自制").Disabled(), Push("激活开关").Disabled(),
            Blank, Toggle(FloatLabel), Branch("新建重启"), Toggle("显示UI"),
        ],
        ObjType.Camera =>
        [
            Push("替换相机").Enabled(), Push("打组").Enabled(), Branch("复制").Enabled(), Toggle(LockLabel).Enabled(),
            Toggle(VisibleLabel, true), Push("删除"), Push("视图历史").Disabled(), Toggle(AlignLabel),
            Blank, Toggle(FloatLabel), Branch("新建重启"), Toggle("显示UI"),
        ],
        ObjType.Light =>
        [
            Push("替换灯光").Enabled(), Push("打组").Enabled(), Branch("复制").Enabled(), Toggle(LockLabel).Enabled(),
            Toggle(VisibleLabel, true), Push("删除"), Toggle("灯光开关", true), Toggle(AlignLabel),
            Push("."), Toggle(FloatLabel), Branch("新建重启"), Toggle("显示UI"),
        ],
        ObjType.Path =>
        [
            Blank, Push("打组").Enabled(), Branch("复制").Disabled(), Toggle(LockLabel).Enabled(),
            Toggle(VisibleLabel, true), Push("删除").Disabled(), Branch("保存自制").Disabled(), Push("修改路径").Disabled(),
            Blank, Toggle(FloatLabel), Branch("新建重启"), Toggle("显示UI"),
        ],
        ObjType.Locator =>
        [
            Blank, Push("打组").Enabled(), Branch("复制").Disabled(), Toggle(LockLabel).Enabled(),
            Toggle(VisibleLabel, true), Push("删除").Enabled(), Blank, Blank,
            Blank, Toggle(FloatLabel), Branch("新建重启"), Toggle("显示UI"),
        ],
        ObjType.Group =>
        [
            Blank, Push("打组").Enabled(), Branch("复制").Enabled(), Toggle(LockLabel).Enabled(),
            Toggle(VisibleLabel, true), Push("删除"), Branch("保存自制").Disabled(), Push("解组"),
            Blank, Toggle(FloatLabel), Branch("新建重启"), Toggle("显示UI"),
        ],
        ObjType.MultiSelect =>
        [
            Blank, Push("打组").Enabled(), Branch("复制").Enabled(), Toggle(LockLabel).Enabled(),
            Toggle(VisibleLabel, true), Push("删除").Enabled(), Blank, Blank,
            Blank, Toggle(FloatLabel), Branch("新建重启"), Toggle("显示UI"),
        ],
        _ => [],
    };
}
