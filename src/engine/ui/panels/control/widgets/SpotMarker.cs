/*
 * Paints a diagram button's face, ring and drag arrow with Skia. AddTo makes the marker larger
 * than its button to leave room for the arrow, and Paint takes that room off again before it draws
 * the face.
 */
using System.Numerics;
using SkiaSharp;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The look of a diagram button: a face in a ring of its side's colour, and an arrow while it is dragged.</summary>
sealed class SpotMarker : Graphic
{
    const float ArrowRoom = 18;
    const float ArrowArm = 8;
    const float RingWidth = 3.2f;

    static readonly SKPaint paint = new() { IsAntialias = true, StrokeWidth = RingWidth, StrokeCap = SKStrokeCap.Round };

    Vector4 ringColor;
    bool isRound;

    /// <summary>Counterclockwise from straight up; null hides the arrow.</summary>
    public float? ArrowDegrees { get; set => SetAndRedraw(ref field, value); }

    public static SpotMarker AddTo(RectNode button, Vector4 ringColor, bool isRound, float inset) =>
        button.New("marker").Fill(inset - ArrowRoom).Add<SpotMarker>(marker =>
        {
            marker.ringColor = ringColor;
            marker.isRound = isRound;
        });

    public override void Paint(SKCanvas c, SKRect box)
    {
        box.Inflate(-ArrowRoom, -ArrowRoom);
        Fill(-1.5f, Look.Black);
        Fill(0, ringColor);
        Fill(RingWidth, Look.Black);
        // Color may be translucent, so it goes over black and not over the ring's colour.
        Fill(RingWidth, Color);
        if (ArrowDegrees is not { } degrees) return;
        // The tip stays one ring width inside the room: a box 25 high gives -12.5 - 18 + 3.2 =
        // -27.3.
        var tip = -box.Height / 2 - ArrowRoom + RingWidth;
        c.Translate(box.MidX, box.MidY);
        // Skia turns clockwise for positive angles, hence the minus.
        c.RotateDegrees(-degrees);
        c.DrawLine(-ArrowArm, tip + ArrowArm, 0, tip, paint);
        c.DrawLine(ArrowArm, tip + ArrowArm, 0, tip, paint);

        void Fill(float inset, Vector4 color)
        {
            var corner = (isRound ? box.Height : box.Height / 4) - inset;
            paint.ColorF = color.ToSkia();
            c.DrawRoundRect(SKRect.Inflate(box, -inset, -inset), corner, corner, paint);
        }
    }
}
