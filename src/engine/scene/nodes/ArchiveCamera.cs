using System.Numerics;
using Google.Protobuf.WellKnownTypes;
using Tovix.Platform;
using Tovix3.Painting;
using Tovix3.Skies;
using Tovix3.Tools;
using VuVOD;
using static Tovix3.CameraNode.Types;
using static Tovix3.EditCameraPostEffects.Types;

namespace Tovix3;

/// <summary>
/// A scene camera with its own transform, lens, sky and post effects. The view looks through one of them, the current camera. Camera 0 is
/// the free working view, and the others are shot cameras.
/// </summary>
public sealed partial class ArchiveCamera() : ArchiveBase(NodeType.Camera, "镜头"), ILateUpdate
{
    const float EaseSeconds = 0.2f;
    const float DefaultNear = 3;   // slider position
    const float ClosestMetres = 0.04f;
    const float BodyMetres = 0.5f;
    const int GradientStart = 71;
    const int GradientEnd = 30;

    /// <summary>The camera indices in use.</summary>
    public static readonly IdIndexDic indexDic = new();

    CameraNode? _node;
    Viewpoint viewed;   // when the view last agreed with this camera
    long viewedVersion;   // of the viewpoint's transform then

    public int cameraIndex { get; private set; }
    /// <summary>The camera's visible body. A target camera moves by this transform.</summary>
    public Transform cameraTran { get; private set; } = null!;
    /// <summary>The orbit target.</summary>
    public Vector3 tPos { get; set; } = Vector3.UnitY;

    /// <summary>The mask that darkens the area outside the captured image. Its opacity ranges from 0 to 100.</summary>
    public int maskWidth { get; private set; } = 1;
    public int maskHeight { get; private set; } = 1;
    public float maskOpacity { get; private set; } = 85;
    public bool isMaskOn { get; private set; }

    /// <summary>A copy of the mask's settings.</summary>
    public CameraHollowOutMask Mask => new() { Index = cameraIndex, IsOn = isMaskOn, W = maskWidth, H = maskHeight, Opacity = maskOpacity };

    /// <summary>Whether the view looks through this camera.</summary>
    public bool IsCurrent => CameraCom.Get.curVCameraId == Object.Name;

    internal override bool MovesByItself => IsCurrent || cameraIndex == 0;

    /// <summary>How often something else than navigation has moved this camera while the view looked through it.</summary>
    public int MovesOfView { get; private set; }

    /// <summary>
    /// Call this when a command has moved the view, such as a note that brings its own. A shot camera holds a composed picture, so that is
    /// an edit, which undo takes back.
    /// </summary>
    /// <param name="byEdit">Whether this is part of an edit, so that undo takes it back in the free view, too.</param>
    internal void CountMove(bool byEdit = false)
    {
        if (byEdit || cameraIndex != 0) MovesOfView++;
    }

    /// <summary>True for cameras 0 and 1, which exist in every scene.</summary>
    public bool IsBuiltIn => cameraIndex is 0 or 1;

    public CameraNode cameraNode { get => _node ??= DefaultNode(); set => _node = value; }

    /// <summary>The camera's post effects.</summary>
    public VolumeProfile volumeProfile
    {
        get;
        private set
        {
            field = value;
            if (IsCurrent) Ring.Get.Execute<Volume>(volume => volume.OwnProfile = volumeProfile);
        }
    } = new();

    /// <summary>The transform that holds the viewpoint: the body of a target camera, and otherwise the node.</summary>
    public Transform ViewTransform => isTargetCamera ? cameraTran : Transform;
    internal override Transform Seen => ViewTransform;
    protected override Transform[] MovedParts => [ViewTransform];
    internal Camera RenderCamera => cameraIndex == 0 ? LayerCom.Get.cameraDeputy : LayerCom.Get.cameraMain;

    /// <summary>
    /// Up to the default setting the plane only keeps the depth buffer precise, and lies close enough for a hand or foot that fills the
    /// window. A plane that the user has moved further out is meant to cut.
    /// </summary>
    float NearMetres => cameraNode.Near > DefaultNear ? TovixUtils.ToLerp(cameraNode.Near, 0.3f, 10) : ClosestMetres;

    public void Init(int cameraIndex)
    {
        this.cameraIndex = cameraIndex;
        cameraTran = Transform.Child("camera")!;
        lineRenderer = Transform.Child("lineRenderer")!.Get<LineRenderer>()!;
        cameraTran.Object.Active = cameraIndex != 0;
        lineRenderer.Object.Active = false;
        tPos = IsBuiltIn ? Vector3.UnitY : Vector3.Zero;
    }

    protected override void Destroyed() => indexDic.RemoveId(cameraIndex);

    CameraNode DefaultNode()
    {
        var sizePx = LayerCom.Get.layers.Alive() ? PaintingCom.Get.MainShotSize : Vector2.One;
        return new()
        {
            CameraIndex = cameraIndex,
            Name = Object.Name,
            Object = index,
            Near = DefaultNear,
            Far = 90,
            Area = 20,
            AspectRatio = sizePx.X / sizePx.Y,
            LensShadowsDis = 10,
            IsShow3DText = true,
            IsShowAxisCube = true,
            IsShowRangeSubline = true,
            IsShowBg = true,
            IsShowHdr = true,
            HdrName = PaintedSkies.Default,
            Color = Grey(0),
            BgColorStart = Grey(GradientStart),
            BgColorEnd = Grey(GradientEnd),
        };
    }

    static Color256 Grey(int value) => new() { R = value, G = value, B = value, A = 255 };

    /// <summary>Applies the settings to the render camera, if this is the current camera.</summary>
    public void UpdateCameraNode()
    {
        if (!IsCurrent) return;
        SetUp(RenderCamera);
        Look.Apply();
        LayerCom.Get.SetViewSafeBoxState(cameraNode.SafeBoxState);
        cameraNode.FilterPath = "";   // the filter is already applied; reloading it would discard later edits
    }

    /// <summary>Gives a render camera the lens and the background colour of this one.</summary>
    internal void SetUp(Camera camera)
    {
        camera.FieldOfView = TovixUtils.ToLerp(cameraNode.Area, 1, 179);
        camera.Near = NearMetres;
        camera.Far = TovixUtils.ToLerp(cameraNode.Far, 11, 1000);
        if (cameraNode.Color != null) camera.Background = ProtocalTools.Color256ToColor(cameraNode.Color);
    }

    /// <summary>
    /// What the scene looks like through this camera. It includes no flat ambient colour in place of the sky's light: interiors would go
    /// dark at each camera switch.
    /// </summary>
    internal SceneLook Look => new()
    {
        Sky = AssetsCom.DefaultSky(cameraNode.IsShowHdr ? cameraNode.HdrName : nameof(TovixSceneProfile.SkyBoxType.None)),
        SkyExposure = TovixUtils.ToLerp(cameraNode.HdrScale, 1, 8),
        SkyRotation = TovixUtils.ToLerp(cameraNode.HdrAngle, 0, 360),
        ShadowDistance = cameraNode.LensShadowsDis,
        HasGradient = cameraNode.IsShowBg,
        GradientStart = ProtocalTools.Color256ToColor(cameraNode.BgColorStart ?? Grey(GradientStart)),
        GradientEnd = ProtocalTools.Color256ToColor(cameraNode.BgColorEnd ?? Grey(GradientEnd)),
        Effects = volumeProfile,
    };

    /// <summary>Returns null when the effect's settings cannot be read back.</summary>
    public Any? GetVolumeData(MsgType mType) => CameraPostTools.GetVolumeData(volumeProfile, mType);

    public void SetVolumeData(MsgType mType, Any msg)
    {
        CameraPostTools.SetVolumeData(volumeProfile, mType, msg);
        if (mType != MsgType.CameraLensType) return;
        cameraNode.Lens = (LensType)msg.Unpack<CameraLensType>().LType;
        ApplyLens();
    }

    /// <param name="position">From 0, the lens type's own distortion, to 100, the strongest one.</param>
    public void SetLensDistortion(float position)
    {
        cameraNode.LensDistortion = position;
        ApplyLens();
    }

    bool IsLensPlain => cameraNode is { Lens: LensType.Standard, LensDistortion: <= 0 };

    void ApplyLens()
    {
        var effect = volumeProfile.Get<LensDistortion>();
        effect.Active = !IsLensPlain;
        if (effect.Active) CameraPostTools.SetLens(effect, cameraNode.Lens, cameraNode.LensDistortion);
    }

    /// <summary>Replaces all post effects but the lens with a filter preset. An empty or unknown name removes them.</summary>
    public void SetFilter(string name)
    {
        volumeProfile = FilterTools.LoadPreset(name);
        cameraNode.FilterPath = name;
        if (!IsLensPlain) ApplyLens();
    }

    public void OnSetHollowOutMask(bool isOn, int w, int h, float opacity)
    {
        isMaskOn = isOn;
        maskWidth = w;
        maskHeight = h;
        maskOpacity = opacity;
    }

    /// <summary>Hides the camera's body while the view looks through it or stands inside it.</summary>
    void ShowBody() => cameraTran.Object.Active = cameraIndex != 0 && !IsCurrent
        && !(LayerCom.Get.layers.Alive() && Vector3.Distance(LayerCom.Get.mainCamera.Transform.Position, cameraTran.Position) < BodyMetres);

    /// <summary>Called when this camera becomes the current one.</summary>
    public void OnUsed()
    {
        ShowBody();
        if (HasTarget)
        {
            // A target camera's viewpoint is defined by its body and its target alone.
            PlaceRoot(Vector3.Zero, Transform.Rotation, Transform.LocalScale);
            UpdateCameraAndTargetPos();
        }
        UpdateVirtualPosToCamera(isAnim: false);
        UpdateCameraNode();
    }

    /// <summary>Called when another camera becomes current. This camera's body and target become visible again.</summary>
    public void OnUnUser()
    {
        ShowBody();
        UpdateCameraAndTargetPos();
    }

    /// <summary>
    /// Frames a figure that stands at the origin, or else what the view looks at. At the origin itself the camera would see only the floor
    /// and a foot.
    /// </summary>
    public void FaceSceneCenter()
    {
        var target = Vector3.UnitY;
        ViewTransform.Position = new(0, 1.2f, 3.2f);
        ViewTransform.LookAt(target);
        ViewTransform.Position = FreePlace.ForAimed(ViewTransform, ref target);
        SetOrbitTarget(target);
        ViewTransform.LookAt(tPos);
    }

    /// <summary>Where this camera stands. Setting it leaves the render camera alone.</summary>
    internal Viewpoint Viewpoint
    {
        get => new(ViewTransform.Position, ViewTransform.Rotation, tPos);
        set
        {
            ViewTransform.Position = value.Position;
            ViewTransform.Rotation = value.Rotation;
            SetOrbitTarget(value.Target);
            MarkAsViewed();
        }
    }

    /// <summary>Where this camera stands or, during a detour, where the view is that has left it.</summary>
    internal Viewpoint View
    {
        get => IsViewed ? CameraCom.Get.View : Viewpoint;
        set
        {
            if (IsViewed) CameraCom.Get.View = value;
            else
            {
                Viewpoint = value;
                if (IsCurrent) value.Reach(RenderCamera.Transform, seconds: 0);   // pages and captures show it
            }
        }
    }

    /// <summary>Whether the user sees the picture of this camera.</summary>
    internal bool IsViewed => CameraCom.Get.Viewed == this;

    /// <summary>Moves the render camera to this camera's view.</summary>
    public void UpdateVirtualPosToCamera(bool isAnim, Action? callback = null)
    {
        MarkAsViewed();
        InputCom.Get.ShowView(this, isAnim ? EaseSeconds : 0, callback);
    }

    /// <summary>Why this camera cannot be moved, as a message for the user. Null if it can, as always the free view.</summary>
    internal string? Hold => cameraIndex == 0 ? null : HoldOf(ViewTransform);

    /// <summary>The view agrees with this camera, or is not meant to.</summary>
    internal void MarkAsViewed()
    {
        viewedVersion = ViewTransform.Version;
        viewed = Viewpoint;
        if (HasTarget && IsCurrent) aimedVersion = AimVersion;
    }

    /// <summary>Takes the view along if something else has moved this camera, such as a typed number, a constraint or its group.</summary>
    void MoveViewAlong()
    {
        // A drag of the gizmo ends first, because it is measured in the view.
        if (!IsCurrent || ViewTransform.Version == viewedVersion || ModelSublineCom.Get.isTransforming) return;
        if (!HasTarget && !CameraCom.Get.IsOnDetour)
        {
            var targetInView = Vector3.Transform(tPos - viewed.Position, Quaternion.Inverse(viewed.Rotation));
            tPos = ViewTransform.Position + Vector3.Transform(targetInView, ViewTransform.Rotation);
        }
        MovesOfView++;
        MoveViewHere();
    }

    /// <summary>Puts the view where this camera is, without moving the orbit target. On a detour the view goes its own way.</summary>
    internal void MoveViewHere()
    {
        if (ViewTransform.Version == viewedVersion) return;
        if (IsViewed && CameraCom.Get.IsOnDetour) MarkAsViewed();
        else UpdateVirtualPosToCamera(isAnim: false);
    }
}
