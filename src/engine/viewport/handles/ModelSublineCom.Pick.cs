using System.Numerics;
using Tovix.Platform;
using static Tovix3.SublinePicture;

namespace Tovix3;

// Which handle the pointer is on.
public sealed partial class ModelSublineCom
{
    Vector2 pressedAt;

    // Over the interface, or while another gesture runs, a press would take no handle: none lights up.
    void Hover()
    {
        var isTouched = Input.Touches.Length > 0;
        if (isTouched && InputCom.Get.curCtrlLayer == CtrlLayer.Subline) return;   // pressed, but not moved yet
        if (!interactable || !targetObj.Alive() || !LayerCom.Get.layers.Alive() || isTouched || UiEvents.PointerOver || InputCom.Get.inputMode != InputMode.Standard) nearAxis = Axis.None;
        else SetNearAxis(Flat(InputCom.Get.MousePosition));
    }

    /// <summary>Whether a press there belongs to the handles. Grey ones take it too, or the view would turn instead.</summary>
    public bool IsSelect(Vector3 position)
    {
        if (isTransforming) return true;
        pressedAt = Flat(position);
        SetNearAxis(pressedAt);
        return nearAxis != Axis.None;
    }

    void SetNearAxis(Vector2 pointer)
    {
        nearAxis = Axis.None;
        if (!targetObj.Alive()) return;
        BuildPicture(myCamera);
        if (picture.Shapes.Length > 0) nearAxis = transformType == SublineOptMode.Rotate ? NearRing(pointer) : NearAxis(pointer);
    }

    Axis NearAxis(Vector2 pointer)
    {
        if (IsWithin(pointer, sublineSize.maxRingRadius)) return Axis.Any;
        var grip = sublineSize.minSelectedDistanceCheck + (transformType == SublineOptMode.Scale ? sublineSize.boxSize / 2 : sublineSize.triangleSize);
        var end = HandleNearest(pointer, Part.End, grip);
        return end != Axis.None ? end : HandleNearest(pointer, Part.Line, sublineSize.minSelectedDistanceCheck + sublineSize.lineWidth);
    }

    Axis NearRing(Vector2 pointer)
    {
        var grip = sublineSize.minSelectedDistanceCheck + sublineSize.lineWidth;
        // Of the simple gizmo the disc in the middle stands for free turning.
        if (contrlType == ContrlType.Old) return HandleNearest(pointer, Part.Ring, grip / 4) is var disc && disc == Axis.X ? Axis.Any : disc;
        if (!IsWithin(pointer, sublineSize.extRingRadius)) return HandleNearest(pointer, Part.Ring, grip);
        // The ball is wide and clear: what one sees through it can be taken.
        return IsWithin(pointer, sublineSize.maxRingRadius) || !OptModelIkCom.Get.IsOnDisc(pointer) ? Axis.Any : Axis.None;
    }

    bool IsWithin(Vector2 pointer, float radius) => Vector2.Distance(pointer, Flat(myCamera.ToPixel(pivotPoint))) < radius * PixelsPerUnit(myCamera);

    /// <summary>Of equally near ones the first; the outer ring only where no axis is nearer.</summary>
    Axis HandleNearest(Vector2 pointer, Part part, float within)
    {
        var (nearest, least) = (Axis.None, within * PixelsPerUnit(myCamera));
        foreach (var axis in (ReadOnlySpan<Axis>)[Axis.X, Axis.Y, Axis.Z, Axis.Cut])
            if (picture.Distance(pointer, axis, part) is var distance && (distance < least || distance == least && nearest == Axis.None)) (nearest, least) = (axis, distance);
        return nearest;
    }

    static Vector2 Flat(Vector3 v) => new(v.X, v.Y);
}
