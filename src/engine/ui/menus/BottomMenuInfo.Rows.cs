/*
 * Describes the rows of the bottom bar as data. FirstRow gives the buttons for a kind of
 * selection, and OnBtnClick matches their captions to open one of the further rows built here. Row
 * ties a set of buttons to an event key, and a button that has to go elsewhere names its own key
 * or parameter with Posts. The rows are built anew on each call, so a button that depends on the
 * state of a view reads it at that moment.
 */
using Tovix3;

namespace RuruzAdi;

// The first row of the bottom bar for each kind of selection, and the fixed rows that its buttons open.
public sealed partial class BottomMenuInfo
{
    /// <summary>
    /// Pads a row with disabled buttons. The button is made once and the same value is repeated, so
    /// an element must not be changed in place.
    /// </summary>
    static IEnumerable<ButtonParams> Blanks(int count) => Enumerable.Repeat(Branch(".").Disabled(), count);

    /// <summary>
    /// Blanks fill up the shorter rows: a light has seven captions and five blanks, which makes
    /// twelve places. A type without a case gives an empty array. Renaming a caption also needs a
    /// change in OnBtnClick, which compares the text and ignores labels it does not know.
    /// </summary>
    static ButtonParams[] FirstRow(ObjType type) => type switch
    {
        ObjType.None =>
        [
            Branch("添加角色"), Branch("添加道具"), Branch("添加场景"), Branch("添加面片"),
            Branch("添加特效").Disabled(), Branch("摄像机"), Branch("灯光"), Branch("全局着色").Disabled(),
            Branch("辅助工具"), Branch("偏好设置"), Branch("编辑工具"), Branch("额外功能"),
        ],
        ObjType.Actor =>
        [
            Branch("动作"), Branch("手势"), Branch("表情"), Branch("动画"),
            Branch("材质"), Branch("关系"), Branch("位置"), Branch("变形").Disabled(),
            Branch("刚体").Disabled(), Branch("柔体").Disabled(), .. Blanks(2),
        ],
        ObjType.Prop =>
        [
            Branch("动作").Disabled(), Branch("动画").Disabled(), Branch("材质").Disabled(), Branch("关系"),
            Branch("位置"), Branch("变形").Disabled(), Branch("刚体").Disabled(), Branch("柔体").Disabled(),
            .. Blanks(3),
        ],
        ObjType.Scene =>
        [
            Branch("动作").Disabled(), Branch("动画").Disabled(), Branch("材质").Disabled(), Branch("关系"),
            Branch("位置"), Branch("植物").Disabled(), Branch("地编").Disabled(), .. Blanks(5),
        ],
        ObjType.Quad => [Branch("贴图").Disabled(), Branch("材质").Disabled(), Branch("关系"), Branch("位置"), .. Blanks(8)],
        ObjType.Effect => [Branch("调整").Disabled(), Branch("关系"), Branch("位置"), .. Blanks(9)],
        ObjType.Camera =>
        [
            Branch("功能").Disabled(), Branch("镜头").Disabled(), Branch("调色").Disabled(), Branch("特效").Disabled(),
            Branch("滤镜").Disabled(), Branch("关系"), Branch("位置"), Branch("动画").Disabled(),
            .. Blanks(4),
        ],
        ObjType.Light =>
        [
            Branch("种类").Disabled(), Branch("照明").Disabled(), Branch("阴影").Disabled(), Branch("效果").Disabled(),
            Branch("关联").Disabled(), Branch("关系"), Branch("位置"), .. Blanks(5),
        ],
        ObjType.Path => [Branch("关系"), Branch("位置"), .. Blanks(10)],
        ObjType.Locator => [Branch("关系"), Branch("位置"), .. Blanks(10)],
        ObjType.Group => [Branch("关系"), Branch("位置"), .. Blanks(10)],
        ObjType.MultiSelect => [Branch("关系"), Branch("位置"), .. Blanks(10)],
        _ => [],
    };

    /// <summary>
    /// Opened by 动作 for an actor. Only 自带 and 自制 keep their effect here; the other two are there to
    /// be seen.
    /// </summary>
    static ButtonParams[] PoseRow() => Row(BMActorActionInfo.evtKey,
        Push("随机").WithoutEffect(),
        Branch("自带"),
        Branch("已购").WithoutEffect(),
        Branch("自制"));

    /// <summary>
    /// Shows the same four sources as PoseRow, all without effect, and so is not tied to an event
    /// key through Row. OpenEmptySources uses it for 表情 and 动画.
    /// </summary>
    static ButtonParams[] InactiveSourceRow() =>
        [.. new[] { "随机", "自带", "已购", "自制" }.Select(static source => Push(source).WithoutEffect())];

    /// <summary>
    /// Of the four sources only 自带 keeps its effect. OnBtnClick opens this row for an actor only.
    /// </summary>
    static ButtonParams[] MaterialRow() =>
        Row(BottomMenuMaterialInfo.evtKey,
            Branch("随机").WithoutEffect(),
            Branch("自带"),
            Branch("已购").WithoutEffect(),
            Branch("自制").WithoutEffect());

    /// <summary>
    /// A shorter relation row for locators, under the same key as RelationRow. OnBtnClick has to
    /// test for a locator before its general 关系 case, or this row would never open.
    /// </summary>
    static ButtonParams[] LocatorRelationRow() =>
        Row(BottomMenuRelationInfo.evtKey, Branch("层级"), Branch("约束"), Branch("路径"), Branch("目标").WithoutEffect());

    /// <summary>
    /// The button reads 子父 but posts 父子, so a handler has to look for 父子 and not for the caption.
    /// 吸附 goes out under its own key instead of the row's.
    /// </summary>
    static ButtonParams[] RelationRow() => Row(BottomMenuRelationInfo.evtKey,
        Branch("层级"),
        Branch("子父").Posts(BottomMenuRelationInfo.evtKey, "父子"),
        Branch("约束"),
        Branch("路径"),
        Branch("目标").WithoutEffect(),
        Branch("吸附").Posts(BMRelationAdsorbInfo.evtKey),
        Branch("跟随").Disabled());

    /// <summary>
    /// 对齐 has an event key of its own; the other four share the row's key and are told apart by
    /// what they post.
    /// </summary>
    static ButtonParams[] PositionRow() => Row(BottomMenuPositionInfo.evtKey,
        Branch("位置"),
        Branch("显示"),
        Branch("对齐").Posts(BMPosAlignInfo.evtKey),
        Branch("轴心"),
        Branch("磁力"));

    /// <summary>
    /// 背景 is the exception in this row, with its own event key. The captions 路径 and 3D注解 also occur
    /// in other menus, so the key is needed to tell where a click came from.
    /// </summary>
    static ButtonParams[] AssistRow() => Row(BottomMenuAssistInfo.evtKey,
        Branch("视图"),
        Branch("遮罩门"),
        Branch("背景").Posts(BMAssistBgInfo.evtKey),
        Branch("3D注解"),
        Branch("辅助控制"),
        Branch("路径"),
        Branch("定位器"));

    /// <summary>
    /// 项目信息 takes its state from whether the statistics view is showing while the row is built, so
    /// it starts switched on if that view is already open.
    /// </summary>
    static ButtonParams[] PreferencesRow() => Row(BottomMenuSettingInfo.evtKey,
        Branch("视图设置"),
        Branch("控制设置"),
        Branch("新建设置"),
        Branch("常规设置").Disabled(),
        Branch("项目信息", IsShowing<StatisticsView>()));

    static ButtonParams[] EditToolsRow() => Row(BottomMenuSceneMakerInfo.evtKey, Branch("场景工具"));

    /// <summary>
    /// AI生图 likewise starts on if its panel is showing. The buttons are passed as one bracketed
    /// collection because Blanks is spread into it, which a plain argument list cannot do.
    /// </summary>
    static ButtonParams[] ExtraRow() => Row(BottomMenuExtraInfo.evtKey,
    [
        Branch("视图功能"),
        Toggle("AI生图", IsShowing<AIPanel>()).Styled(ButtonDefines.mainUIToggleColor),
        .. Blanks(2),
    ]);

    /// <summary>The sub-menus of the current camera; null if there is none.</summary>
    internal static ButtonParams[]? CameraFunctionRow() => BMCameraInfo.Chosen == null ? null : Row(BMCameraInfo.subEvtKey,
    [
        Branch("功能"),
        Branch("镜头").Posts(BMCameraShotInfo.evtKey),
        Branch("调色").Posts(BMCameraAdjColorInfo.evtKey),
        Branch("特效").Posts(BMCameraEffectInfo.evtKey),
        Branch("滤镜").Posts(BMCameraFilterInfo.evtKey),
        Branch("关系").Disabled(),
        Branch("位置").Disabled(),
        Branch("动画").Disabled(),
        .. Enumerable.Repeat(Branch("."), 4),
    ]);

    /// <summary>The sub-menus of the current light; null if there is none.</summary>
    internal static ButtonParams[]? LightFunctionRow() => LightMenu.ReadLight() == null ? null : Row(BMLightInfo.subEvtKey,
        Branch("类型"),
        Branch("照明"),
        Branch("阴影").Posts(BMLightShadowInfo.evtKey),
        Branch("效果").Posts(BMLightEffectInfo.evtKey),
        Branch("关联").Disabled(),
        Branch("关系").Disabled(),
        Branch("位置").Disabled());
}
