/*
 * Paints the gizmo over the scene and builds the shapes that picking tests against. RenderObject
 * rebuilds the shared picture for its camera, strokes the contours and then draws the shapes, both
 * coloured by ColorOf. SetNearAxis calls BuildPicture as well, so the pointer is tested against
 * shapes built the same way as those drawn. The look depends on state that hovering and dragging
 * set: nearAxis, isTransforming, totalScaleAmount and totalRotationAmount.
 */
using System.Numerics;
using Tovix.Platform;
using static Tovix3.SublinePicture;

namespace Tovix3;

// Drawing the gizmo.
public sealed partial class ModelSublineCom
{
    const float ContourPx = 1.5f;
    const float CoveredOpacity = 0.3f;

    static readonly Vector4 disColor = Rgba(100, 100, 100, 120);
    static readonly Vector4 selectedColor = Rgba(255, 176, 0);
    static readonly Vector4 hoverColor = Rgba(255, 190, 0, 204);
    static readonly Vector4 allColor = Rgba(58, 58, 58);
    static readonly Vector4 circleColor = Rgba(216, 216, 216, 128);
    static readonly Vector4 minRingColor = Rgba(21, 21, 21);
    static readonly Vector4 maxRingColor = Rgba(255, 255, 255);
    /// <summary>
    /// Alpha 11 of 255 is about 4 percent, so the trackball barely tints the scene behind it;
    /// extSelectColor raises that to 14 percent.
    /// </summary>
    static readonly Vector4 extRingColor = Rgba(255, 255, 255, 11);
    static readonly Vector4 extSelectColor = Rgba(255, 186, 0, 36);
    static readonly Vector4[] AxisColors = [Rgba(255, 0, 37), Rgba(83, 255, 1), Rgba(0, 180, 255)];

    // Every handle has a contour; without it a blue arrow would disappear against a blue sky.
    static readonly Vector4 DarkContour = new(0, 0, 0, 0.4f);
    static readonly Vector4 LightContour = new(1, 1, 1, 0.4f);

    static Vector4 Rgba(int r, int g, int b, int a = 255) => new Vector4(r, g, b, a) / 255;

    void BuildPicture(Camera camera)
    {
        // Follows a target that other code has moved. During a drag Step updates the pivot, and
        // refreshing it here would overwrite a point set through UpdatePivotPoint(Vector3).
        if (!isTransforming) UpdatePivotPoint();
        var dragged = isTransforming ? nearAxis : Axis.None;
        if (lockOptTypes is { Count: ModeCount }) picture.Clear();   // the target cannot be changed at all
        else picture.Build(camera, new(ShownAxes(), sublineSize, transformType, contrlType, dragged, totalScaleAmount));
    }

    /// <summary>The axes to draw. During a rotation in global space they rotate with the target, to show the angle so far.</summary>
    AxisInfo ShownAxes()
    {
        var axes = new AxisInfo();
        axes.Set(targetObj!, pivotPoint, transformSpace);
        if (!isTransforming || transformType != SublineOptMode.Rotate || transformSpace != TransformSpace.Global) return axes;
        // After a turn of 90 degrees about Y, for example, an X direction of (1, 0, 0) is drawn as
        // (0, 0, -1).
        axes.xDirection = Vector3.Transform(axes.xDirection, totalRotationAmount);
        axes.yDirection = Vector3.Transform(axes.yDirection, totalRotationAmount);
        axes.zDirection = Vector3.Transform(axes.zDirection, totalRotationAmount);
        return axes;
    }

    void RenderObject(Camera camera)
    {
        // ShownAxes and Locked use targetObj without a null check, so this test has to come first.
        if (!isRenderObject || !targetObj.Alive() || !IsLayerVisible(camera, SceneLayers.Gizmo)) return;
        BuildPicture(camera);
        if (!OverlayPen.Begin(camera.SizePx)) return;
        var locked = Locked(transformType);
        // The contours go down before the shapes, so that the contour of one handle cannot cover a
        // neighbour that it crosses.
        foreach (ref readonly var shape in picture.Shapes)
            if (shape.Part is Part.Line or Part.End or Part.Ring or Part.Middle) DrawContour(shape, ColorOf(shape, locked));
        foreach (ref readonly var shape in picture.Shapes) Draw(shape, ColorOf(shape, locked));
        OverlayPen.End();
    }

    // Only the viewport's cameras hide overlays through their layer mask; capture cameras do not.
    internal static bool IsLayerVisible(Camera camera, int layer) =>
        camera != LayerCom.Get.cameraMini && camera != LayerCom.Get.cameraMain && camera != LayerCom.Get.cameraDeputy
        || (camera.Mask >> layer & 1) != 0;

    void DrawContour(in Shape shape, Vector4 color)
    {
        // Dark colours get the light contour: allColor sums to 3 * 58 / 255 = 0.68, while the red
        // axis sums to 1.15 and gets the dark one.
        var contour = color.X + color.Y + color.Z < 1 ? LightContour : DarkContour;
        contour.W *= color.W;
        if (shape.IsFilled) OverlayPen.Fill(picture.PointsOf(shape), contour, ContourPx, soft: 2);
        else OverlayPen.Stroke(picture.PointsOf(shape), shape.IsClosed, Width(shape) + ContourPx, contour, soft: 2);
    }

    void Draw(in Shape shape, Vector4 color)
    {
        color = new(color.X * shape.Shade, color.Y * shape.Shade, color.Z * shape.Shade, color.W);
        if (shape.Part == Part.Covered) color.W *= CoveredOpacity;
        if (shape.IsFilled) OverlayPen.Fill(picture.PointsOf(shape), color, shape.Part == Part.Side ? -0.5f : 0);
        else OverlayPen.Stroke(picture.PointsOf(shape), shape.IsClosed, Width(shape), color);
    }

    // The hovered or dragged handle is drawn slightly wider.
    float Width(in Shape shape) =>
        shape.HalfWidth + (shape.Axis == nearAxis && interactable && shape.Part is Part.Line or Part.Ring ? 0.6f : 0);

    Vector4 ColorOf(in Shape shape, in (bool X, bool Y, bool Z) locked)
    {
        // NearRing reports a hit on this ring as Axis.Any, so it must be compared as such to light
        // up. Its base colour below still comes from shape.Axis.
        var axis = contrlType == ContrlType.Old && shape is { Part: Part.Ring, Axis: Axis.X } ? Axis.Any : shape.Axis;
        if (!interactable || axis == Axis.X && locked.X || axis == Axis.Y && locked.Y || axis == Axis.Z && locked.Z) return disColor;
        var isActive = axis == nearAxis;
        // The order matters: Middle and Rim keep their colour even when active, while Dot comes
        // after the active case and so can be highlighted.
        return shape.Part switch
        {
            Part.Ball => isActive ? extSelectColor : extRingColor,
            Part.Middle => maxRingColor,
            Part.Rim => minRingColor,
            _ when isActive => isTransforming ? selectedColor : hoverColor,
            Part.Dot => circleColor,
            _ when shape.Axis is >= Axis.X and <= Axis.Z => AxisColors[shape.Axis - Axis.X],
            _ => allColor,
        };
    }
}
