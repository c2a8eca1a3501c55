using Tovix3;
using Tovix3.Native;

namespace RuruzAdi;

/// <summary>The root menu of the bottom bar: its first row, the rows that this opens, and the lists of cameras and lights.</summary>
public sealed partial class BottomMenuInfo : Menu
{
    static readonly ClickKey<string> rootKey = new(UIEvent.MAIN_UI_ON_BOTTOM_BUTTON_CLICK);
    static readonly ClickKey<string> browseKey = new(UIEvent.MAIN_UI_REFRESH_NEXT_ROW_BOTTOM);

    public BottomMenuInfo()
    {
        On(UIEvent.BOTTOM_ON_LIGHT_LIST_INFO_CHANGE, static () => EngineChangeCom.Get.Report());
        On(UIEvent.BOTTOM_ON_CAMERA_QUICK_SELECTED, QuickOpenCameraPanel);
    }

    /// <summary>The first row for a kind of selection, as a new array. Empty for kinds that have no row.</summary>
    public ButtonParams[] GetInfo(ObjType type) => Row(rootKey, FirstRow(type));

    /// <param name="selected">The kind of selection whose row is shown.</param>
    /// <param name="label">The button's label. Unknown labels are ignored.</param>
    /// <param name="isOn">Also false when another button of the row is switched on.</param>
    public void OnBtnClick(ObjType selected, object label, bool isOn)
    {
        var isActor = selected == ObjType.Actor;
        switch (label)
        {
            case "添加角色": OpenAssetSources(isOn, "ch", "actor"); break;
            case "添加道具": OpenAssetSources(isOn, "pro", "prop"); break;
            case "添加场景": OpenAssetSources(isOn, "bg", "scene"); break;
            case "添加面片": OpenAssetSources(isOn, "quad", "quad"); break;
            case "摄像机" when isOn: OpenCameraPanel(); break;
            case "灯光" when isOn: RefreshLightPanel(); break;
            case "摄像机" or "灯光": Bottom.Remove(1); break;
            case "辅助工具": Bottom.Open(1, isOn, AssistRow); break;
            case "偏好设置": Bottom.Open(1, isOn, PreferencesRow); break;
            case "编辑工具": Bottom.Open(1, isOn, EditToolsRow); break;
            case "额外功能": Bottom.Open(1, isOn, ExtraRow); break;
            case "动作" when isActor: Bottom.Open(1, isOn, PoseRow); break;
            case "手势": EventManager.Post(BMActorGestureInfo.evtKey, isOn); break;
            case "表情" when isActor: OpenEmptySources(isOn, "暂无现成表情，请在“控制面板”中点击“躯干控制”来调整面部"); break;
            case "动画" when isActor: OpenEmptySources(isOn, "暂无现成动画"); break;
            case "材质" when isActor: Bottom.Open(1, isOn, MaterialRow); break;
            case "关系" when selected == ObjType.Locator: Bottom.Open(1, isOn, LocatorRelationRow); break;
            case "关系": Bottom.Open(1, isOn, RelationRow); break;
            case "位置": Bottom.Open(1, isOn, PositionRow); break;
        }
    }

    static void OpenAssetSources(bool isOn, string libraryFolder, string selfMadeKind)
    {
        if (isOn) LibraryRows.OpenSources(browseKey, libraryFolder, selfMadeKind);
        else Bottom.Remove(1);
    }

    /// <summary>Expressions and animations have no content yet.</summary>
    static void OpenEmptySources(bool isOn, string explanation)
    {
        if (isOn) EventManager.Tips(explanation);
        Bottom.Open(1, isOn, InactiveSourceRow);
    }

    /// <summary>Lists the cameras of the scene and, if one is selected, shows its sub-menus.</summary>
    public void OpenCameraPanel()
    {
        Bottom.Open(1, true, CameraRow);
        BMCameraInfo.curCameraNode = CameraCom.Get.Get3DFoucusCameraNode() is { CameraIndex: not 0 } selected ? selected : null;
        Bottom.Open(2, true, CameraFunctionRow);
    }

    // Camera 0 is the default view, which the user cannot edit as a camera.
    static ButtonParams[] CameraRow() =>
    [
        Push("新建").Posts(BMCameraInfo.evtKey),
        .. CameraCom.Get.GetCameraIds3()
            .Where(static camera => camera.CameraIndex != 0)
            .OrderBy(static camera => camera.CameraIndex)   // a deletion changes the order of the others
            .Select(static camera => ListItem(camera.Name, camera.Is3DFocus).Posts(BMCameraInfo.cameraKey, camera.CameraIndex)),
    ];

    /// <summary>Replaces all rows by the sub-menus of the current camera.</summary>
    static void QuickOpenCameraPanel()
    {
        if (BMCameraInfo.Chosen != null) Bottom.Open(0, true, CameraFunctionRow);
    }

    /// <summary>Lists the lights of the scene and, if one is selected, shows its sub-menus.</summary>
    public void RefreshLightPanel()
    {
        Bottom.Open(1, true, LightRow);
        LightMenu.lightNode = LightCom.Get.GetLightNodes().FindLast(static light => light.Is3DFocus);
        Bottom.Open(2, true, LightFunctionRow);
    }

    static ButtonParams[] LightRow()
    {
        var lights = LightCom.Get.GetLightNodes().OrderBy(static light => light.LightIndex).ToArray();
        return
        [
            Choice("新建").Styled(ButtonDefines.buttonViewSelectB).Posts(BMLightInfo.evtKey),
            .. lights.Take(1).Select(static _ => ListItem("环境光").Posts(BMAmbientLightInfo.evtKey)),
            .. lights.Select(static light => ListItem(light.Name, light.Is3DFocus).Posts(BMLightInfo.lightKey, light.Object)),
        ];
    }
}
