using System.Numerics;
using SkiaSharp;
using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// A small cube that shows the world axes as a camera sees them. It is painted in 2D, because a camera of its own would cost a render
/// pass whenever the view rotates.
/// </summary>
public abstract class AxisCube : Graphic, ISettle
{
    protected readonly record struct Side(string Text, Vector3 Normal, Vector3 Up, ShortcutViewType View)
    {
        public Vector3 Right => Vector3.Cross(Normal, Up);
        internal Side QuarterTurned => this with { Up = Right };
    }

    protected static readonly Side[] Sides =
    [
        new("前", Vector3.UnitZ, Vector3.UnitY, ShortcutViewType.FrontView),
        new("后", -Vector3.UnitZ, Vector3.UnitY, ShortcutViewType.BackView),
        new("右", Vector3.UnitX, Vector3.UnitY, ShortcutViewType.RightView),
        new("左", -Vector3.UnitX, Vector3.UnitY, ShortcutViewType.LeftView),
        new("顶", Vector3.UnitY, Vector3.UnitZ, ShortcutViewType.TopView),
        new("底", -Vector3.UnitY, Vector3.UnitZ, ShortcutViewType.BottomView),
    ];

    const float HalfEdge = 0.27f;   // fraction of the widget's width; leaves room for the cube's diagonal
    const float SidePx = 100;   // size of the coordinate system in which a side is painted

    static readonly SKRect face = new(0, 0, SidePx, SidePx);
    static readonly SKPaint fill = new() { IsAntialias = true };
    static readonly SKPaint edge = new() { IsAntialias = true, IsStroke = true, StrokeWidth = 4 };
    static readonly SKPaint lensRing = new() { IsAntialias = true, IsStroke = true, StrokeWidth = 16, Color = SKColors.White };
    static readonly Dictionary<string, SKPicture> labels = [];

    Quaternion worldToView = Quaternion.Identity;

    /// <summary>The direction from what a camera looks at to the camera. Zero for an unknown view.</summary>
    internal static Vector3 DirectionOf(ShortcutViewType view) => Array.Find(Sides, side => side.View == view).Normal;

    /// <summary>The camera whose orientation the cube shows.</summary>
    protected abstract Camera TrackedCamera { get; }

    protected Side? Highlighted { get; private set; }

    // It is repainted while the view turns, and must not have the window repainted around the view.
    protected override float Bleed => 0;

    void ISettle.Settle(in Tick frame)
    {
        var rotation = Quaternion.Conjugate(TrackedCamera.Transform.Rotation);
        var hovered = IsInteractive && Input.Touches.IsEmpty ? SideAt(Input.Pointer) : null;
        Settle();
        if (rotation == worldToView && hovered == Highlighted) return;
        worldToView = rotation;
        Highlighted = hovered;
        Redraw();
    }

    protected virtual void Settle() { }

    /// <summary>Whether a click on a side has an effect.</summary>
    protected virtual bool IsInteractive => false;

    protected Side? SideAt(Vector2 pixel)
    {
        var local = Node.ToLocal(new(pixel, 0));
        var box = SKRect.Create(Node.Size.X, Node.Size.Y);
        var point = new SKPoint(local.X - Node.Box.Min.X, Node.Box.Max.Y - local.Y);
        if (!box.Contains(point)) return null;
        foreach (var side in Sides)
        {
            if (!IsVisible(side) || !ToBox(side, box, Vector3.Zero, Vector3.One).TryInvert(out var toSide)) continue;
            if (face.Contains(toSide.MapPoint(point))) return side;
        }
        return null;
    }

    Vector3 ToView(Vector3 direction) => Vector3.Transform(direction, worldToView);
    bool IsVisible(Side side) => ToView(side.Normal).Z < -0.02f;

    public override void Paint(SKCanvas canvas, SKRect box) => PaintBox(canvas, box, Vector3.Zero, Vector3.One, hasText: true);

    /// <summary>Paints a box. Centre and size are in units of half the cube's edge.</summary>
    /// <param name="hasLens">Draws a ring on the front side.</param>
    protected void PaintBox(SKCanvas canvas, SKRect box, Vector3 center, Vector3 size, bool hasText = false, bool hasLens = false)
    {
        foreach (var side in Sides)
            if (IsVisible(side)) PaintSide(canvas, box, side, center, size, hasText, hasLens);
    }

    void PaintSide(SKCanvas canvas, SKRect box, Side side, Vector3 center, Vector3 size, bool hasText, bool hasLens)
    {
        // Choose the quarter turn that leaves the label most upright.
        var isHighlighted = side == Highlighted;
        var rotated = side.QuarterTurned;
        for (var i = 0; i < 3; i++, rotated = rotated.QuarterTurned)
            if (ToView(rotated.Up).Y > ToView(side.Up).Y + 0.01f) side = rotated;
        canvas.Save();
        canvas.Concat(ToBox(side, box, center, size));
        // Sides that face the viewer or face up are lighter.
        var light = 0.2f - 0.12f * ToView(side.Normal).Z + 0.1f * ToView(side.Normal).Y;
        fill.ColorF = isHighlighted ? new(Look.Violet.X, Look.Violet.Y, Look.Violet.Z) : new(light, light, light);
        edge.ColorF = new(1, 1, 1, 0.35f);
        canvas.DrawRect(face, fill);
        canvas.DrawRect(face, edge);
        if (hasText) canvas.DrawPicture(LabelOf(side.Text));
        if (hasLens && side.Normal == Vector3.UnitZ) canvas.DrawCircle(face.MidX, face.MidY, SidePx / 3, lensRing);
        canvas.Restore();
    }

    /// <summary>Maps what is painted on a side into the widget, in which Y points down.</summary>
    SKMatrix ToBox(Side side, SKRect box, Vector3 center, Vector3 size)
    {
        var scale = HalfEdge * box.Width;
        var right = ToView(side.Right * size) * scale;
        var up = ToView(side.Up * size) * scale;
        var corner = ToView(center + side.Normal * size) * scale - right + up;
        return new(
            2 * right.X / SidePx, -2 * up.X / SidePx, box.MidX + corner.X,
            -2 * right.Y / SidePx, 2 * up.Y / SidePx, box.MidY - corner.Y,
            0, 0, 1);
    }

    // Laying out text allocates, and the cube is repainted in every frame of an orbit, so each label is recorded once.
    static SKPicture LabelOf(string text)
    {
        if (labels.TryGetValue(text, out var label)) return label;
        using var recorder = new SKPictureRecorder();
        TextPainter.Paint(recorder.BeginRecording(face), text, 56, face, Vector4.One);
        return labels[text] = recorder.EndRecording();
    }
}
