using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using static Tovix3.SetSelectionMode.Types;

namespace Tovix3;

// Hovering and picking.
public sealed partial class OptModelIkCom
{
    const float PickRadiusFraction = 0.022f;   // of the viewport height: how far a press may miss a handle

    /// <summary>Either a bone or handle, or one of the figure's two circles, but never both.</summary>
    readonly record struct PickResult(BonePoint? Point, Transform? Circle);

    // Set while the gizmo is in another mode because the user's mode is useless for the selected control.
    (SublineOptMode UserMode, SublineOptMode Override)? modeOverride;
    PickResult hovered;
    PickResult pressed;
    long hoverVersion;

    void IUpdate.Update(in Tick frame)
    {
        RestoreGizmoMode();
        if (Changes.Latest == hoverVersion && Input.Events.IsEmpty) return;
        if (ikCom.Alive() && ikCom.isActorLock != showsLocked) UpdateBoneActive();
        hovered = CanHover() ? Pick(InputCom.Get.MousePosition.AsVector2()) : default;
        hoverVersion = Changes.Latest;
    }

    /// <summary>What a press at the current pointer position would select.</summary>
    internal (BonePoint? Point, Transform? Circle) Hovered => (hovered.Point, hovered.Circle);

    /// <summary>Whether the user wants to select handles and bones in the view, and not only whole figures.</summary>
    static bool ArePartsSelectable => ObjSelectCom.Get.CanSelectObjType(ObjType.IK);

    /// <summary>The UI, the gizmo and any gesture in progress take priority over hovering.</summary>
    static bool CanHover() => LayerCom.Get.layers.Alive() && Input.Touches.IsEmpty && InputCom.Get.inputMode == InputMode.Standard
        && ModelSublineCom.Get.nearAxis == Axis.None && !UiEvents.PointerOver;

    /// <summary>Whether a press at this position hits one of the figure's handles, bones or circles.</summary>
    public bool IsSelect(Vector3 position)
    {
        pressed = Pick(position.AsVector2());
        return pressed != default;
    }

    /// <summary>Returns the nearest handle or circle within the pick radius, or else the bone under the pointer.</summary>
    PickResult Pick(Vector2 pixel)
    {
        var camera = LayerCom.Get.mainCamera;
        if (!camera.PixelRect.Contains(pixel)) return default;
        if (IsShownBy(camera))
        {
            var (handle, toHandle) = NearestHandle(pixel);
            var (circle, toCircle) = NearestCircle(pixel);
            if (handle != null && toHandle <= toCircle) return new(handle, null);
            if (circle != null) return new(null, circle);
        }
        return new(BoneAt(pixel), null);
    }

    public BonePoint? GetNearestBone(Vector2 pixel) =>
        (IsShownBy(LayerCom.Get.mainCamera) ? NearestHandle(pixel).Handle : null) ?? BoneAt(pixel);

    /// <summary>Whether the pixel is inside a handle's disc, and not merely within the pick radius.</summary>
    public bool IsOnDisc(Vector2 pixel) => IsShownBy(LayerCom.Get.mainCamera) && NearestHandle(pixel) is { Handle: not null, Distance: 0 };

    /// <summary>Returns the figure's model or node if the pixel is near its circle.</summary>
    public Transform? GetNearestCircle(Vector2 pixel) => IsShownBy(LayerCom.Get.mainCamera) ? NearestCircle(pixel).Circle : null;

    /// <summary>Returns the frontmost disc under the pointer, or else the one with the nearest edge.</summary>
    (BonePoint? Handle, float Distance) NearestHandle(Vector2 pixel)
    {
        var camera = LayerCom.Get.mainCamera;
        BonePoint? nearest = null;
        var minDistance = PickRadiusFraction * camera.SizePx.Y;
        var depth = 0f;
        var (start, end) = ArePartsSelectable ? GetShowBoneRange() : default;
        for (var i = Math.Max(start, ikStartIndex); i < end; i++)
        {
            if (!IsShown(fkPoints[i]) || fkPoints[i].ik is not { canOpt: true, lockInDisplayer: false }
                || DiscOf(fkPoints[i], camera) is not { } disc)
                continue;
            var palm = fkPoints[i].Knuckle is { } knuckle && camera.ToPixel(knuckle.Position) is { Z: > 0 } projected
                ? projected.AsVector2()
                : disc.Centre;
            var distance = Math.Max(DistanceToSegment(pixel, disc.Centre, palm) - disc.Radius, 0);
            if (distance < minDistance || distance == minDistance && (nearest == null || disc.Depth < depth))
            {
                nearest = fkPoints[i];
                minDistance = distance;
                depth = disc.Depth;
            }
        }
        return (nearest, minDistance);
    }

    BonePoint? BoneAt(Vector2 pixel)
    {
        if (!CanPose || !ArePartsSelectable || !ModelSublineCom.IsLayerVisible(LayerCom.Get.mainCamera, SceneLayers.Fk)) return null;
        if (curShowBoneType == ShowBoneType.IK && ikCom!.isShowSkin || ikCom!.fk.GetNearestBone(pixel) is not { } bone) return null;
        foreach (var point in fkPoints)
            if (point.tran == bone && point.optType == OptType.FK) return point;
        return null;
    }

    (Transform? Circle, float Distance) NearestCircle(Vector2 pixel)
    {
        var camera = LayerCom.Get.mainCamera;
        var pickRadius = PickRadiusFraction / 2 * camera.SizePx.Y;
        if (ikCom!.Transform.Parent is not { } node) return default;
        var toModel = BuildModelCircle(camera)
            ? Math.Max(Vector2.Distance(pixel, CentreOf(circle)) - Vector2.Distance(circle[0], CentreOf(circle)), 0)
            : float.PositiveInfinity;
        var toNode = BuildNodeCircle(camera, node) ? DistanceToCircle(pixel) : float.PositiveInfinity;
        if (Math.Min(toModel, toNode) > pickRadius) return (null, float.PositiveInfinity);
        return toModel <= toNode ? (ikCom.Transform, toModel) : (node, toNode);
    }

    float DistanceToCircle(Vector2 pixel)
    {
        var minDistance = float.PositiveInfinity;
        for (var i = 0; i < circle.Length; i++)
            minDistance = Math.Min(minDistance, DistanceToSegment(pixel, circle[i], circle[(i + 1) % circle.Length]));
        return minDistance;
    }

    static float DistanceToSegment(Vector2 pixel, Vector2 from, Vector2 to)
    {
        var segment = to - from;
        var fraction = Math.Clamp(Vector2.Dot(pixel - from, segment) / Math.Max(segment.LengthSquared(), 1e-6f), 0, 1);
        return Vector2.Distance(pixel, from + segment * fraction);
    }

    void OnClickDown(Vector3 position)
    {
        hovered = default;
        if (InputCom.Get.curCtrlLayer != CtrlLayer.IKOrFK || !ikCom.Alive()) return;
        if (pressed.Point is { } point) OptBone(point);
        else if (pressed.Circle is { } target) OptCircle(target);
    }

    // Resets the selection's origin, so that the next drag starts where this one ended.
    void OnClickUp(Vector3 position)
    {
        if (!ikCom.Alive() || InputCom.Get.curCtrlLayer == CtrlLayer.Subline) ObjSelectCom.Get.ResetRootPos();
    }

    /// <summary>The gizmo covers neighbouring handles. A click on it that drags nothing selects the one that shows through.</summary>
    void OnClick(Vector3 position)
    {
        if (InputCom.Get.curCtrlLayer != CtrlLayer.Subline || !ikCom.Alive() || !IsShownBy(LayerCom.Get.mainCamera)) return;
        var (handle, distance) = NearestHandle(position.AsVector2());
        if (handle != null && distance == 0 && !ModelSublineCom.Get.IsTargetObj(handle.control)) OptBone(handle, canDrag: false);
    }

    void OptBone(BonePoint point, bool canDrag = true)
    {
        lastSelectBone = point;
        var control = point.control;
        var handle = point.ik;
        List<SublineOptMode> locked = handle != null ? MaskOfPicked(handle) : point.fkPath == BonePath.Hips ? [] : [SublineOptMode.Move];
        if (ObjSelectCom.Get.selectMode != SelectionMode.Multi) ikCom!.fk.ClearSelect();
        ObjSelectCom.Get.OnOptSelect(control, handle != null ? ObjType.IK : ObjType.FK, locked, updatePos: true, is3DSelected: true);
        if (handle != null) ikCom!.OnIKUpdate();
        else
        {
            ikCom!.OnFKUpdate();
            ikCom.fk.OnBoneSelected(control, ObjSelectCom.Get.IsSelect(control));
        }
        // Nothing is selected if this tap deselected the control in multi-select mode, or started a lasso.
        if (!ModelSublineCom.Get.IsTargetObj(control)) return;
        var isRotateOnly = handle == null || locked.Contains(SublineOptMode.Move);
        ChooseGizmoMode(locked, isRotateOnly ? SublineOptMode.Rotate : SublineOptMode.Move);
        if (isRotateOnly || !canDrag) return;
        InputCom.Get.SetCurCtrlLayer(CtrlLayer.Subline);
        ModelSublineCom.Get.SetStartFollow();
    }

    /// <summary>
    /// Switches to a usable gizmo mode when the user's mode is locked for this control, since a disabled gizmo would confuse
    /// beginners. The user's mode returns with the next control that supports it.
    /// </summary>
    void ChooseGizmoMode(List<SublineOptMode> locked, SublineOptMode best)
    {
        var current = ModelSublineCom.Get.transformType;
        var userMode = modeOverride is { } saved && saved.Override == current ? saved.UserMode : current;
        var mode = GlobalSettingModel.Instance.isAutoChangeCtrl || locked.Contains(userMode) ? best : userMode;
        modeOverride = mode != userMode ? (userMode, mode) : null;
        if (mode != current) ModelSublineCom.Get.SetOptType(mode, isNotice: true);
    }

    /// <summary>Does the same for a control that a panel has selected by name.</summary>
    public void ChooseGizmoModeFor(Transform control, List<SublineOptMode> locked)
    {
        namedControl = control;
        if (IKCtrl.Of(control) is { } handle) locked = MaskOfPicked(handle);   // the panel's mask leaves modes that have no effect
        if (locked.Contains(SublineOptMode.Move) && locked.Contains(SublineOptMode.Rotate)) return;
        ChooseGizmoMode(locked, locked.Contains(SublineOptMode.Move) ? SublineOptMode.Rotate : SublineOptMode.Move);
    }

    /// <summary>Restores the user's gizmo mode once the control is no longer selected.</summary>
    void RestoreGizmoMode()
    {
        if (modeOverride is not { } saved || lastSelectBone is { } selected && ModelSublineCom.Get.IsTargetObj(selected.control)) return;
        if (namedControl.Alive() && ModelSublineCom.Get.IsTargetObj(namedControl)) return;
        modeOverride = null;
        if (ModelSublineCom.Get.transformType == saved.Override) ModelSublineCom.Get.SetOptType(saved.UserMode, isNotice: true);
    }

    /// <summary>Selects the whole figure.</summary>
    void OptCircle(Transform target)
    {
        ClearCurSelectBone();
        ikCom!.OnFKUpdate();
        // In multi-select mode this can deselect the figure.
        ObjSelectCom.Get.OnOptSelect(target, ObjType.Actor, null, updatePos: true, is3DSelected: true);
        ModelSublineCom.Get.SetOptType(SublineOptMode.Move, isNotice: true);
    }
}
