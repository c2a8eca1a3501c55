using Google.Protobuf.WellKnownTypes;
using RuruzAdi;
using Tovix.Platform;
using Tovix3.Native;
using Tovix3.Tools;
using VuVOD;
using static Tovix3.EditCameraNode.Types;
using static Tovix3.EditCameraPostEffects.Types;
using static Tovix3.ViewOperation.Types;

namespace Tovix3;

// Handlers of the camera commands, and of the commands that select and deselect a node.
public sealed partial class CameraCom
{
    const int AllObjects = -1;
    const double HostChoiceSeconds = 0.5;
    const string NoCurrentCamera = "No camera is in use; SetCamera chooses one";

    bool isHostCameraMissing;   // the host has chosen a camera that is not there
    (GoEntity? Entity, double Time, int Press) hostChoice;

    // A host means its next commands for this object alone. They must not change what a person has selected instead, or besides.
    void SelectObject(SelectObject request)
    {
        var entity = Ring.Get.GetGoEntity(request.Object);
        if (entity?.Get<ArchiveScene>() is { isFileRoot: true }) entity = null;   // what is done to it would be done to the whole scene
        var isForHost = Request.Sender == Sender.Host && !ObjSelectCom.Get.IsModeOfHost;
        if (isForHost) hostChoice = (entity, Clock.Now, Input.PressCount);
        if (entity == null)
        {
            var isAlone = isForHost || ObjSelectCom.Get.selectMode == SetSelectionMode.Types.SelectionMode.Single;
            if (isAlone) InputCom.Get.UnSelectTargetObject();
            Log.Warn($"SelectObject Cant Find : {request.Object}");
            return;
        }
        Log.Info($"Selected Object[{entity.id}:{entity.Object.Name}] By Native!");
        if (isForHost) ObjSelectCom.Get.SelectAlone(entity);
        else if (ObjSelectCom.Get.selectMode is SetSelectionMode.Types.SelectionMode.Lasso or SetSelectionMode.Types.SelectionMode.All)
            EventManager.Tips("套索和全部模式只在视图中选择，请切换到单选或多选");
        else InputCom.Get.SelectTargetObject(entity, startOpt: true, isSendSelectEvt: true);
    }

    /// <summary>Selects the host's object again if a person has clicked something else between two of its requests.</summary>
    void RepeatHostChoice()
    {
        var (entity, time, press) = hostChoice;
        if (!NativeBridgeCom.Get.IsHostActing || press == Input.PressCount || !entity.Alive()) return;
        if (Clock.Now - time > HostChoiceSeconds) return;   // the host has heard of the click by now, and may mean that
        if (!ObjSelectCom.Get.IsSelectedAlone(entity)) ObjSelectCom.Get.SelectAlone(entity);
    }

    void UnSelectObject(UnSelectObject request)
    {
        hostChoice = default;
        if (request.Object == AllObjects) InputCom.Get.UnSelectTargetObject();
        else if (Ring.Get.GetGoEntity(request.Object) is { } entity)
        {
            Log.Info($"Unselected Object[{entity.id}:{entity.Object.Name}] By Native!");
            if (ObjSelectCom.Get.Selected.Count == 1) InputCom.Get.UnSelectTargetObject();
            else ObjSelectCom.Get.RemoveSelect(entity.Transform);
        }
        else Log.Info($"UnSelectObject Cant Find : {request.Object}");
    }

    void OnCreateCamera(CreateCamera request)
    {
        var entity = AssetsCom.Get.AddCamera(ArchiveCamera.indexDic.GetId());
        if (entity?.Get<ArchiveCamera>() is not { } camera) return;
        if (Current?.cameraNode is { } view) CopyBackground(view, camera.cameraNode);
        camera.SwitchCameraMode(request.IsTargetCamera);
        if (!camera.IsBuiltIn) camera.FaceSceneCenter();
        OperStackCom.Get.AddCameraCommit(camera);
        AssetsCom.PlaceNewAimed(entity);
    }

    static void CopyBackground(CameraNode from, CameraNode to)
    {
        to.IsShowHdr = from.IsShowHdr;
        to.HdrName = from.HdrName;
        to.HdrAngle = from.HdrAngle;
        to.HdrScale = from.HdrScale;
        to.IsShowBg = from.IsShowBg;
        to.BgColorStart = from.BgColorStart?.Clone();
        to.BgColorEnd = from.BgColorEnd?.Clone();
    }

    void OnCopyCamera(CopyCamera request) => CopyCamera(request.CameraIndex);

    /// <summary>Copies a camera under the next free index and selects the copy. Returns null when there is no such camera.</summary>
    public GoEntity? CopyCamera(int cameraIndex)
    {
        Log.Info("复制相机");
        if (FindByIndex(cameraIndex) is not { } source || AssetsCom.Get.CopyAsset(source)?.Get<GoEntity>() is not { } entity) return null;
        InputCom.Get.SelectTargetObject(entity, startOpt: true, isSendSelectEvt: true);
        return entity;
    }

    void OnViewOperation(ViewOperation request)
    {
        switch (request.Operation)
        {
            case Operation.ChooseView when Current?.Get<GoEntity>() is { } entity:
                InputCom.Get.SelectTargetObject(entity, startOpt: true, isSendSelectEvt: true);
                break;
            case Operation.NewView when Current is { } camera:
                CopyCamera(camera.cameraIndex);
                break;
            case Operation.ChooseView or Operation.NewView: Log.Warn(NoCurrentCamera); break;
            case Operation.CopyView:
                var side = 2 * (int)Screen.Size.X;
                NativeBridge.Send(Method.CapturePainting, new CapturePainting
                {
                    Size = new() { Width = side, Height = side },
                    ShowGuides = true,
                    ShowBgColor = true,
                    ShotType = CapturePainting.Types.ShotType.Shotcut,
                });
                break;
        }
    }

    void OnSwitchDisplay(SwitchDisplay request)
    {
        var hasScene = LayerCom.Get.layers.Alive();   // its cameras have the masks
        if (request.OperType == SwitchDisplay.Types.OperType.SetData && hasScene) SetSwitchDisplay(request);
        if (request.OperType != SwitchDisplay.Types.OperType.GetData) return;
        // Without a scene, the request is echoed so that the host is not kept waiting.
        if (hasScene) request.DisType = (int)(request.IsMini ? LayerCom.Get.cameraMini : LayerCom.Get.cameraMain).Mask;
        ProtocalTools.SendProtocal(Method.SwitchDisplay, request);
    }

    /// <summary>Sets the layer mask of the mini view or of the main view.</summary>
    public void SetSwitchDisplay(SwitchDisplay request)
    {
        var mask = (uint)request.DisType;
        if (request.IsMini) LayerCom.Get.cameraMini.Mask = mask;
        else LayerCom.Get.cameraMain.Mask = LayerCom.Get.cameraDeputy.Mask = mask;
    }

    void OnGetCameraNodeList(GetCameraNodeList request)
    {
        Log.Info("获取相机集合");
        request.NodeList.Add(GetCameraIds3());
        ProtocalTools.SendProtocal(Method.GetCameraNodeList, request);
    }

    /// <summary>Finds a camera by its present role or, if the type says so, by its index.</summary>
    public static ArchiveCamera? Find(CameraType type, int cameraIndex = 0) => type switch
    {
        CameraType.OtherByIndex => FindByIndex(cameraIndex),
        CameraType.CurUse => Get.Current,
        CameraType.CurFocus => ArchiveCom.SelectedNode as ArchiveCamera,
        CameraType.DefaultView => FindByIndex(0),
        _ => null,
    };

    void OnEditCameraNode(EditCameraNode request)
    {
        var camera = request.CType == CameraType.CurUse && isHostCameraMissing && Request.Sender == Sender.Host
            ? null
            : Find(request.CType, request.CameraIndex);
        if (request.OperType == EditCameraNode.Types.OperType.GetData)
        {
            // If there is no such camera the request is echoed unchanged, so that the host still gets a reply.
            if (camera != null) request.Node = camera.cameraNode;
            ProtocalTools.SendProtocal(Method.EditCameraNode, request);
        }
        else if (camera != null) Edit(camera, request);
        else Log.Warn("EditCameraNode found no such camera; SetCamera chooses the one in use");
    }

    static void Edit(ArchiveCamera camera, EditCameraNode request)
    {
        var node = camera.cameraNode;
        switch (request.OperType)
        {
            case EditCameraNode.Types.OperType.SetCanLateralTilt: node.CanLateralTilt = request.OptBool; break;
            case EditCameraNode.Types.OperType.SetNearPlan: node.Near = request.OptValue; break;
            case EditCameraNode.Types.OperType.SetFarPlan: node.Far = request.OptValue; break;
            case EditCameraNode.Types.OperType.SetIsShowRangeSubline: node.IsShowRangeSubline = request.OptBool; break;
            case EditCameraNode.Types.OperType.SetIsShowNote3D: node.IsShow3DText = request.OptBool; break;
            case EditCameraNode.Types.OperType.SetIsShowAxisCube: node.IsShowAxisCube = request.OptBool; break;
            case EditCameraNode.Types.OperType.SetLensDis: node.LensShadowsDis = request.OptValue; break;
            case EditCameraNode.Types.OperType.SetLensDistortion: camera.SetLensDistortion(request.OptValue); break;
            case EditCameraNode.Types.OperType.SetLensFov: node.Area = request.OptValue; break;
            case EditCameraNode.Types.OperType.SetIsShowBg: node.IsShowBg = request.OptBool; break;
            case EditCameraNode.Types.OperType.SetIsShowGrid: node.IsShowGrid = request.OptBool; break;
            case EditCameraNode.Types.OperType.SetSafeBoxStatu: node.SafeBoxState = (int)request.OptValue; break;
            case EditCameraNode.Types.OperType.SetIsShowHdr: node.IsShowHdr = request.OptBool; break;
            case EditCameraNode.Types.OperType.SetBgStartColor: node.BgColorStart = request.OptColor; break;
            case EditCameraNode.Types.OperType.SetBgEndColor: node.BgColorEnd = request.OptColor; break;
            case EditCameraNode.Types.OperType.SetHdrName:
                node.HdrName = request.OptStr;
                var hasSky = AssetsCom.DefaultSky(node.HdrName) != null || node.HdrName == nameof(TovixSceneProfile.SkyBoxType.None);
                if (!hasSky) Log.Warn($"There is no sky \"{node.HdrName}\"");
                break;
            // The sun stays: it also lights the pictures of all other cameras.
            case EditCameraNode.Types.OperType.SetHdrAngle: node.HdrAngle = request.OptValue; break;
            case EditCameraNode.Types.OperType.SetHdrScale: node.HdrScale = request.OptValue; break;
            case EditCameraNode.Types.OperType.SetFilter: camera.SetFilter(request.OptStr); return;
            case EditCameraNode.Types.OperType.SetIsTarget: camera.SwitchCameraMode(request.OptBool); return;
        }
        camera.UpdateCameraNode();
        var isGuide = request.OperType is EditCameraNode.Types.OperType.SetIsShowNote3D
            or EditCameraNode.Types.OperType.SetIsShowAxisCube or EditCameraNode.Types.OperType.SetIsShowGrid;
        if (isGuide && camera.IsCurrent) ShowGuides(camera);
        Get.alignment?.ShowLens();
    }

    static ArchiveCamera? FindRequested(int cameraIndex)
    {
        var camera = FindByIndex(cameraIndex);
        if (camera == null) Log.Warn($"There is no camera with the cameraIndex {cameraIndex}; GetCameraNodeList has them");
        return camera;
    }

    /// <summary>Returns null when there is no such camera, or when the effect's settings cannot be read back.</summary>
    public Any? GetVolumeData(int cameraIndex, MsgType mType) => FindByIndex(cameraIndex)?.GetVolumeData(mType);

    void OnEditCameraPostEffects(EditCameraPostEffects request)
    {
        if (request.OperTpye == EditCameraPostEffects.Types.OperType.GetData)
        {
            if (GetVolumeData(request.CameraIndex, request.MType) is { } data) request.Msg = data;
            ProtocalTools.SendProtocal(Method.EditCameraPostEffects, request);
        }
        else if (request.Msg == null) Log.Error("EditCameraPostEffects came without an effect: ignored");
        else FindRequested(request.CameraIndex)?.SetVolumeData(request.MType, request.Msg);
    }

    void OnSetShortcutViewType(SetCameraShortcutViewType request)
    {
        if (FindRequested(request.TargetIndex) is { } camera) camera.Get<TxCamera.VirtualCamera>()?.SetCameraAngle(request.SType, camera);
    }

    // The mask is shown immediately, even if it was set for a camera other than the current one.
    void OnSetHollowOutMask(CameraHollowOutMask request)
    {
        if (FindRequested(request.Index) is not { } camera) return;
        camera.OnSetHollowOutMask(request.IsOn, request.W, request.H, request.Opacity);
        ShowMask(request);
    }

    /// <summary>Index -1 means the current camera.</summary>
    public (int w, int h, float opacity, bool isOn) GetHollowOutMaskByIndex(int index) =>
        (index == -1 ? Current : FindByIndex(index)) is { } c ? (c.maskWidth, c.maskHeight, c.maskOpacity, c.isMaskOn) : default;
}
