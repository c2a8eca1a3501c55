using System.Numerics;

namespace Tovix3;

// Selection by dragging a rectangle over the view.
public sealed partial class ObjSelectCom
{
    Vector2 lassoStartPos;   // window pixels

    /// <summary>True while a lasso is in progress and receives the drag.</summary>
    public bool startLasso { get; private set; }

    public void OnLassoStart()
    {
        lassoStartPos = InputCom.Get.PressPosition;
        startLasso = true;
        ClearSelectEntitys();
        if (LayerCom.Get.selectBoxRect is not { } frame) return;
        frame.Anchored = lassoStartPos;
        frame.Size = Vector2.Zero;
        frame.Object.Active = true;
    }

    public void OnLassoing()
    {
        if (LayerCom.Get.selectBoxRect is not { } frame) return;
        var drag = InputCom.Get.PointerPosition - lassoStartPos;
        if (drag.X != 0 && drag.Y != 0) frame.Pivot = new(drag.X > 0 ? 0 : 1, drag.Y > 0 ? 0 : 1);
        frame.Size = Vector2.Abs(drag);
    }

    public void OnLassoEnd()
    {
        var from = lassoStartPos;
        var to = InputCom.Get.PointerPosition;
        // Nodes behind the camera also project into the rectangle.
        SelectNodes(part => GetPosByScreen(part.Position) is { Z: > 0 } pixel
            && IsInRect(from.X, from.Y, to.X, to.Y, pixel.X, pixel.Y));
        StopLasso();
    }

    /// <summary>Ends the lasso without selecting anything in it, for example because the window was resized.</summary>
    public void StopLasso()
    {
        startLasso = false;
        if (LayerCom.Get.selectBoxRect is { } frame) frame.Object.Active = false;
        if (selectTranList.Count == 0) InputCom.Get.UnSelectTargetObject();
        ShowSelection();
        SendSelectType();
    }

    /// <summary>A point on the border counts as outside.</summary>
    public static bool IsInRect(float startX, float startY, float endX, float endY, float x, float y) =>
        Math.Min(startX, endX) < x && x < Math.Max(startX, endX) && Math.Min(startY, endY) < y && y < Math.Max(startY, endY);

    /// <summary>Projects a world position to window pixels. Z is the depth along the view direction.</summary>
    public static Vector3 GetPosByScreen(Vector3 world)
    {
        var pixel = LayerCom.Get.mainCamera.ToPixel(world);
        if (!LayerCom.Get.IsViewModeCamera) return pixel;
        var view = LayerCom.Get.OffsetRect;   // the rectangle's width holds the scale factor
        return new(new Vector2(pixel.X, pixel.Y) / view.Size.X + view.Min, pixel.Z);
    }
}
