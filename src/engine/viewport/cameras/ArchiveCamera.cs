using System.Numerics;
using Google.Protobuf.WellKnownTypes;
using Tovix.Platform;
using Tovix3.Skies;
using Tovix3.Tools;
using VuVOD;
using static Tovix3.EditCameraPostEffects.Types;

namespace Tovix3;

/// <summary>
/// A camera of the scene: a place, a lens, a sky and effects of its own. The view looks through one of them, the current
/// one; camera 0 is the free working view, the others are shots.
/// </summary>
public sealed partial class ArchiveCamera : ArchiveBase, ILateUpdate
{
    const string Filters = "tovix3/filter/Post/";
    const float EaseSeconds = 0.2f;

    /// <summary>The numbers in use.</summary>
    public static readonly IdIndexDic indexDic = new();

    CameraNode? _node;

    public int cameraIndex { get; private set; }
    /// <summary>The body. Of a target camera it is this that moves.</summary>
    public Transform cameraTran { get; private set; } = null!;
    /// <summary>What the view turns about.</summary>
    public Vector3 tPos { get; set; } = Vector3.UnitY;

    /// <summary>The frame that darkens what the picture will not show; opacity from 0 to 100.</summary>
    public int maskWidth { get; private set; } = 1;
    public int maskHeight { get; private set; } = 1;
    public float maskOpacity { get; private set; } = 85;
    public bool isMaskOn { get; private set; }

    /// <summary>The view looks through it.</summary>
    public bool IsCurrent => CameraCom.Get.curVCameraId == Object.Name;

    /// <summary>Cameras 0 and 1: every scene has them.</summary>
    public bool IsBuiltIn => cameraIndex is 0 or 1;

    public CameraNode cameraNode { get => _node ??= DefaultNode(); set => _node = value; }

    /// <summary>The effects over what it shows.</summary>
    public VolumeProfile volumeProfile
    {
        get;
        private set
        {
            field = value;
            if (IsCurrent) ShowEffects();
        }
    } = new();

    /// <summary>What moves when the camera does.</summary>
    public Transform ViewTransform => isTargetCamera ? cameraTran : Transform;
    Camera RenderCamera => cameraIndex == 0 ? LayerCom.Get.cameraDeputy : LayerCom.Get.cameraMain;

    public ArchiveCamera() => nodeType = NodeType.Camera;

    public void Init(int cameraIndex)
    {
        this.cameraIndex = cameraIndex;
        cameraTran = Transform.Child("camera")!;
        lineRenderer = Transform.Child("lineRenderer")!.Get<LineRenderer>()!;
        (cameraTran.Object.Active, lineRenderer.Object.Active) = (cameraIndex != 0, false);
        tPos = IsBuiltIn ? Vector3.UnitY : Vector3.Zero;
    }

    protected override void Destroyed() => indexDic.RemoveId(cameraIndex);

    CameraNode DefaultNode()
    {
        var picture = LayerCom.Get.layers.Alive() ? LayerCom.Get.mainCamera.SizePx : Vector2.One;
        return new()
        {
            CameraIndex = cameraIndex,
            Name = Object.Name,
            Object = index,
            Near = 3,
            Far = 90,
            Area = 20,
            AspectRatio = picture.X / picture.Y,
            LensShadowsDis = 10,
            IsShow3DText = true,
            IsShowAxisCube = true,
            IsShowRangeSubline = true,
            IsShowBg = true,
            IsShowHdr = true,
            HdrName = PaintedSkies.Default,
            Color = Grey(0),
            BgColorStart = Grey(71),
            BgColorEnd = Grey(30),
        };

        static Color256 Grey(int value) => new() { R = value, G = value, B = value, A = 255 };
    }

    /// <summary>Gives the settings to the picture, if the view looks through this camera.</summary>
    public void UpdateCameraNode()
    {
        if (!IsCurrent) return;
        var (node, camera) = (cameraNode, RenderCamera);
        camera.FieldOfView = TovixUtils.ToLerp(node.Area, 1, 179);
        camera.Near = TovixUtils.ToLerp(node.Near, 0.3f, 10);
        camera.Far = TovixUtils.ToLerp(node.Far, 11, 1000);
        if (node.Color != null) camera.Background = ProtocalTools.Color256ToColor(node.Color);
        Ring.Get.Execute<SceneLine>(line =>
        {
            line.showSk = node.IsShowBg;
            if (node.BgColorStart != null) line.skStartColor = ProtocalTools.Color256ToColor(node.BgColorStart);
            if (node.BgColorEnd != null) line.skEndColor = ProtocalTools.Color256ToColor(node.BgColorEnd);
        });
        UseSky(node);
        LayerCom.Get.SetViewSafeBoxState(node.SafeBoxState);
        node.FilterPath = "";   // it was loaded when it was chosen; again, it would wipe what was changed since
    }

    static void UseSky(CameraNode node)
    {
        if (!node.IsShowHdr)
        {
            AssetsCom.Get.AddDefaultSkybox(TovixSceneProfile.SkyBoxType.None);
            return;
        }
        // Without a flat ambient light in place of the sky's: rooms would go dark whenever a camera is chosen.
        AssetsCom.Get.AddDefaultSkybox(node.HdrName);
        if (Drawing.Surroundings.Sky is not { } sky) return;
        sky.Set("_Exposure", TovixUtils.ToLerp(node.HdrScale, 1, 8));
        sky.Set("_Rotation", TovixUtils.ToLerp(node.HdrAngle, 0, 360));
    }

    /// <summary>Null for effects that have no answer.</summary>
    public Any? GetVolumeData(MsgType mType) => CameraPostTools.GetVolumeData(volumeProfile, mType);

    public void SetVolumeData(MsgType mType, Any msg)
    {
        CameraPostTools.SetVolumeData(volumeProfile, mType, msg);
        if (mType == MsgType.CameraLensType) cameraNode.Lens = (CameraNode.Types.LensType)msg.Unpack<CameraLensType>().LType;
    }

    /// <summary>A ready look takes the place of all effects; a name that nobody knows, or none, takes them away.</summary>
    public void SetFilter(string name)
    {
        volumeProfile = Resources.Load<VolumeProfile>(Filters + name)?.Copy() ?? new();
        (cameraNode.FilterPath, cameraNode.Lens) = (name, CameraNode.Types.LensType.Standard);
    }

    void ShowEffects() => Ring.Get.Execute<Volume>(volume => volume.OwnProfile = volumeProfile);

    public void OnSetHollowOutMask(bool isOn, int w, int h, float opacity) =>
        (isMaskOn, maskWidth, maskHeight, maskOpacity) = (isOn, w, h, opacity);

    /// <summary>The view now looks through this camera.</summary>
    public void OnUsed()
    {
        cameraTran.Object.Active = false;
        if (HasTarget)
        {
            ShowTarget(false);
            // Only body and target say where a target camera is.
            PlaceRoot(Vector3.Zero, Transform.Rotation);
            Aim();
            tPos = targetTran!.Position;
        }
        UpdateVirtualPosToCamera(isAnim: false);
        Drawing.Surroundings.ShadowDistance = cameraNode.LensShadowsDis;
        UpdateCameraNode();
        ShowEffects();
    }

    /// <summary>The view looks through another one: this becomes a thing of the scene again.</summary>
    public void OnUnUser()
    {
        cameraTran.Object.Active = cameraIndex != 0;
        if (!HasTarget) return;
        targetTran!.Position = tPos;
        UpdateCameraAndTargetPos();
    }

    /// <summary>The view goes where this camera is.</summary>
    public void UpdateVirtualPosToCamera(bool isAnim, Action? callback = null)
    {
        var (view, position, rotation) = (RenderCamera.Transform, ViewTransform.Position, ViewTransform.Rotation);
        if (!isAnim)
        {
            (view.Position, view.Rotation) = (position, rotation);
            callback?.Invoke();
            return;
        }
        var (fromPosition, fromRotation) = (view.Position, view.Rotation);
        Tween.Run(view, EaseSeconds, t =>
        {
            view.Position = Vector3.Lerp(fromPosition, position, t);
            view.Rotation = Quaternion.Slerp(fromRotation, rotation, t);
        }, done: callback);
    }

    /// <summary>This camera goes where the view is.</summary>
    public void FollowView() => (ViewTransform.Position, ViewTransform.Rotation) = (RenderCamera.Transform.Position, RenderCamera.Transform.Rotation);
}
