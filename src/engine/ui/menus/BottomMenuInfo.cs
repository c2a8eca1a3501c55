using Tovix3;
using static RuruzAdi.Menu;

namespace RuruzAdi;

/// <summary>The first row of the bottom bar, for each kind of selection, and the rows that its buttons open.</summary>
public sealed class BottomMenuInfo
{
    // 8/2: shown, but not to be had. All others open a row.
    static readonly MenuTable table = new("""
        None        | 添加角色 | 添加道具 | 添加场景 | 添加面片 | 添加特效 8/2 | 摄像机 | 灯光 | 全局着色 8/2 | 辅助工具 | 偏好设置 | 编辑工具 | 额外功能
        Actor       | 动作 | 手势 | 表情 | 动画 | 材质 | 关系 | 位置 | 变形 8/2 | 刚体 8/2 | 柔体 8/2 | . 8/2 | . 8/2
        Prop        | 动作 8/2 | 动画 8/2 | 材质 8/2 | 关系 | 位置 | 变形 8/2 | 刚体 8/2 | 柔体 8/2 | . 8/2 | . 8/2 | . 8/2
        Scene       | 动作 8/2 | 动画 8/2 | 材质 8/2 | 关系 | 位置 | 植物 8/2 | 地编 8/2 | . 8/2 | . 8/2 | . 8/2 | . 8/2 | . 8/2
        Quad        | 贴图 8/2 | 材质 8/2 | 关系 | 位置 | . 8/2 | . 8/2 | . 8/2 | . 8/2 | . 8/2 | . 8/2 | . 8/2 | . 8/2
        Effect      | 调整 8/2 | 关系 | 位置 | . 8/2 | . 8/2 | . 8/2 | . 8/2 | . 8/2 | . 8/2 | . 8/2 | . 8/2 | . 8/2
        Camera      | 功能 8/2 | 镜头 8/2 | 调色 8/2 | 特效 8/2 | 滤镜 8/2 | 关系 | 位置 | 动画 8/2 | . 8/2 | . 8/2 | . 8/2 | . 8/2
        Light       | 种类 8/2 | 照明 8/2 | 阴影 8/2 | 效果 8/2 | 关联 8/2 | 关系 | 位置 | . 8/2 | . 8/2 | . 8/2 | . 8/2 | . 8/2
        Path        | 关系 | 位置 | . 8/2 | . 8/2 | . 8/2 | . 8/2 | . 8/2 | . 8/2 | . 8/2 | . 8/2 | . 8/2 | . 8/2
        Locator     | 关系 | 位置 | . 8/2 | . 8/2 | . 8/2 | . 8/2 | . 8/2 | . 8/2 | . 8/2 | . 8/2 | . 8/2 | . 8/2
        Group       | 关系 | 位置 | . 8/2 | . 8/2 | . 8/2 | . 8/2 | . 8/2 | . 8/2 | . 8/2 | . 8/2 | . 8/2 | . 8/2
        MultiSelect | 关系 | 位置 | . 8/2 | . 8/2 | . 8/2 | . 8/2 | . 8/2 | . 8/2 | . 8/2 | . 8/2 | . 8/2 | . 8/2
        """, UIEvent.MAIN_UI_ON_BOTTOM_BUTTON_CLICK, (ButtonType.ExtendToggle, ButtonState.UnSelected));

    readonly Dictionary<string, Action<ObjType, bool>> clicks;

    public BottomMenuInfo()
    {
        clicks = new()
        {
            ["添加角色"] = (_, on) => OpenAssets(on, "ch", "actor"),
            ["添加道具"] = (_, on) => OpenAssets(on, "pro", "prop"),
            ["添加场景"] = (_, on) => OpenAssets(on, "bg", "scene"),
            ["添加面片"] = (_, on) => OpenAssets(on, "quad", "quad"),
            ["摄像机"] = (_, on) => { RemoveBottom(1); if (on) OpenCameraPanel(); },
            ["灯光"] = (_, on) => { RemoveBottom(1); if (on) RefreshLightPanel(); },
            ["辅助工具"] = (_, on) => Open(on, Assist),
            ["偏好设置"] = (_, on) => Open(on, Preferences),
            ["编辑工具"] = (_, on) => Open(on, EditTools),
            ["额外功能"] = (_, on) => Open(on, Extra),
            ["动作"] = (type, on) => { if (type == ObjType.Actor) Open(on, Poses); },
            ["手势"] = (_, on) => EventManager.Post(BMActorGestureInfo.evtKey, on),
            ["表情"] = (type, on) => { if (type == ObjType.Actor) Open(on, ToCome); },
            ["动画"] = (type, on) => { if (type == ObjType.Actor) Open(on, ToCome); },
            ["材质"] = (type, on) => { if (type == ObjType.Actor) Open(on, Materials); },
            ["关系"] = (type, on) => Open(on, () => Relations(type)),
            ["位置"] = (_, on) => Open(on, Position),
        };
        EventManager.AddEventListener(UIEvent.BOTTOM_ON_LIGHT_LIST_INFO_CHANGE, RefreshLightPanel);
        EventManager.AddEventListener(UIEvent.BOTTOM_ON_CAMERA_QUICK_SELECTED, QuickOpenCameraPanel);
    }

    /// <summary>Fresh records: the caller may change them.</summary>
    public List<ButtonParams> GetInfo(ObjType type) => table[type];

    /// <param name="selected">The kind whose row is shown.</param>
    /// <param name="label">Its caption. One that opens nothing is ignored.</param>
    /// <param name="isOn">Also false when another button of the row takes over.</param>
    public void OnBtnClick(ObjType selected, object label, bool isOn)
    {
        if (clicks.TryGetValue(label as string ?? "", out var click)) click(selected, isOn);
    }

    static void Open(bool isOn, Func<ButtonParams[]> row)
    {
        RemoveBottom(1);
        if (isOn) RefreshBottom(1, row());
    }

    /// <param name="isOn">Off closes the row.</param>
    /// <param name="folder">Where the library has them.</param>
    /// <param name="kind">What the user's own ones are called.</param>
    static void OpenAssets(bool isOn, string folder, string kind)
    {
        var browse = UIEvent.MAIN_UI_REFRESH_NEXT_ROW_BOTTOM;
        if (!isOn) RemoveBottom(1);
        else EventManager.Post(UIEvent.MAIN_UI_REFESH_BOTTOM_SECOND, true, new[]
        {
            Opens("搜索", browse).Off() with { eventParms = null }, Opens("常用", browse).Off() with { eventParms = null },
            Opens("已购", browse, folder), Opens("自制", BMDiyInfo.evtKey, kind),
        });
    }

    static ButtonParams[] Poses() =>
    [
        Does("随机", BMActorActionInfo.evtKey) with { beginState = ButtonState.UnSelected },
        Opens("自带", BMActorActionInfo.evtKey), Opens("已购", BMActorActionInfo.evtKey), Opens("自制", BMActorActionInfo.evtKey),
    ];

    // Faces and animations: the places are there, what they hold is not.
    static ButtonParams[] ToCome() => [.. new[] { "随机", "自带", "已购", "自制" }.Select(static n => new ButtonParams(n, ButtonType.SingleButton, ButtonState.UnSelected))];

    static ButtonParams[] Materials() => Each(BottomMenuMaterialInfo.evtKey, "随机", "自带", "已购", "自制");

    static ButtonParams[] Relations(ObjType type)
    {
        var key = BottomMenuRelationInfo.evtKey;
        var (layers, constraint, path, target) = (Opens("层级", key), Opens("约束", key), Opens("路径", key), Opens("目标", key));
        return type == ObjType.Locator ? [layers, constraint, path, target]
            : [layers, Opens("子父", key, "父子"), constraint, path, target, Opens("吸附", BMRelationAdsorbInfo.evtKey), Opens("跟随", key).Off()];
    }

    static ButtonParams[] Position() =>
    [
        .. Each(BottomMenuPositionInfo.evtKey, "位置", "显示"), Opens("对齐", BMPosAlignInfo.evtKey), .. Each(BottomMenuPositionInfo.evtKey, "轴心", "磁力"),
    ];

    static ButtonParams[] Assist() =>
    [
        .. Each(BottomMenuAssistInfo.evtKey, "视图", "遮罩门"), Opens("背景", BMAssistBgInfo.evtKey),
        .. Each(BottomMenuAssistInfo.evtKey, "3D注解", "辅助控制", "路径", "定位器"),
    ];

    static ButtonParams[] Preferences()
    {
        var key = BottomMenuSettingInfo.evtKey;
        return [.. Each(key, "视图设置", "控制设置", "新建设置"), Opens("常规设置", key).Off(), Opens("项目信息", key)];
    }

    static ButtonParams[] EditTools() => [Opens("场景工具", BottomMenuSceneMakerInfo.evtKey)];

    static ButtonParams[] Extra()
    {
        var key = BottomMenuExtraInfo.evtKey;
        return
        [
            Opens("视图功能", key),
            new("AI生图", ButtonType.SingleToggle, ButtonState.UnSelected, ButtonDefines.mainUIToggleColor, key, "AI生图"),
            Free(key), Free(key),
        ];
    }

    static ButtonParams[] Each(IWidgetKey key, params string[] names) => [.. names.Select(n => Opens(n, key))];

    /// <summary>The cameras of the scene, to choose one, and the menus of the one that is selected.</summary>
    public void OpenCameraPanel()
    {
        var cameras = CameraCom.Get.GetCameraIds3().FindAll(static c => c.CameraIndex != 0);   // the default view is nobody's camera
        BMCameraInfo.curCameraNode = cameras.FindLast(static c => c.Is3DFocus);
        RefreshBottom(1,
        [
            Does("新建", BMCameraInfo.evtKey) with { beginState = ButtonState.UnSelected },
            .. cameras.Select(static c => Item(c.Name, c.Is3DFocus, BMCameraInfo.evtKey, $"{c.CameraIndex}")),
        ]);
        if (BMCameraInfo.curCameraNode != null) AddBottom(2, CameraMenus());
    }

    /// <summary>The menus of the current camera in place of all rows.</summary>
    void QuickOpenCameraPanel()
    {
        if (BMCameraInfo.curCameraNode != null) AddBottom(0, CameraMenus());
    }

    static ButtonParams[] CameraMenus()
    {
        var key = BMCameraInfo.subEvtKey;
        var free = Opens(".", key);
        return
        [
            Opens("功能", key), Opens("镜头", BMCameraShotInfo.evtKey), Opens("调色", BMCameraAdjColorInfo.evtKey),
            Opens("特效", BMCameraEffectInfo.evtKey), Opens("滤镜", BMCameraFilterInfo.evtKey),
            Opens("关系", key).Off(), Opens("位置", key).Off(), Opens("动画", key).Off(), free, free, free, free,
        ];
    }

    /// <summary>The lights of the scene, to choose one, and the menus of the one that is selected. What they have open stays.</summary>
    public void RefreshLightPanel()
    {
        var lights = LightCom.Get.GetLightNodes();
        BMLightInfo.lightNode = lights.FindLast(static l => l.Is3DFocus);
        RefreshBottom(1,
        [
            new("新建", ButtonType.GroupToggle, ButtonState.UnSelected, ButtonDefines.buttonViewSelectB, BMLightInfo.evtKey, "新建"),
            .. lights.Take(1).Select(static _ => Item("环境光", false, BMAmbientLightInfo.evtKey, "环境光")),
            .. lights.Select(static l => Item(l.Name, l.Is3DFocus, BMLightInfo.evtKey, $"{l.Object}")),
        ]);
        if (BMLightInfo.lightNode != null) RefreshBottom(2, LightMenus());
    }

    static ButtonParams[] LightMenus()
    {
        var key = BMLightInfo.subEvtKey;
        return
        [
            Opens("类型", key), Opens("照明", key), Opens("阴影", BMLightShadowInfo.evtKey), Opens("效果", BMLightEffectInfo.evtKey),
            Opens("关联", key).Off(), Opens("关系", key).Off(), Opens("位置", key).Off(),
        ];
    }
}
