using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using static Tovix3.SetSelectionMode.Types;

namespace Tovix3;

// What the pointer is on, and what a press takes.
public sealed partial class OptModelIkCom
{
    const float FingerShare = 0.022f;   // of the picture's height: so far beside a handle one may press

    /// <summary>A bone or handle, or one of the figure's two circles: never both.</summary>
    readonly record struct Spot(BonePoint? Point, Transform? Circle);

    // The gizmo that was chosen, while the control that is held has no use for it.
    (SublineOptMode Chosen, SublineOptMode Lent)? lentMode;
    Spot hovered, pressed;
    long seenAt;

    void IUpdate.Update(in Tick frame)
    {
        ReturnMode();
        if (Changes.Latest == seenAt && Input.Events.IsEmpty) return;
        hovered = IsFree() ? Find(Flat(InputCom.Get.MousePosition)) : default;
        seenAt = Changes.Latest;
    }

    /// <summary>What a press would take now.</summary>
    internal (BonePoint? Point, Transform? Circle) Hovered => (hovered.Point, hovered.Circle);

    /// <summary>The interface and the gizmo come first, and a gesture that runs keeps the pointer to itself.</summary>
    static bool IsFree() => LayerCom.Get.layers.Alive() && Input.Touches.IsEmpty && InputCom.Get.inputMode == InputMode.Standard
        && ModelSublineCom.Get.nearAxis == Axis.None && !UiEvents.PointerOver;

    /// <summary>Whether a press there belongs to the figure's handles.</summary>
    public bool IsSelect(Vector3 position)
    {
        pressed = Find(Flat(position));
        return pressed != default;
    }

    /// <summary>The nearest handle or circle within a finger's width; where there is none, the bone under the pointer.</summary>
    Spot Find(Vector2 pixel)
    {
        if (!IsShownBy(LayerCom.Get.mainCamera)) return default;
        var (handle, toHandle) = NearestHandle(pixel);
        var (circle, toCircle) = NearestCircle(pixel);
        if (handle != null && toHandle <= toCircle) return new(handle, null);
        return circle != null ? new(null, circle) : new(BoneAt(pixel), null);
    }

    public BonePoint? GetNearestBone(Vector2 pixel) => IsShownBy(LayerCom.Get.mainCamera) ? NearestHandle(pixel).Handle ?? BoneAt(pixel) : null;

    /// <summary>Not only near a handle's disc.</summary>
    public bool IsOnDisc(Vector2 pixel) => IsShownBy(LayerCom.Get.mainCamera) && NearestHandle(pixel) is { Handle: not null, Distance: 0 };

    /// <summary>The figure's model or its node, by the circle that stands for it.</summary>
    public Transform? GetNearestCircle(Vector2 pixel) => IsShownBy(LayerCom.Get.mainCamera) ? NearestCircle(pixel).Circle : null;

    /// <summary>Under the pointer lies the one that is drawn over the others; beside them all, the nearest edge counts.</summary>
    (BonePoint? Handle, float Distance) NearestHandle(Vector2 pixel)
    {
        var camera = LayerCom.Get.mainCamera;
        var (nearest, least, depth) = ((BonePoint?)null, FingerShare * camera.SizePx.Y, 0f);
        var (start, end) = GetShowBoneRange();
        for (var i = Math.Max(start, ikStartIndex); i < end; i++)
        {
            if (!IsShown(fkPoints[i]) || fkPoints[i].ik is not { canOpt: true, lockInDisplayer: false } || DiscOf(fkPoints[i], camera) is not { } disc) continue;
            var palm = fkPoints[i].Knuckle is { } knuckle && camera.ToPixel(knuckle.Position) is { Z: > 0 } seen ? Flat(seen) : disc.Middle;
            var distance = Math.Max(DistanceToLine(pixel, disc.Middle, palm) - disc.Radius, 0);
            if (distance < least || distance == least && (nearest == null || disc.Depth < depth)) (nearest, least, depth) = (fkPoints[i], distance, disc.Depth);
        }
        return (nearest, least);
    }

    BonePoint? BoneAt(Vector2 pixel)
    {
        if (curShowBoneType == ShowBoneType.IK && ikCom!.isShowSkin || ikCom!.fk.GetNearestBone(pixel) is not { } bone) return null;
        return fkPoints.Find(point => point.tran == bone && point.optType == OptType.FK);
    }

    (Transform? Circle, float Distance) NearestCircle(Vector2 pixel)
    {
        var (camera, grip) = (LayerCom.Get.mainCamera, FingerShare / 2 * LayerCom.Get.mainCamera.SizePx.Y);
        if (ikCom!.Transform.Parent is not { } node) return default;
        var toModel = BuildModelCircle(camera) ? Math.Max(Vector2.Distance(pixel, Middle(circle)) - Vector2.Distance(circle[0], Middle(circle)), 0) : float.PositiveInfinity;
        var toNode = BuildNodeCircle(camera, node) ? DistanceToCircle(pixel) : float.PositiveInfinity;
        if (Math.Min(toModel, toNode) > grip) return (null, float.PositiveInfinity);
        return toModel <= toNode ? (ikCom.Transform, toModel) : (node, toNode);
    }

    float DistanceToCircle(Vector2 pixel)
    {
        var least = float.PositiveInfinity;
        for (var i = 0; i < circle.Length; i++) least = Math.Min(least, DistanceToLine(pixel, circle[i], circle[(i + 1) % circle.Length]));
        return least;
    }

    static float DistanceToLine(Vector2 pixel, Vector2 from, Vector2 to)
    {
        var way = to - from;
        return Vector2.Distance(pixel, from + way * Math.Clamp(Vector2.Dot(pixel - from, way) / Math.Max(way.LengthSquared(), 1e-6f), 0, 1));
    }

    void OnClickDown(Vector3 position)
    {
        hovered = default;
        if (InputCom.Get.curCtrlLayer != CtrlLayer.IKOrFK || !ikCom.Alive()) return;
        if (pressed.Point is { } point) Take(point);
        else if (pressed.Circle is { } whole) OptCircle(whole);
    }

    // What is selected with the handle starts from where the drag has left it.
    void OnClickUp(Vector3 position)
    {
        if (!ikCom.Alive() || InputCom.Get.curCtrlLayer == CtrlLayer.Subline) ObjSelectCom.Get.ResetRootPos();
    }

    void Take(BonePoint point)
    {
        lastSelectBone = point;
        var (control, handle) = (point.control, point.ik);
        List<SublineOptMode> locked = handle != null ? GetMaskByIKCtrl(handle) : point.fkPath == BonePath.Hips ? [] : [SublineOptMode.Move];
        if (ObjSelectCom.Get.selectMode != SelectionMode.Multi) ikCom!.fk.ClearSelect();
        ObjSelectCom.Get.OnOptSelect(control, handle != null ? ObjType.IK : ObjType.FK, locked, updatePos: true, is3DSelected: true);
        if (handle != null) ikCom!.OnIKUpdate();
        else
        {
            ikCom!.OnFKUpdate();
            ikCom.fk.OnBoneSelected(control, ObjSelectCom.Get.IsSelect(control));
        }
        // Among several, a second tap lets go of it; and where a lasso is drawn, nothing is taken.
        if (!ModelSublineCom.Get.IsTargetObj(control)) return;
        var isTurnedOnly = handle == null || locked.Contains(SublineOptMode.Move);
        Suit(locked, isTurnedOnly ? SublineOptMode.Rotate : SublineOptMode.Move);
        if (isTurnedOnly) return;
        InputCom.Get.SetCurCtrlLayer(CtrlLayer.Subline);
        ModelSublineCom.Get.SetStartFollow();
    }

    /// <summary>
    /// A grey gizmo would leave a beginner helpless: where the chosen one can do nothing, another steps in until the next
    /// control that the chosen one suits.
    /// </summary>
    void Suit(List<SublineOptMode> locked, SublineOptMode best)
    {
        var present = ModelSublineCom.Get.transformType;
        var chosen = lentMode is { } lent && lent.Lent == present ? lent.Chosen : present;
        var mode = GlobalSettingModel.Instance.isAutoChangeCtrl || locked.Contains(chosen) ? best : chosen;
        lentMode = mode != chosen ? (chosen, mode) : null;
        if (mode != present) ModelSublineCom.Get.SetOptType(mode, isNotice: true);
    }

    /// <summary>What is selected after it gets the gizmo that was chosen.</summary>
    void ReturnMode()
    {
        if (lentMode is not { } lent || lastSelectBone is { } taken && ModelSublineCom.Get.IsTargetObj(taken.control)) return;
        lentMode = null;
        if (ModelSublineCom.Get.transformType == lent.Lent) ModelSublineCom.Get.SetOptType(lent.Chosen, isNotice: true);
    }

    /// <summary>The figure as a whole.</summary>
    void OptCircle(Transform whole)
    {
        ClearCurSelectBone();
        ikCom!.OnFKUpdate();
        ObjSelectCom.Get.OnOptSelect(whole, ObjType.Actor, null, updatePos: true, is3DSelected: true);   // among several, that may let go of the figure
        ModelSublineCom.Get.SetOptType(SublineOptMode.Move, isNotice: true);
    }

    static Vector2 Flat(Vector3 v) => new(v.X, v.Y);
}
