using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3.Native;
using VuVOD;
using static Tovix3.SetViewMode.Types;

namespace Tovix3;

/// <summary>Tracks the scene camera that the view looks through (the current camera), and handles all camera commands.</summary>
public sealed partial class CameraCom : ComSingleton<CameraCom>
{
    const string WorkingView = "c_0";
    const string FirstShot = "c_1";
    const string NoCamera = "null";

    static readonly Vector3 defaulCmaeraPos = new(-1.43419f, 2.06194f, 3.579867f);
    static readonly Vector3 defaulCmaeraAngle = new(15.396f, 158.168f, 0);

    ViewMode curCameraStyle;
    ArchiveCamera? curArchive;

    /// <summary>The name of the current camera. No camera is current right after a scene load.</summary>
    public string curVCameraId { get; private set; } = "";

    /// <summary>The camera that the view looks through.</summary>
    public ArchiveCamera? Current => curArchive.Alive() ? curArchive : null;
    /// <summary>The number of the current camera, or -1 if there is none.</summary>
    public int mainVCameraId => Current?.cameraIndex ?? -1;

    public bool IsShowGrid => Current is { cameraNode.IsShowGrid: true };

    protected override void Created()
    {
        On<SetCamera>(Method.SetCamera, request =>
        {
            isHostCameraMissing = Request.Sender == Sender.Host && FindByName(request.Id) == null;
            SetVirtualCamera(request.Id);
        });
        On<SetViewMode>(Method.SetViewMode, SetCameraShowStyle);
        On<SelectObject>(Method.SelectObject, SelectObject);
        On<UnSelectObject>(Method.UnSelectObject, UnSelectObject);
        On<CreateCamera>(Method.CreateCamera, OnCreateCamera, needsScene: true);
        On<ViewOperation>(Method.ViewOperation, OnViewOperation);
        On<SwitchDisplay>(Method.SwitchDisplay, OnSwitchDisplay);
        On<CopyCamera>(Method.CopyCamera, OnCopyCamera);
        On<GetCameraNodeList>(Method.GetCameraNodeList, OnGetCameraNodeList);
        On<EditCameraNode>(Method.EditCameraNode, OnEditCameraNode);
        On<EditCameraPostEffects>(Method.EditCameraPostEffects, OnEditCameraPostEffects);
        On<SetCameraShortcutViewType>(Method.SetCameraShortcutViewType, OnSetShortcutViewType);
        On<CameraHollowOutMask>(Method.SetCameraHollowOutMask, OnSetHollowOutMask, needsScene: true);
        On<AlignViewToSelected>(Method.AlignViewToSelected, OnAlignViewToSelected);
        On<AxisCubeOperation>(Method.AxisCubeOperation, static request => LayerCom.Get.layers?.axisCube.OnAxisCubeOperation(request));
        NativeBridgeCom.Get.Dispatching += RepeatHostChoice;
        SceneCom.Get.preLoadScene += _ => LeaveView();
        SceneCom.Get.finLoadScene += _ => ResetCameraPos();
    }

    void ResetCameraPos()
    {
        Log.Info("ResetCameraPos()");
        InputCom.Get.StopMoving();
        foreach (var camera in (ReadOnlySpan<Camera>)[LayerCom.Get.cameraMain, LayerCom.Get.cameraDeputy])
        {
            camera.Transform.LocalPosition = defaulCmaeraPos;
            camera.Transform.LocalEuler = defaulCmaeraAngle;
        }
        InputCom.Get.UpdateCameraAngleData();
        curVCameraId = NoCamera;
        curArchive = null;
        lastShot = null;
        hostChoice = default;
        detour = null;
    }

    /// <summary>Creates the two built-in cameras.</summary>
    public void CreateDefaultCamera()
    {
        AssetsCom.Get.AddCamera(0);
        AssetsCom.Get.AddCamera(1);
    }

    /// <summary>Makes the camera with this name the current one.</summary>
    public void SetVirtualCamera(string id)
    {
        if (FindByName(id) is not { } camera)
        {
            Log.Error($"There is no camera \"{id}\"; GetCameraNodeList has them");
            return;
        }
        if (id == curVCameraId) return;
        LeaveView();
        InputCom.Get.StopMoving();
        var last = Current;
        curVCameraId = id;
        curArchive = camera;
        if (camera.cameraIndex > 0) lastShot = camera;
        last?.OnUnUser();
        // A host can begin with a shot camera. The free view then shows what camera 0 keeps, so it needs that camera's lens.
        if (last == null) FindByIndex(0)?.SetUp(LayerCom.Get.cameraDeputy);
        camera.OnUsed();
        SaveVirtualCamera();   // view undo returns to the viewpoint that a loaded or copied camera came with
        ShowGuides(camera);
        ShowMask(camera.Mask);
        EventManager.Post(CAM_EVENT.UPDATE_CAMERA_UI, camera.cameraNode);
        EngineChangeCom.Get.Report();
    }

    /// <summary>Shows the settings of the current camera, after undo has changed them or the surroundings.</summary>
    internal void RefreshView()
    {
        if (Current is not { } camera) return;
        camera.MoveViewHere();
        camera.UpdateCameraNode();
        alignment?.MoveViewHere();
        ShowGuides(camera);
        ShowMask(camera.Mask);
    }

    /// <summary>Shows the guides that the current camera has switched on: axes, notes and grid.</summary>
    static void ShowGuides(ArchiveCamera camera)
    {
        SetAxisCube(camera.cameraNode.IsShowAxisCube, camera);
        Note3DCom.Get.SetNote3DVisable(camera.cameraNode.IsShow3DText);
        SkyPaintingRenderFeature.Invalidate();
    }

    static void SetAxisCube(bool isOn, ArchiveCamera camera)
    {
        var cube = LayerCom.Get.layers!.axisCube;
        cube.Object.Active = isOn;
        cube.SwitchMode(camera, camera.cameraIndex == 0 ? CameraAxisCube.AxisCubeMode.Opearable : CameraAxisCube.AxisCubeMode.Static);
    }

    /// <summary>Looks through the camera that every scene has for the view mode.</summary>
    void LeaveCurrentCamera() => SetVirtualCamera(LayerCom.Get.IsViewModeCamera ? FirstShot : WorkingView);

    /// <summary>
    /// Leaves a camera that undo removes. A person gets the free view, because turning another camera's would change its composition.
    /// </summary>
    internal void LeaveRemovedCamera()
    {
        LeaveCurrentCamera();
        if (!LayerCom.Get.IsViewModeCamera || Request.Sender == Sender.Host) return;
        EventManager.Post(MODEL_EVENT.UPDATE_VIEWMODE, ViewMode.Default);
    }

    /// <summary>The free view uses camera 0, and the camera view uses a shot camera.</summary>
    void SetCameraShowStyle(SetViewMode request)
    {
        var mode = request.Mode;
        if (mode == curCameraStyle || !LayerCom.Get.layers.Alive()) return;
        curCameraStyle = mode;
        Log.Info("SetCameraShowStyle  Rect:" + LayerCom.Text(LayerCom.RectOf(request)));
        if (mode == ViewMode.Camera) Log.Info("摄像机模式 : " + curVCameraId);
        if (mode == ViewMode.Default || mode == ViewMode.Camera && curVCameraId == WorkingView) LeaveCurrentCamera();
        InputCom.Get.UpdateCameraAngleData();
    }

    /// <summary>Shows the mask of the view's own camera, after that of another one was shown while the user edited it.</summary>
    internal void ShowOwnMask()
    {
        if (Current is { } camera) ShowMask(camera.Mask);
    }

    static void ShowMask(CameraHollowOutMask mask)
    {
        if (mask.IsOn) LayerCom.Get.SetHollowOutMask(mask.W, mask.H, mask.Opacity);
        else LayerCom.Get.CloseHollowOutMask();
    }

    /// <summary>Copies the transform and lens of a camera that came with a background to the working camera.</summary>
    public void SetCurCamera(Camera camera)
    {
        if (KeepsView() || Viewed is not { } current) return;
        SaveVirtualCamera();
        var from = camera.Transform;
        var root = from;
        while (root.Parent != null) root = root.Parent;
        View = Viewpoint.Looking(from.Position, from.Rotation, Vector3.Distance(root.Position, from.Position));
        ShowView();
        current.cameraNode.Area = TovixUtils.ToOneHundred(camera.FieldOfView, 1, 179);
        current.cameraNode.Near = TovixUtils.ToOneHundred(camera.Near, 0.3f, 10);
        current.cameraNode.Far = TovixUtils.ToOneHundred(camera.Far, 11, 1000);
        current.SetUp(InputCom.Get.optCamera);
        current.CountMove();
        SaveVirtualCamera();
    }

    static List<ArchiveCamera> Cameras => Ring.Get.GetGoEntityComs<ArchiveCamera>();

    internal static ArchiveCamera? FindByName(string name) => Cameras.FindLast(camera => camera.Object.Name == name);
    public static ArchiveCamera? FindByIndex(int cameraIndex) => Cameras.FindLast(camera => camera.cameraIndex == cameraIndex);

    // These return the live records, not copies.
    public CameraNode? GetCurVCameraNode() => Current?.cameraNode;
    public CameraNode? GetCameraNodeByIndex(int index) => FindByIndex(index)?.cameraNode;
    public CameraNode? GetDefaulCameraNode() => GetCameraNodeByIndex(0);
    /// <summary>The record of the selected camera.</summary>
    public CameraNode? Get3DFoucusCameraNode() => (ArchiveCom.SelectedNode as ArchiveCamera)?.cameraNode;

    /// <summary>The records of all visible cameras, with their selected and current flags updated.</summary>
    public List<CameraNode> GetCameraIds3()
    {
        var visible = Cameras.FindAll(static camera => camera.Object.ActiveInScene);
        foreach (var camera in visible)
        {
            camera.cameraNode.Is3DFocus = camera == ArchiveCom.SelectedNode;
            camera.cameraNode.IsCurUse = camera.IsCurrent;
        }
        return visible.ConvertAll(static camera => camera.cameraNode);
    }
}
