using System.Numerics;
using SkiaSharp;
using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// The orientation cube of the main view. Clicking a side turns the camera to the matching standard view. While the view looks through a
/// shot camera, a camera icon is shown instead.
/// </summary>
public sealed class CameraAxisCube : AxisCube, IPointerClick
{
    public enum AxisCubeMode { Opearable, Static }

    /// <summary>
    /// The part of the window's width that the buttons at the upper edge leave free for the cube. In a tall and narrow window it is not
    /// enough.
    /// </summary>
    public const float CornerShare = 0.075f;

    const float Size = 100;
    const float PortraitHeight = 0.82758623f;   // fraction of a portrait window's height at which the cube is placed
    const float PortraitBarBottom = 190;   // canvas units from the top of a portrait window
    const float BarLeft = 120;   // canvas units from the left of a landscape window to the top bar

    static readonly SKPaint backdrop = new() { IsAntialias = true, ColorF = new(0, 0, 0, 0.8f) };

    Vector2 size = new(Size);
    (AxisCubeMode, Vector2, Rect) lastLayout;

    public ArchiveCamera? curCam { get; private set; }
    public AxisCubeMode curMode { get; private set; }

    static float ratio => Screen.Size.X / 1125 * 0.65f + Screen.Size.Y / 2436 * 0.35f;

    protected override Camera TrackedCamera => LayerCom.Get.mainCamera;

    protected override void Created()
    {
        HitTarget = true;
        SetSize(Size, Size);
        lastLayout = default;
    }

    public void SwitchMode(ArchiveCamera camera, AxisCubeMode mode)
    {
        if (camera != curCam) lastLayout = default;
        curCam = camera;
        curMode = mode;
        Settle();
        Redraw();
    }

    /// <summary>Sets the position of the lower left corner, in window pixels.</summary>
    public void SetPosition(float x, float y) => Node.Anchored = new(x, y);

    public void SetSize(float width, float height)
    {
        size = new(width, height);
        Node.Size = size * ratio;
    }

    public void OnAxisCubeOperation(AxisCubeOperation request)
    {
        if (request.Size is { } wanted) SetSize(wanted.Width, wanted.Height);
        if (request.Position is { } position) SetPosition(position.X, position.Y);
    }

    // Moves the cube to its default position when the camera or the layout changes. Until then, a position set by the host is kept.
    protected override void Settle()
    {
        var view = LayerCom.Get.layers!.curView.Node;
        var layout = (curMode, Screen.Size, new Rect(view.Anchored, view.Size));
        if (layout == lastLayout) return;
        lastLayout = layout;
        Node.Size = size * ratio;
        var belowTopBar = Screen.Size.Y - PortraitBarBottom * ratio - Node.Size.Y;
        if (curMode == AxisCubeMode.Static)
        {
            var beside = BarLeft * Canvas.ScaleFor(new(TovixUtils.UIWidth, TovixUtils.UIHeight), Screen.Size);
            Node.Size = Vector2.Min(Node.Size, new(beside));
            SetPosition(view.Anchored.X, view.Anchored.Y + view.Size.Y - Node.Size.Y);
        }
        else if (Size * ratio <= CornerShare * Screen.Size.X) SetPosition(Screen.Size.X - Node.Size.X, Screen.Size.Y - Node.Size.Y);
        else SetPosition(0, Math.Min(Screen.Size.Y * PortraitHeight, belowTopBar));   // above the toolbar
    }

    protected override bool IsInteractive => curMode == AxisCubeMode.Opearable;

    void IPointerClick.PointerClick(PointerEvent e)
    {
        if (IsInteractive && curCam.Alive() && SideAt(e.Position) is { } side)
            curCam.Get<TxCamera.VirtualCamera>()?.SetCameraAngle(side.View, curCam);
    }

    public override void Paint(SKCanvas canvas, SKRect box)
    {
        if (IsInteractive)
        {
            base.Paint(canvas, box);
            return;
        }
        var plate = SKRect.Inflate(box, -0.1f * box.Width, -0.1f * box.Height);
        canvas.DrawRoundRect(plate, plate.Width / 5, plate.Width / 5, backdrop);
        // The lens points forward and the viewfinder sits on top. Parts that the body can hide are painted before it.
        var forward = TrackedCamera.Transform.Forward;
        if (forward.Z >= 0) PaintLens(canvas, box);
        if (forward.Y > 0) PaintViewfinder(canvas, box);
        PaintBox(canvas, box, Vector3.Zero, new(0.95f, 0.6f, 0.3f));
        if (forward.Y <= 0) PaintViewfinder(canvas, box);
        if (forward.Z < 0) PaintLens(canvas, box);
    }

    void PaintLens(SKCanvas canvas, SKRect box) => PaintBox(canvas, box, new(0, 0, 0.55f), new(0.45f, 0.45f, 0.25f), hasLens: true);
    void PaintViewfinder(SKCanvas canvas, SKRect box) => PaintBox(canvas, box, new(0, 0.72f, 0), new(0.35f, 0.12f, 0.25f));
}
