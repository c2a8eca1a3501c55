using System.Numerics;
using Tovix.Platform;
using Tovix3.Native;
using Tovix3.Tools;
using static Tovix3.EditSublineInfo.Types;

namespace Tovix3;

// Dragging a gizmo handle.
public sealed partial class ModelSublineCom
{
    const float StepMetres = 0.1f;   // pointer travel per step when rotation and scale are stepped
    const int MaxTurnFrames = 30;   // for the last turn of an arm or leg after the release
    const float MinScaleFactor = 0.001f;   // an object scaled to zero could never be picked again

    /// <summary>The state at the start of the drag, or at the last change of mode, space or target during it.</summary>
    sealed record DragStart(
        Transform Target, SublineOptMode Mode, TransformSpace Space, SublineGrip Grip, bool IsLocked,
        Vector3 Position, Quaternion Rotation, Vector3 Scale)
    {
        public Vector3 Point;
    }

    float totalScaleAmount;
    Quaternion totalRotationAmount = Quaternion.Identity;
    Vector2 lastPointer;

    /// <summary>Whether the current or last drag has changed its target. Otherwise it is only a click.</summary>
    internal bool HasMoved { get; private set; }

    bool CanStartDrag => interactable && interactableIgnoreColor && !isTransforming;

    void OnOneTouchBegin(Vector3 position)
    {
        if (InputCom.Get.curCtrlLayer == CtrlLayer.Subline && nearAxis != Axis.None) StartDrag(pressedAt);
    }

    /// <summary>
    /// Continues the current touch as a drag of the centre handle. For callers that have just placed the gizmo under the pointer.
    /// </summary>
    public void SetStartFollow()
    {
        if (!CanStartDrag) return;
        nearAxis = Axis.Any;
        StartDrag(InputCom.Get.MousePosition.AsVector2());
    }

    /// <summary>Starts such a drag from a button of the user interface.</summary>
    public void StartTouchByUI() => SetStartFollow();

    void StartDrag(Vector2 from)
    {
        if (!CanStartDrag || !targetObj.Alive() || IsLocked(transformType)) return;
        Start(ITransformSelected(from));
    }

    // The first step only records the start state. The target follows the pointer from the second step on.
    IEnumerator<Wait> ITransformSelected(Vector2 from)
    {
        isTransforming = true;
        HasMoved = false;
        lastPointer = from;
        onStartOpt?.Invoke(targetObj!);
        var start = CaptureDragStart();
        ProtocalTools.SendProtocal(Method.OnTransformChangeBy3D);
        while (true)
        {
            yield return Wait.Frame;
            if (Input.Touches is [{ Phase: TouchPhase.Cancelled }]) break;
            var isPressed = Input.Touches is [{ Phase: not TouchPhase.Ended }];
            // A second finger starts another gesture, and the pointer position no longer belongs to the first finger.
            var pointer = Input.Touches.Length == 1 ? InputCom.Get.MousePosition.AsVector2() : lastPointer;
            var hasChanged = false;
            if (targetObj.Alive())
            {
                if (start == null || (start.Target, start.Mode, start.Space) != (targetObj, transformType, transformSpace))
                    start = CaptureDragStart();
                hasChanged = Step(start, pointer);
            }
            lastPointer = pointer;
            HasMoved |= hasChanged;
            if (isPressed || hasChanged) ProtocalTools.SendProtocal(Method.OnTransformChangeBy3D);
            if (isPressed) continue;
            if (hasChanged) yield return Wait.Frame;   // let the IK solver apply the last step, later in this frame
            for (var i = 0; i < MaxTurnFrames && targetObj?.Get<IKCtrl>() is { ikCore.IsTurning: true }; i++) yield return Wait.Frame;
            break;
        }
        EndDrag();
    }

    DragStart CaptureDragStart()
    {
        totalScaleAmount = 0;
        totalRotationAmount = Quaternion.Identity;
        var target = targetObj!;
        var axes = new AxisInfo();
        var isRotation = transformType == SublineOptMode.Rotate;
        axes.Set(target, pivotPoint, transformSpace);
        var size = isRotation && nearAxis == Axis.Any ? sublineSize.extRingRadius : sublineSize.lineLength;
        var radius = size * SublinePicture.GetDistanceMultiplier(myCamera, pivotPoint);
        var axis = DragsUpright(target) ? Vector3.UnitY : axes[nearAxis];
        var grip = new SublineGrip(myCamera, lastPointer, nearAxis, pivotPoint, axis, radius, isRotation);
        var isLocked = !interactable || IsLocked(transformType);
        return new(target, transformType, transformSpace, grip, isLocked, target.Position, target.Rotation, target.LocalScale)
        {
            Point = grip.PointAt(myCamera, lastPointer),
        };
    }

    /// <summary>Whether hands and feet that are dragged now stay out of the body. An axis is there to put them anywhere.</summary>
    internal bool IsDraggedFreely =>
        isTransforming && nearAxis == Axis.Any && transformType == SublineOptMode.Move && magnetismType == MagnetismType.None;

    /// <summary>
    /// Hips are dragged in an upright plane unless the view is steep. In the tilted plane of the view, lowering them would also pull
    /// them toward the camera and off balance.
    /// </summary>
    bool DragsUpright(Transform target) => nearAxis == Axis.Any && transformType == SublineOptMode.Move
        && target.Get<IKCtrl>() is { Kind: HandleKind.Body } && Math.Abs(myCamera.Transform.Forward.Y) < 0.7f;

    /// <summary>Applies one drag step. Returns whether the target changed.</summary>
    bool Step(DragStart start, Vector2 pointer)
    {
        var target = start.Target;
        var point = start.Grip.PointAt(myCamera, pointer);
        if (start.IsLocked || !Maths.IsFinite(point)) return false;
        var isStepped = magnetismType == MagnetismType.Ctrl && start.Mode != SublineOptMode.Move;
        if (isStepped && Vector3.Distance(point, start.Point) < StepMetres) return false;
        if (point == start.Point && pointer == lastPointer) return false;
        start.Point = point;
        var before = ChannelValues(target, start.Mode);
        switch (start.Mode)
        {
            case SublineOptMode.Move:
                TranslatePositionByMagnetism(target, start.Position + start.Grip.Translation(point), pointer);
                break;
            case SublineOptMode.Rotate:
                totalRotationAmount = start.Grip.Rotation(point);
                target.Rotation = Quaternion.Normalize(totalRotationAmount * start.Rotation);
                break;
            case SublineOptMode.Scale:
                totalScaleAmount = start.Grip.ScaleDistance(point, myCamera.Transform.Right);
                target.LocalScale = Scaled(start);
                break;
        }
        CheckLock(target, start.Mode);
        var change = ChannelValues(target, start.Mode) - before;
        StepListeners(start.Mode)?.Invoke(target, change);
        onInOpt?.Invoke(target, change);
        BoundBoxCom.Get.DrawTargetBounds();
        return change != Vector3.Zero;
    }

    /// <summary>Clamps the target to its channel limits, and keeps the gizmo on it.</summary>
    void CheckLock(Transform target, SublineOptMode mode)
    {
        ChannelBoxCom.Get.UpdateTransformByLimit(target, mode);
        UpdatePivotPoint();
    }

    Action<Transform, Vector3>? StepListeners(SublineOptMode mode) => mode switch
    {
        SublineOptMode.Move => onInOptByMove,
        SublineOptMode.Rotate => onInOptByRotate,
        _ => onInOptByScale,
    };

    static Vector3 ChannelValues(Transform target, SublineOptMode mode) => mode switch
    {
        SublineOptMode.Move => target.Position,
        SublineOptMode.Rotate => target.Euler,
        _ => target.LocalScale,
    };

    Vector3 Scaled(DragStart start)
    {
        var length = sublineSize.lineLength * SublinePicture.GetDistanceMultiplier(myCamera, pivotPoint);
        var factor = 1 + totalScaleAmount / length;
        if (Math.Abs(factor) < MinScaleFactor) factor = MinScaleFactor;
        var uniform = start.Scale * factor;
        return nearAxis == Axis.Any || IsUniform(start.Target) ? uniform : ExtVector3.SetAxisValue(nearAxis, start.Scale, uniform);
    }

    void EndDrag()
    {
        isTransforming = false;
        totalScaleAmount = 0;
        totalRotationAmount = Quaternion.Identity;
        if (targetObj.Alive()) onEndOpt?.Invoke(targetObj);
        EngineChangeCom.Get.Report();
        nearAxis = Axis.None;
        UpdatePivotPoint();
    }

    /// <summary>Whether a lock prevents the active handle from changing the target.</summary>
    bool IsLocked(SublineOptMode mode)
    {
        var (x, y, z) = Locked(mode);
        return nearAxis switch { Axis.X => x, Axis.Y => y, Axis.Z => z, _ => x || y || z };
    }

    (bool X, bool Y, bool Z) Locked(SublineOptMode mode)
    {
        var target = targetObj!;
        if (target.Object.Above<ArchiveBase>() is { IsLocked: true }) return (true, true, true);
        return (
            ChannelBoxCom.Get.IsLock(target, mode, AxisType.X),
            ChannelBoxCom.Get.IsLock(target, mode, AxisType.Y),
            ChannelBoxCom.Get.IsLock(target, mode, AxisType.Z));
    }
}
