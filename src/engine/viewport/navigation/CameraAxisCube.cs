using System.Numerics;
using SkiaSharp;
using Tovix.Platform;

namespace Tovix3;

/// <summary>The cube over the view: a click on a side turns the camera to look at that side. Over shots there is a small camera in its place.</summary>
public sealed class CameraAxisCube : AxisCube, IPointerClick
{
    public enum AxisCubeMode { Opearable, Static }

    const float Size = 100;
    const float Height = 0.82758623f;   // of an upright window: over the free view it stands at the left edge

    float ratio = 1;
    (AxisCubeMode, Vector2, Rect) placedFor;

    public ArchiveCamera? curCam { get; private set; }
    public AxisCubeMode curMode { get; private set; }

    protected override Camera Followed => LayerCom.Get.mainCamera;

    protected override void Created()
    {
        HitTarget = true;
        ratio = Screen.Size.X / 1125 * 0.65f + Screen.Size.Y / 2436 * 0.35f;
        SetSize(Size, Size);
        placedFor = default;
    }

    public void SwitchMode(ArchiveCamera camera, AxisCubeMode mode)
    {
        (curCam, curMode) = (camera, mode);
        Settle();
        Redraw();
    }

    /// <summary>Of the lower left corner, in pixels of the window.</summary>
    public void SetPosition(float x, float y) => Node.Anchored = new(x, y);
    public void SetSize(float width, float height) => Node.Size = new Vector2(width, height) * ratio;

    public void OnAxisCubeOperation(AxisCubeOperation request)
    {
        if (request.Size is { } size) SetSize(size.Width, size.Height);
        if (request.Position is { } position) SetPosition(position.X, position.Y);
    }

    // Its usual place, whenever that is another one; where a host puts it in between, it stays.
    protected override void Settle()
    {
        var view = LayerCom.Get.layers!.curView.Node;
        var wanted = (curMode, Screen.Size, new Rect(view.Anchored, view.Size));
        if (wanted == placedFor) return;
        placedFor = wanted;
        if (curMode == AxisCubeMode.Static) SetPosition(view.Anchored.X, view.Anchored.Y + view.Size.Y - Node.Size.Y);
        else if (Screen.Size.Y > Screen.Size.X) SetPosition(0, Screen.Size.Y * Height);
        else SetPosition(Screen.Size.X - Node.Size.X, Screen.Size.Y - Node.Size.Y);   // the tools take the whole left edge
    }

    protected override Side? SideUnder(Vector2 pixel) => curMode == AxisCubeMode.Opearable && Input.Touches.Length == 0 && Node.Box.Contains(Local(pixel)) ? SideAt(pixel) : null;

    Vector2 Local(Vector2 pixel) => Node.ToLocal(new(pixel, 0)) is var p ? new(p.X, p.Y) : default;

    void IPointerClick.PointerClick(PointerEvent e)
    {
        if (curMode == AxisCubeMode.Opearable && curCam.Alive() && SideAt(e.Position) is { } side)
            curCam.Get<TxCamera.VirtualCamera>()?.SetCameraAngle(side.View, curCam);
    }

    public override void Paint(SKCanvas c, SKRect box)
    {
        if (curMode == AxisCubeMode.Opearable)
        {
            base.Paint(c, box);
            return;
        }
        // The lens looks forward; what is farther away is painted first.
        var (body, lens) = ((new Vector3(0, 0, -0.2f), new Vector3(0.45f, 0.5f, 0.75f)), (new Vector3(0, 0, 0.8f), new Vector3(0.3f, 0.3f, 0.25f)));
        var isFromFront = Vector3.Dot(Followed.Transform.Forward, Vector3.UnitZ) < 0;
        foreach (var (center, size) in isFromFront ? [body, lens] : (ReadOnlySpan<(Vector3, Vector3)>)[lens, body]) PaintBox(c, box, center, size);
    }
}
