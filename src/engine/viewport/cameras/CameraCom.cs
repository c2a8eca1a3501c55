using System.Numerics;
using Tovix.Platform;
using VuVOD;
using static Tovix3.SetViewMode.Types;

namespace Tovix3;

/// <summary>Which camera of the scene the view looks through; answers all commands about cameras.</summary>
public sealed partial class CameraCom : ComSingleton<CameraCom>
{
    const string WorkingView = "c_0", FirstShot = "c_1", Nobody = "null";

    static readonly Vector3 defaulCmaeraPos = new(-1.43419f, 2.06194f, 3.579867f);
    static readonly Vector3 defaulCmaeraAngle = new(15.396f, 158.168f, 0);

    ViewMode curCameraStyle;
    ArchiveCamera? curArchive;

    /// <summary>The name of the current camera. After a scene load there is none.</summary>
    public string curVCameraId { get; private set; } = "";

    ArchiveCamera? Current => curArchive.Alive() ? curArchive : null;

    /// <summary>What the working camera turns about and looks at. Without a current camera it is zero, and stays so.</summary>
    public Vector3 targetPos
    {
        get => Current?.tPos ?? Vector3.Zero;
        set { if (Current is { } camera) camera.tPos = value; }
    }

    public bool IsShowGrid => Current is { cameraNode.IsShowGrid: true };

    protected override void Created()
    {
        On<SetCamera>(Method.SetCamera, request => SetVirtualCamera(request.Id));
        On<SetViewMode>(Method.SetViewMode, request => SetCameraShowStyle(request.Mode));
        On<SelectObject>(Method.SelectObject, SelectObject);
        On<UnSelectObject>(Method.UnSelectObject, UnSelectObject);
        On<CreateCamera>(Method.CreateCamera, OnCreateCamera);
        On<ViewOperation>(Method.ViewOperation, OnViewOperation);
        On<SwitchDisplay>(Method.SwitchDisplay, OnSwitchDisplay);
        On<CopyCamera>(Method.CopyCamera, request => CopyCamera(request.CameraIndex));
        On<GetCameraNodeList>(Method.GetCameraNodeList, OnGetCameraNodeList);
        On<EditCameraNode>(Method.EditCameraNode, OnEditCameraNode);
        On<EditCameraPostEffects>(Method.EditCameraPostEffects, OnEditCameraPostEffects);
        On<SetCameraShortcutViewType>(Method.SetCameraShortcutViewType, OnSetShortcutViewType);
        On<CameraHollowOutMask>(Method.SetCameraHollowOutMask, OnSetHollowOutMask);
        On<AlignViewToSelected>(Method.AlignViewToSelected, OnAlignViewToSelected);
        On<AxisCubeOperation>(Method.AxisCubeOperation, static request => LayerCom.Get.layers?.axisCube.OnAxisCubeOperation(request));
        SceneCom.Get.finLoadScene += _ => ResetCameraPos();
    }

    void ResetCameraPos()
    {
        Log.Info("ResetCameraPos()");
        InputCom.Get.StopCameraOptCoroutine();
        foreach (var camera in (ReadOnlySpan<Camera>)[LayerCom.Get.cameraMain, LayerCom.Get.cameraDeputy])
            (camera.Transform.LocalPosition, camera.Transform.LocalEuler) = (defaulCmaeraPos, defaulCmaeraAngle);
        InputCom.Get.UpdateCameraAngleData();
        (curVCameraId, curArchive) = (Nobody, null);
        (alignViewtargetTran, alignCamera, cameraAlignViewArchive) = (null, null, null);
    }

    /// <summary>The two that every scene has.</summary>
    public void CreateDefaultCamera()
    {
        AssetsCom.Get.AddCamera(0);
        AssetsCom.Get.AddCamera(1);
    }

    /// <summary>The view looks through the camera of that name.</summary>
    public void SetVirtualCamera(string id)
    {
        if (Find(camera => camera.Object.Name == id) is not { } camera)
        {
            Log.Error("未找到对应的相机，请检查" + id);
            return;
        }
        SetAxisCube(camera.cameraNode.IsShowAxisCube, camera);
        if (id == curVCameraId) return;
        EndAlignViewToSelected();
        var last = Current;
        (curVCameraId, curArchive) = (id, camera);
        last?.OnUnUser();
        InputCom.Get.StopCameraOptCoroutine();
        camera.OnUsed();
        InputCom.Get.UpdateCameraAngleData();
        ShowMask(camera.isMaskOn, camera.maskWidth, camera.maskHeight, camera.maskOpacity);
        Note3DCom.Get.SetNote3DVisable(camera.cameraNode.IsShow3DText);
        SkyPaintingRenderFeature.Invalidate();   // each has its own mind about the grid
    }

    /// <summary>The free view works through camera 0, the camera view through a shot.</summary>
    void SetCameraShowStyle(ViewMode mode)
    {
        if (mode == curCameraStyle || !LayerCom.Get.layers.Alive()) return;
        curCameraStyle = mode;
        Log.Info($"SetCameraShowStyle {mode}");
        if (mode == ViewMode.Default && curVCameraId != WorkingView) SetVirtualCamera(WorkingView);
        if (mode == ViewMode.Camera)
        {
            Log.Info("摄像机模式 : " + curVCameraId);
            if (curVCameraId == WorkingView) SetVirtualCamera(FirstShot);
        }
        InputCom.Get.UpdateCameraAngleData();
    }

    static void SetAxisCube(bool isOn, ArchiveCamera camera)
    {
        var cube = LayerCom.Get.layers!.axisCube;
        cube.Object.Active = isOn;
        cube.SwitchMode(camera, camera.Object.Name == WorkingView ? CameraAxisCube.AxisCubeMode.Opearable : CameraAxisCube.AxisCubeMode.Static);
    }

    static void ShowMask(bool isOn, int width, int height, float opacity)
    {
        if (isOn) LayerCom.Get.SetHollowOutMask(width, height, opacity);
        else LayerCom.Get.CloseHollowOutMask();
    }

    /// <summary>The working camera has moved: the current camera goes with it.</summary>
    public void UpdateArchiveCameraPos() => Current?.FollowView();

    /// <summary>The working camera has come to a place that undo should know.</summary>
    public void SaveVirtualCamera()
    {
        if (Current is { } camera) OperStackCom.Get.AddCameraCommit(camera);
    }

    /// <summary>The working camera takes the place and the lens of one that a background brought along.</summary>
    public void SetCurCamera(Camera camera)
    {
        InputCom.Get.StopCameraOptCoroutine();   // a view that is still on its way to a new figure would leave the background's
        var (from, view) = (camera.Transform, InputCom.Get.optCamera);
        (view.Transform.Position, view.Transform.Rotation) = (from.Position, from.Rotation);
        (view.FieldOfView, view.Near, view.Far) = (camera.FieldOfView, camera.Near, camera.Far);
        var root = from;
        while (root.Parent != null) root = root.Parent;
        targetPos = from.Position + from.Forward * Vector3.Distance(root.Position, from.Position);
        InputCom.Get.UpdateCameraAngleData();
        if (Current is not { } current) return;
        // The camera that shows the view keeps what it shows, or choosing it again would lead back out of the background.
        current.cameraNode.Area = TovixUtils.ToOneHundred(view.FieldOfView, 1, 179);
        current.cameraNode.Near = TovixUtils.ToOneHundred(view.Near, 0.3f, 10);
        current.cameraNode.Far = TovixUtils.ToOneHundred(view.Far, 11, 1000);
        UpdateArchiveCameraPos();
        SaveVirtualCamera();
    }

    static ArchiveCamera? Find(Func<ArchiveCamera, bool> isWanted)
    {
        ArchiveCamera? found = null;
        Ring.Get.Execute<ArchiveCamera>(camera => { if (isWanted(camera)) found = camera; });
        return found;
    }

    static ArchiveCamera? Numbered(int cameraIndex) => Find(camera => camera.cameraIndex == cameraIndex);

    static int FocusedNode => Ring.Get.GetGoEntity<SelectedTarget>()?.id ?? -1;

    // The records that these hand out are the live ones.
    public CameraNode? GetCurVCameraNode() => Current?.cameraNode;
    public CameraNode? GetCameraNodeByIndex(int index) => Numbered(index)?.cameraNode;
    public CameraNode? GetDefaulCameraNode() => GetCameraNodeByIndex(0);
    /// <summary>Of the camera that is the selected object.</summary>
    public CameraNode? Get3DFoucusCameraNode() => Find(static camera => camera.index == FocusedNode)?.cameraNode;

    /// <summary>Of all cameras that are shown, with what is selected and in use.</summary>
    public List<CameraNode> GetCameraIds3()
    {
        var (nodes, focused) = (new List<CameraNode>(), FocusedNode);
        Ring.Get.Execute<ArchiveCamera>(camera =>
        {
            if (!camera.Object.ActiveInScene) return;
            (camera.cameraNode.Is3DFocus, camera.cameraNode.IsCurUse) = (camera.index == focused, camera.IsCurrent);
            nodes.Add(camera.cameraNode);
        });
        return nodes;
    }
}
