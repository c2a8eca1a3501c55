using System.Numerics;

namespace Tovix3;

// A rectangle drawn over the picture, and what it catches.
public sealed partial class ObjSelectCom
{
    Vector2 lassoStartPos;   // pixels of the window

    /// <summary>From the start of a lasso to its end: drags belong to it.</summary>
    public bool startLasso { get; private set; }

    public void OnLassoStart()
    {
        (lassoStartPos, startLasso) = (InputCom.Get.PointerPosition, true);
        ClearSelectEntitys();
        if (LayerCom.Get.selectBoxRect is not { } frame) return;
        (frame.Anchored, frame.Size) = (lassoStartPos, Vector2.Zero);
        frame.Object.Active = true;
    }

    public void OnLassoing()
    {
        if (LayerCom.Get.selectBoxRect is not { } frame) return;
        var way = InputCom.Get.PointerPosition - lassoStartPos;
        if (way.X != 0 && way.Y != 0) frame.Pivot = new(way.X > 0 ? 0 : 1, way.Y > 0 ? 0 : 1);
        frame.Size = Vector2.Abs(way);
    }

    public void OnLassoEnd()
    {
        var (from, to) = (lassoStartPos, InputCom.Get.PointerPosition);
        startLasso = false;
        if (LayerCom.Get.selectBoxRect is { } frame) frame.Object.Active = false;
        // Behind the camera a point has a place in the picture too, and what is hidden would be deleted unseen.
        SelectNodes(node => node.Object.ActiveInScene && GetPosByScreen(node.Transform.Position) is { Z: > 0 } at
            && IsInRect(from.X, from.Y, to.X, to.Y, at.X, at.Y), static node => node.Transform);
        if (selectTranList.Count == 0) InputCom.Get.UnSelectTargetObject();
        ShowSelection();
        SendSelectType();
    }

    /// <summary>Strictly: a point on the border is outside.</summary>
    public static bool IsInRect(float startX, float startY, float endX, float endY, float x, float y) =>
        Math.Min(startX, endX) < x && x < Math.Max(startX, endX) && Math.Min(startY, endY) < y && y < Math.Max(startY, endY);

    /// <summary>Where a point of the scene is seen, in pixels of the window; z is its distance along the view.</summary>
    public static Vector3 GetPosByScreen(Vector3 world)
    {
        var seen = LayerCom.Get.mainCamera.ToPixel(world);
        if (!LayerCom.Get.IsViewModeCamera) return seen;
        var view = LayerCom.Get.OffsetRect;   // its width is a scale
        return new(new Vector2(seen.X, seen.Y) / view.Size.X + view.Min, seen.Z);
    }
}
