using System.Numerics;
using SkiaSharp;
using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// A small cube that stands as the world does, seen the way a camera looks. It is painted, not drawn by a camera of its own:
/// that would cost a pass whenever the view turns.
/// </summary>
public abstract class AxisCube : Graphic, ISettle
{
    protected readonly record struct Side(string Text, Vector3 Normal, Vector3 Up, ShortcutViewType View)
    {
        public Vector3 Right => Vector3.Cross(Normal, Up);
        public Side Quarter => this with { Up = Right };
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

    const float HalfEdge = 0.27f;       // of the box: the cube may stand on a corner
    const float SidePx = 100;           // a side's own coordinates

    static readonly SKPaint fill = new() { IsAntialias = true }, edge = new() { IsAntialias = true, IsStroke = true, StrokeWidth = 4 };

    Quaternion worldToView = Quaternion.Identity;

    /// <summary>The camera that it shows the direction of.</summary>
    protected abstract Camera Followed { get; }

    protected Side? Lit { get; private set; }

    void ISettle.Settle(in Tick frame)
    {
        var (turn, lit) = (Quaternion.Conjugate(Followed.Transform.Rotation), SideUnder(Input.Pointer));
        Settle();
        if (turn == worldToView && lit == Lit) return;
        (worldToView, Lit) = (turn, lit);
        Redraw();
    }

    protected virtual void Settle() { }

    /// <summary>The side that a press there would take.</summary>
    protected virtual Side? SideUnder(Vector2 pixel) => null;

    protected Side? SideAt(Vector2 pixel)
    {
        var local = Node.ToLocal(new(pixel, 0));
        var at = (new Vector2(local.X, local.Y) - Node.Box.Center) / (HalfEdge * Node.Size.X);
        foreach (var side in Sides)
        {
            var (normal, right, up) = (Seen(side.Normal), Seen(side.Right), Seen(side.Up));
            var across = right.X * up.Y - right.Y * up.X;
            if (normal.Z >= -0.02f || Math.Abs(across) < 1e-4f) continue;
            var from = at - new Vector2(normal.X, normal.Y);
            var (x, y) = ((from.X * up.Y - from.Y * up.X) / across, (right.X * from.Y - right.Y * from.X) / across);
            if (Math.Abs(x) <= 1 && Math.Abs(y) <= 1) return side;
        }
        return null;
    }

    Vector3 Seen(Vector3 direction) => Vector3.Transform(direction, worldToView);

    public override void Paint(SKCanvas c, SKRect box) => PaintBox(c, box, Vector3.Zero, Vector3.One, hasText: true);

    /// <summary>A box of any shape, in half edges of the cube.</summary>
    protected void PaintBox(SKCanvas c, SKRect box, Vector3 center, Vector3 size, bool hasText = false)
    {
        foreach (var side in Sides)
            if (Seen(side.Normal).Z < -0.02f) PaintSide(c, box, side, center, size, hasText);
    }

    void PaintSide(SKCanvas c, SKRect box, Side side, Vector3 center, Vector3 size, bool hasText)
    {
        // Its text stands as upright as it can.
        var isLit = side == Lit;
        for (var (i, turned) = (0, side.Quarter); i < 3; i++, turned = turned.Quarter)
            if (Seen(turned.Up).Y > Seen(side.Up).Y + 0.01f) side = turned;
        var scale = HalfEdge * box.Width;
        var (right, up) = (Seen(side.Right * size) * scale, Seen(side.Up * size) * scale);
        var corner = Seen(center + side.Normal * size) * scale - right + up;
        c.Save();
        c.Concat(new SKMatrix(2 * right.X / SidePx, -2 * up.X / SidePx, box.MidX + corner.X, -2 * right.Y / SidePx, 2 * up.Y / SidePx, box.MidY - corner.Y, 0, 0, 1));
        var face = new SKRect(0, 0, SidePx, SidePx);
        // Lighter where it faces the viewer, and from above.
        var light = 0.2f - 0.12f * Seen(side.Normal).Z + 0.1f * Seen(side.Normal).Y;
        fill.ColorF = isLit ? new(Look.Violet.X, Look.Violet.Y, Look.Violet.Z) : new(light, light, light);
        edge.ColorF = new(1, 1, 1, 0.35f);
        c.DrawRect(face, fill);
        c.DrawRect(face, edge);
        if (hasText) TextPainter.Paint(c, side.Text, 56, face, Vector4.One);
        c.Restore();
    }
}
