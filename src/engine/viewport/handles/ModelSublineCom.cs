using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3.Tools;
using VuVOD;
using static Tovix3.EditSublineInfo.Types;

namespace Tovix3;

/// <summary>
/// The handles that move, turn and scale the selected object, a figure's handle or a bone. They are put on one thing at a
/// time; what is selected with it goes along in <see cref="ObjSelectCom"/>.
/// </summary>
public sealed partial class ModelSublineCom : ComSingleton<ModelSublineCom>, IUpdate
{
    readonly SublinePicture picture = new();
    List<SublineOptMode>? lockOptTypes;
    bool isUpdatePos = true;
    IPivot? pivot;   // moved alone in this drag
    TransformSpace moveTranSpace, scaleTranSpace, rotateTranSpace = TransformSpace.Local;

    /// <summary>A drag of the handles begins and ends; between them its steps, each with what it changed.</summary>
    public Action<Transform>? onStartOpt;
    public Action<Transform?>? onEndOpt;
    /// <inheritdoc cref="onStartOpt"/>
    public Action<Transform, Vector3>? onInOpt;

    public Transform? targetObj { get; private set; }
    public SublineOptMode transformType { get; private set; }
    public ContrlType contrlType { get; private set; }
    public MagnetismType magnetismType { get; set; }
    public SublineSize sublineSize { get; } = new();

    /// <summary>The handles move the pivot of groups and props, not what hangs on it.</summary>
    public bool isChangeAxis { get; set; }

    /// <summary>False when the target may not be changed in this way: the handles are grey.</summary>
    public bool interactable { get; private set; } = true;
    public bool isTransforming { get; private set; }

    /// <summary>The handle that a press would take, or that is dragged.</summary>
    public Axis nearAxis { get; private set; }
    public Vector3 pivotPoint { get; private set; }

    /// <summary>Off while pictures are taken.</summary>
    public bool isRenderObject { get; set; } = true;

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
            pivot = isChangeAxis ? target.Get<IPivot>() : null;
            pivot?.CaptureContents();
        };
        onInOpt += (_, _) => pivot?.RestoreContents();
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

    /// <summary>Null hides the handles. <paramref name="updatePos"/>: they stay with the target when it moves.</summary>
    public void SetTarget(Transform? target, List<SublineOptMode>? lockedModes, bool updatePos)
    {
        (targetObj, lockOptTypes, isUpdatePos) = (target, lockedModes, updatePos);
        if (target == null) return;
        pivotPoint = target.Position;
        interactable = MayChange(transformType);
    }

    /// <summary>Null asks whether there is none.</summary>
    public bool IsTargetObj(Transform? target) => targetObj == target;

    /// <param name="isNotice">The host is told.</param>
    public void SetOptType(SublineOptMode mode, bool isNotice)
    {
        transformType = mode;
        interactable = MayChange(mode);
        if (!isNotice) return;
        ProtocalTools.SendProtocal(Method.SetSublineOptMode, new SetSublineOptMode { Mode = mode });
        EventManager.Post(MODEL_EVENT.UPDATE_SublineOptMode_UI, mode);
    }

    bool MayChange(SublineOptMode mode) => lockOptTypes == null || !lockOptTypes.Contains(mode);

    /// <summary>The target was moved by somebody else: the handles go after it.</summary>
    public void UpdatePivotPoint()
    {
        if (targetObj.Alive() && isUpdatePos) pivotPoint = targetObj.Position;
    }

    /// <summary>The target cannot follow a drag to where it is pulled: the handles stay at that point with it.</summary>
    public void UpdatePivotPoint(Vector3 point)
    {
        if (targetObj.Alive()) pivotPoint = point;
    }

    /// <summary>It is always scaled evenly.</summary>
    public static bool IsUniform(Transform target) => target.Get<ArchiveBase>() is { tranInfo.IsUniformScale: true };

    void IUpdate.Update(in Tick frame)
    {
        if (!isTransforming) Hover();
        if (Input.Pressed(Key.W)) SetOptType(SublineOptMode.Move, isNotice: true);
        if (Input.Pressed(Key.E)) SetOptType(SublineOptMode.Rotate, isNotice: true);
        if (Input.Pressed(Key.R)) SetOptType(SublineOptMode.Scale, isNotice: true);
        if (Input.Pressed(Key.T)) isChangeAxis = !isChangeAxis;
        if (Input.Pressed(Key.N)) contrlType = ContrlType.Default;
        if (Input.Pressed(Key.M)) contrlType = ContrlType.Old;
    }
}
