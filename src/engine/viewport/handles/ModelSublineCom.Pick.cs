using System.Numerics;
using Tovix.Platform;
using static Tovix3.SublinePicture;

namespace Tovix3;

// Finding the gizmo handle under the pointer.
public sealed partial class ModelSublineCom
{
    Vector2 pressedAt;

    // No handle is highlighted over the user interface or during another gesture, because a press would not pick it.
    void Hover()
    {
        var isTouched = Input.Touches.Length > 0;
        if (isTouched && InputCom.Get.curCtrlLayer == CtrlLayer.Subline) return;   // pressed, but not moved yet
        var canHover = interactable && targetObj.Alive() && LayerCom.Get.layers.Alive() && InputCom.Get.inputMode == InputMode.Standard;
        if (!canHover || isTouched || UiEvents.PointerOver) nearAxis = Axis.None;
        else SetNearAxis(InputCom.Get.MousePosition.AsVector2());
    }

    /// <summary>
    /// Whether a press at this position hits the gizmo. Disabled handles count too, so that the press does not orbit the view, but give way
    /// to the bones and handles of a figure, which are highlighted through them.
    /// </summary>
    public bool IsSelect(Vector3 position)
    {
        if (isTransforming) return true;
        pressedAt = position.AsVector2();
        SetNearAxis(pressedAt);
        if (!interactable && OptModelIkCom.Get.IsSelect(position)) nearAxis = Axis.None;
        return nearAxis != Axis.None;
    }

    void SetNearAxis(Vector2 pointer)
    {
        nearAxis = Axis.None;
        if (!targetObj.Alive() || !myCamera.PixelRect.Contains(pointer) || !IsLayerVisible(myCamera, SceneLayers.Gizmo)) return;
        BuildPicture(myCamera);
        if (picture.Shapes.Length > 0) nearAxis = transformType == SublineOptMode.Rotate ? NearRing(pointer) : NearAxis(pointer);
    }

    Axis NearAxis(Vector2 pointer)
    {
        if (IsInCenter(pointer, sublineSize.maxRingRadius)) return Axis.Any;
        var endSize = transformType == SublineOptMode.Scale ? sublineSize.boxSize / 2 : sublineSize.triangleSize;
        var tolerance = sublineSize.minSelectedDistanceCheck + endSize;
        var end = HandleNearest(pointer, Part.End, tolerance);
        return end != Axis.None ? end : HandleNearest(pointer, Part.Line, sublineSize.minSelectedDistanceCheck + sublineSize.lineWidth);
    }

    Axis NearRing(Vector2 pointer)
    {
        var tolerance = sublineSize.minSelectedDistanceCheck + sublineSize.lineWidth;
        // In the simplified gizmo the centre disc rotates freely.
        if (contrlType == ContrlType.Old)
            return HandleNearest(pointer, Part.Ring, tolerance / 4) is var disc && disc == Axis.X ? Axis.Any : disc;
        if (!IsInCenter(pointer, sublineSize.extRingRadius)) return HandleNearest(pointer, Part.Ring, tolerance);
        // The trackball is large and transparent, so IK handles that show through it take priority.
        return IsInCenter(pointer, sublineSize.maxRingRadius) || !OptModelIkCom.Get.IsOnDisc(pointer) ? Axis.Any : Axis.None;
    }

    bool IsInCenter(Vector2 pointer, float radius) =>
        Vector2.Distance(pointer, myCamera.ToPixel(pivotPoint).AsVector2()) < radius * PixelsPerUnit(myCamera);

    /// <summary>The nearest handle within the tolerance. Ties go to the first axis, and the outer ring comes last.</summary>
    Axis HandleNearest(Vector2 pointer, Part part, float tolerance)
    {
        var nearest = Axis.None;
        var nearestDistance = tolerance * PixelsPerUnit(myCamera);
        foreach (var axis in (ReadOnlySpan<Axis>)[Axis.X, Axis.Y, Axis.Z, Axis.Cut])
            if (picture.Distance(pointer, axis, part) is var distance
                && (distance < nearestDistance || distance == nearestDistance && nearest == Axis.None))
            {
                nearest = axis;
                nearestDistance = distance;
            }
        return nearest;
    }
}
