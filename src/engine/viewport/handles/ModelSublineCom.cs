using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3.Native;
using Tovix3.Tools;
using VuVOD;
using static Tovix3.EditSublineInfo.Types;

namespace Tovix3;

/// <summary>
/// The transform gizmo, which moves, rotates and scales an object, an IK handle or a bone. It has one target at a time; <see
/// cref="ObjSelectCom"/> applies the same change to the rest of the selection.
/// </summary>
public sealed partial class ModelSublineCom : ComSingleton<ModelSublineCom>, IUpdate
{
    const int ModeCount = 3;

    readonly SublinePicture picture = new();
    List<SublineOptMode>? lockOptTypes;
    bool isUpdatePos = true;
    bool interactableIgnoreColor = true;
    KeptPlaces? contents;   // set while a drag moves only the pivot
    bool isPivotKeyOn;   // T has begun the adjustment of this target's pivot, which ends with its selection
    TransformSpace moveTranSpace;
    TransformSpace scaleTranSpace;
    TransformSpace rotateTranSpace = TransformSpace.Local;

    /// <summary>Raised at the start of a drag.</summary>
    public Action<Transform>? onStartOpt;
    /// <summary>Raised at the end of a drag.</summary>
    public Action<Transform?>? onEndOpt;
    /// <summary>Raised for each drag step, with the change that the step made.</summary>
    public Action<Transform, Vector3>? onInOpt;
    // The same event, for one mode each.
    public Action<Transform, Vector3>? onInOptByMove;
    public Action<Transform, Vector3>? onInOptByRotate;
    public Action<Transform, Vector3>? onInOptByScale;

    public Transform? targetObj { get; private set; }
    public SublineOptMode transformType { get; private set; }
    public ContrlType contrlType { get; private set; }
    public MagnetismType magnetismType { get; set; }
    public SublineSize sublineSize { get; } = new();

    /// <summary>When true, the gizmo moves the pivot of a group or prop and leaves its children in place.</summary>
    public bool isChangeAxis { get; set; }

    /// <summary>Whether the current drag leaves the object itself in place.</summary>
    internal bool MovesOnlyPivot => contents != null;

    /// <summary>False when the current mode is locked for the target. The handles are then drawn grey.</summary>
    public bool interactable { get; private set; } = true;
    public bool isTransforming { get; private set; }

    /// <summary>The hovered or dragged handle.</summary>
    public Axis nearAxis { get; private set; }
    public Vector3 pivotPoint { get; private set; }

    /// <summary>False during captures.</summary>
    public bool isRenderObject { get; private set; } = true;

    public Camera myCamera => LayerCom.Get.mainCamera;

    public TransformSpace transformSpace => transformType switch
    {
        SublineOptMode.Move => moveTranSpace,
        SublineOptMode.Rotate => rotateTranSpace,
        _ => scaleTranSpace,
    };

    protected override void Created()
    {
        On<SetSublineOptMode>(Method.SetSublineOptMode, request => SetOptType(request.Mode, isNotice: false));
        On<SetSublineTransformSpace>(Method.SetSublineTransformSpace, SetSpace);
        On<SetSublineControllerStyle>(Method.SetSublineControllerStyle, request => contrlType = (ContrlType)request.Style);
        On<SetSublineSizeType>(Method.SetSublineSizeType, SetSize);
        On<EditSublineInfo>(Method.EditSublineInfo, Edit);
        onStartOpt += target =>
        {
            // A constraint would take the pivot back, and the contents with it.
            contents = isChangeAxis && !ConstraintCom.Get.Prevents(transformType, target) && target.Get<IPivot>() is { } pivot
                ? new(pivot.Contents) : null;
        };
        onInOpt += (_, _) => contents?.Restore();
    }

    protected override void TurnedOn()
    {
        InputCom.Get.RegistCtrlLayer(CtrlLayer.Subline, IsSelect);
        CameraCom.Get.RegistGLRenderLayer(GLRenderLayer.MODEL_SUBLINE, RenderObject);
        InputCom.Get.onOneTouchBeginEvt += OnOneTouchBegin;
    }

    protected override void TurnedOff()
    {
        CameraCom.Get.RemoveGLRenderLayer(GLRenderLayer.MODEL_SUBLINE);
        InputCom.Get.onOneTouchBeginEvt -= OnOneTouchBegin;
        SetTarget(null, null, updatePos: true);
    }

    void SetSpace(SetSublineTransformSpace request)
    {
        var space = (TransformSpace)request.Space;
        switch (request.Mode)
        {
            case SublineOptMode.Move: moveTranSpace = space; break;
            case SublineOptMode.Rotate: rotateTranSpace = space; break;
            case SublineOptMode.Scale: scaleTranSpace = space; break;
        }
    }

    void SetSize(SetSublineSizeType request)
    {
        if (request.SType != SublineSizeType.Null)
        {
            sublineSize.SetScale(request.SType);
            return;
        }
        request.SType = sublineSize.sizeType;
        ProtocalTools.SendProtocal(Method.SetSublineSizeType, request);
    }

    void Edit(EditSublineInfo request)
    {
        switch (request.OperType)
        {
            case OperType.SetIsAdjAxis:
                isChangeAxis = request.OptBool;
                isPivotKeyOn = false;
                contrlType = isChangeAxis ? ContrlType.Old : ContrlType.Default;
                return;
            case OperType.SetMagnetismType:
                magnetismType = (MagnetismType)(int)request.OptValue;
                return;
            case OperType.GetIsAdjAxis: request.OptBool = isChangeAxis; break;
            case OperType.GetMagnetismType: request.OptValue = (float)magnetismType; break;
            default: return;
        }
        ProtocalTools.SendProtocal(Method.EditSublineInfo, request);
    }

    /// <summary>Attaches the gizmo; null hides it. With <paramref name="updatePos"/> the gizmo follows the target when it moves.</summary>
    public void SetTarget(Transform? target, List<SublineOptMode>? lockedModes, bool updatePos)
    {
        if (isPivotKeyOn && target != targetObj) isChangeAxis = isPivotKeyOn = false;
        targetObj = target;
        lockOptTypes = lockedModes;
        isUpdatePos = updatePos;
        interactableIgnoreColor = true;
        if (target == null) return;
        pivotPoint = target.Position;
        interactable = IsModeAllowed(transformType);
    }

    /// <summary>Pass null to test whether the gizmo has no target.</summary>
    public bool IsTargetObj(Transform? target) => targetObj == target;

    /// <param name="isNotice">Whether to notify the host and the user interface.</param>
    public void SetOptType(SublineOptMode mode, bool isNotice)
    {
        transformType = mode;
        interactable = IsModeAllowed(mode);
        if (!isNotice) return;
        ProtocalTools.SendProtocal(Method.SetSublineOptMode, new SetSublineOptMode { Mode = mode });
        EngineChangeCom.Get.Report();
    }

    public void SetIsRenderObject(bool isOn) => isRenderObject = isOn;

    /// <summary>Overrides the lock of the current mode, until the target or the mode changes.</summary>
    public void SetInteractable(bool isOn) => interactable = isOn;

    /// <summary>False prevents drags without greying the handles, until the next <see cref="SetTarget"/>.</summary>
    public void SetInteractableIgnoreColor(bool isOn) => interactableIgnoreColor = isOn;

    bool IsModeAllowed(SublineOptMode mode) => lockOptTypes == null || !lockOptTypes.Contains(mode);

    /// <summary>Moves the gizmo to its target, after other code has moved the target.</summary>
    public void UpdatePivotPoint()
    {
        if (targetObj.Alive() && isUpdatePos) pivotPoint = targetObj.Position;
    }

    /// <summary>Places the gizmo at the point that the target actually reached, for example when a limb cannot reach the pointer.</summary>
    public void UpdatePivotPoint(Vector3 point)
    {
        if (targetObj.Alive()) pivotPoint = point;
    }

    /// <summary>Whether the target only allows uniform scaling.</summary>
    public static bool IsUniform(Transform target) => target.Get<ArchiveBase>() is { tranInfo.IsUniformScale: true };

    void IUpdate.Update(in Tick frame)
    {
        if (!isTransforming) Hover();
        // Shortcuts with Ctrl belong to the host. Not Input.Held: Ctrl may be up again by the end of a slow frame.
        foreach (ref readonly var e in Input.Events)
            if (e.Kind == InputKind.KeyDown && (e.Modifiers & Modifiers.Ctrl) != 0) return;
        foreach (ref readonly var e in Input.Events)
            if (e is { Kind: InputKind.KeyDown, Repeat: false, Taken: false }) OnKey(e.Key);
    }

    void OnKey(Key key)
    {
        switch (key)
        {
            case Key.W: SetOptType(SublineOptMode.Move, isNotice: true); break;
            case Key.E: SetOptType(SublineOptMode.Rotate, isNotice: true); break;
            case Key.R: SetOptType(SublineOptMode.Scale, isNotice: true); break;
            case Key.T: TogglePivotAdjustment(); break;
            case Key.N: ChooseStyle(ContrlType.Default, "控制器已恢复为三轴样式"); break;
            case Key.M: ChooseStyle(ContrlType.Old, "控制器已简化，不显示箭头；按 N 键恢复"); break;
        }
    }

    // Pressed by mistake, M takes the arrows away and T lets them leave the object behind. The tips name the way back.

    void ChooseStyle(ContrlType style, string tip)
    {
        if (contrlType != style) EventManager.Tips(tip);
        contrlType = style;
    }

    void TogglePivotAdjustment()
    {
        if (!isChangeAxis && (!targetObj.Alive() || targetObj.Get<IPivot>() == null))
        {
            EventManager.Tips("只有道具和组的轴心可以调整，请先选中一个");
            return;
        }
        isChangeAxis = isPivotKeyOn = !isChangeAxis;
        EventManager.Tips(isChangeAxis ? "拖动只移动轴心，物体保持不动；再按 T 键结束" : "轴心调整已结束");
        EngineChangeCom.Get.Report();
    }
}
