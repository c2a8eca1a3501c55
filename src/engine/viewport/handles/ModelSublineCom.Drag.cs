using System.Numerics;
using Tovix.Platform;
using Tovix3.Tools;
using static Tovix3.EditSublineInfo.Types;

namespace Tovix3;

// A drag of a handle.
public sealed partial class ModelSublineCom
{
    const float StepMetres = 0.1f;      // of the pointer, while turning and scaling go by steps
    const float Smallest = 0.001f;      // scaled to nothing, an object could never be taken again

    /// <summary>What the handle was when it was taken, or when mode or target changed under the hand.</summary>
    sealed record Hold(Transform Target, SublineOptMode Mode, TransformSpace Space, SublineGrip Grip, bool IsLocked, Vector3 Position, Quaternion Rotation, Vector3 Scale)
    {
        public Vector3 Point;
    }

    float totalScaleAmount;
    Quaternion totalRotationAmount = Quaternion.Identity;
    Vector2 pointerAt;

    void OnOneTouchBegin(Vector3 position)
    {
        if (InputCom.Get.curCtrlLayer == CtrlLayer.Subline && nearAxis != Axis.None) StartDrag(pressedAt);
    }

    /// <summary>The present touch goes on as a free drag: for whoever has just put the handles under the finger.</summary>
    public void SetStartFollow()
    {
        if (!interactable || isTransforming) return;
        nearAxis = Axis.Any;
        StartDrag(Flat(InputCom.Get.MousePosition));
    }

    /// <summary>The same for a button of the interface.</summary>
    public void StartTouchByUI() => SetStartFollow();

    void StartDrag(Vector2 from)
    {
        if (!interactable || isTransforming || !targetObj.Alive() || IsLocked(transformType)) return;
        Start(ITransformSelected(from));
    }

    // The first step holds on only; from the next one on the target goes with the pointer.
    IEnumerator<Wait> ITransformSelected(Vector2 from)
    {
        isTransforming = true;
        pointerAt = from;
        onStartOpt?.Invoke(targetObj!);
        var hold = Take();
        ProtocalTools.SendProtocal(Method.OnTransformChangeBy3D);
        while (true)
        {
            yield return Wait.Frame;
            var isHeld = Input.Touches is [{ Phase: not (TouchPhase.Ended or TouchPhase.Cancelled) }];
            // A second finger begins something else, and the pointer is no longer the first one.
            var pointer = Input.Touches.Length == 1 ? Flat(InputCom.Get.MousePosition) : pointerAt;
            var hasChanged = false;
            if (targetObj.Alive())
            {
                if (hold == null || (hold.Target, hold.Mode, hold.Space) != (targetObj, transformType, transformSpace)) hold = Take();
                hasChanged = Step(hold, pointer);
            }
            pointerAt = pointer;
            if (isHeld || hasChanged) ProtocalTools.SendProtocal(Method.OnTransformChangeBy3D);
            if (isHeld) continue;
            if (hasChanged) yield return Wait.Frame;   // a limb comes after its handle, later in the frame
            break;
        }
        EndDrag();
    }

    Hold Take()
    {
        (totalScaleAmount, totalRotationAmount) = (0, Quaternion.Identity);
        var (target, axes, isTurn) = (targetObj!, new AxisInfo(), transformType == SublineOptMode.Rotate);
        axes.Set(target, pivotPoint, transformSpace);
        var radius = (isTurn && nearAxis == Axis.Any ? sublineSize.extRingRadius : sublineSize.lineLength) * SublinePicture.DepthMultiplier(myCamera, pivotPoint);
        var grip = new SublineGrip(myCamera, pointerAt, nearAxis, pivotPoint, axes[nearAxis], radius, isTurn);
        return new(target, transformType, transformSpace, grip, !interactable || IsLocked(transformType), target.Position, target.Rotation, target.LocalScale)
        {
            Point = grip.PointAt(myCamera, pointerAt),
        };
    }

    /// <summary>False when the target stays as it is.</summary>
    bool Step(Hold hold, Vector2 pointer)
    {
        var (target, point) = (hold.Target, hold.Grip.PointAt(myCamera, pointer));
        if (hold.IsLocked || !Maths.IsFinite(point)) return false;
        if (magnetismType == MagnetismType.Ctrl && hold.Mode != SublineOptMode.Move && Vector3.Distance(point, hold.Point) < StepMetres) return false;
        if (point == hold.Point && pointer == pointerAt) return false;
        hold.Point = point;
        var before = Values(target, hold.Mode);
        switch (hold.Mode)
        {
            case SublineOptMode.Move:
                if (Snapped(hold.Position + hold.Grip.Moved(point), pointer) is { } place) target.Position = place;
                break;
            case SublineOptMode.Rotate:
                totalRotationAmount = hold.Grip.Turned(point);
                target.Rotation = Quaternion.Normalize(totalRotationAmount * hold.Rotation);
                break;
            case SublineOptMode.Scale:
                totalScaleAmount = hold.Grip.Pulled(point, myCamera.Transform.Right);
                target.LocalScale = Scaled(hold);
                break;
        }
        ChannelBoxCom.Get.UpdateTransformByLimit(target, hold.Mode);
        UpdatePivotPoint();
        var change = Values(target, hold.Mode) - before;
        onInOpt?.Invoke(target, change);
        BoundBoxCom.Get.DrawTargetBounds();
        return change != Vector3.Zero;
    }

    static Vector3 Values(Transform target, SublineOptMode mode) => mode switch
    {
        SublineOptMode.Move => target.Position,
        SublineOptMode.Rotate => target.Euler,
        _ => target.LocalScale,
    };

    Vector3 Scaled(Hold hold)
    {
        var length = sublineSize.lineLength * SublinePicture.DepthMultiplier(myCamera, pivotPoint);
        var factor = 1 + totalScaleAmount / length;
        if (Math.Abs(factor) < Smallest) factor = Smallest;
        var even = hold.Scale * factor;
        return nearAxis == Axis.Any || IsUniform(hold.Target) ? even : ExtVector3.SetAxisValue(nearAxis, hold.Scale, even);
    }

    void EndDrag()
    {
        (isTransforming, totalScaleAmount, totalRotationAmount) = (false, 0, Quaternion.Identity);
        if (targetObj.Alive()) onEndOpt?.Invoke(targetObj);
        nearAxis = Axis.None;
        UpdatePivotPoint();
    }

    /// <summary>The handle that is held may not change the target.</summary>
    bool IsLocked(SublineOptMode mode)
    {
        var (x, y, z) = Locked(mode);
        return nearAxis switch { Axis.X => x, Axis.Y => y, Axis.Z => z, _ => x || y || z };
    }

    (bool X, bool Y, bool Z) Locked(SublineOptMode mode)
    {
        var target = targetObj!;
        if (target.Object.Above<ArchiveBase>() is { tranInfo: { IsLock: true } or { IsLockInDisplayLayer: true } }) return (true, true, true);
        return (ChannelBoxCom.Get.IsLock(target, mode, AxisType.X), ChannelBoxCom.Get.IsLock(target, mode, AxisType.Y), ChannelBoxCom.Get.IsLock(target, mode, AxisType.Z));
    }
}
