using System.Globalization;
using System.Numerics;
using SkiaSharp;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>
/// The timeline's ruler, which is dragged under a fixed cursor. It paints the ticks in view instead of keeping an object for each,
/// so its length costs nothing. Frames count from 0 and are shown counting from 1.
/// </summary>
public sealed class TrackControl : Graphic, IPointerDown, IDragBegin, IDrag, IDragEnd
{
    public const int MaxFrames = 999999;
    /// <summary>Canvas units per frame.</summary>
    public const float thresold = 14;

    const int LabelInterval = 10;
    const float TickWidth = 1;
    const float CursorWidth = 4;
    const float ShortTick = 14;
    const float LongTick = 20;
    const float KeyRadius = 6;

    static readonly SKPaint paint = new() { IsAntialias = true };
    static readonly Vector4 TickColor = new(1, 1, 1, 0.5f);
    static readonly Vector4 LongTickColor = new(1, 1, 1, 0.8f);
    static readonly Vector4 KeyColor = new(1, 0, 0, 0.5f);
    static readonly Vector4 LoopColor = new(1, 1, 1, 0.08f);

    readonly HashSet<int> keys = [];
    float dragStartFrame;

    public Action? onStartDrag;
    public Action? onDrag;
    public Action? onEndDrag;

    /// <summary>The length in frames. It outlasts the window.</summary>
    public static int rulerCount { get; private set; } = 200;

    /// <summary>The frame under the cursor, with a fraction during a drag.</summary>
    public float currentTime { get; private set => SetAndRedraw(ref field, value); }
    public int currentFrame => (int)currentTime;

    public int startTime { get; set; } = 1;
    /// <summary>The first and the last frame of the playback loop.</summary>
    public int startPoint { get; set => SetAndRedraw(ref field, value); } = 1;
    /// <inheritdoc cref="startPoint"/>
    public int endPoint { get; set => SetAndRedraw(ref field, value); } = rulerCount;

    public IReadOnlySet<int> KeyFrames => keys;

    public void SetTimelineLength(int totalFrame)
    {
        rulerCount = Math.Clamp(totalFrame, 1, MaxFrames);
        Redraw();
    }

    /// <summary>The frame may lie beyond the ruler's end.</summary>
    public void SetFrameIndex(int frame) => currentTime = frame;

    public void AddKeyUI(int frame)
    {
        if (keys.Add(frame)) Redraw();
    }

    /// <summary>Removes all key marks.</summary>
    public void ResetLine()
    {
        keys.Clear();
        Redraw();
    }

    void IPointerDown.PointerDown(PointerEvent e) => e.DragAtOnce();

    void IDragBegin.DragBegin(PointerEvent e)
    {
        LogTools.Log("开始拖动");
        dragStartFrame = currentTime;
        onStartDrag?.Invoke();
    }

    void IDrag.Drag(PointerEvent e)
    {
        var distance = (e.Position.X - e.PressPosition.X) / Node.WorldScale.X;
        currentTime = Math.Clamp(dragStartFrame - distance / thresold, 0, rulerCount - 1);
        onDrag?.Invoke();
    }

    void IDragEnd.DragEnd(PointerEvent e)
    {
        SetFrameIndex(currentFrame);
        onEndDrag?.Invoke();
    }

    public override void Paint(SKCanvas c, SKRect box)
    {
        Fill(c, new(XOf(startPoint), box.Top, XOf(Math.Max(startPoint, endPoint)), box.Bottom), LoopColor);
        var reach = (int)(box.Width / 2 / thresold) + 2;
        for (var frame = Math.Max(0, currentFrame - reach); frame < Math.Min(rulerCount, currentFrame + reach); frame++)
            PaintTick(c, box, frame, XOf(frame));
        Fill(c, new(box.MidX - CursorWidth / 2, box.MidY - KeyRadius, box.MidX + CursorWidth / 2, box.Bottom), Look.Violet);

        float XOf(int frame) => box.MidX + (frame - currentTime) * thresold;
    }

    void PaintTick(SKCanvas c, SKRect box, int frame, float x)
    {
        var isLabelled = frame % LabelInterval == 0;
        var isKey = keys.Contains(frame);
        var height = isLabelled || isKey ? LongTick : ShortTick;
        var color = isKey ? KeyColor : isLabelled ? LongTickColor : TickColor;
        Fill(c, new(x - TickWidth / 2, box.Bottom - height, x + TickWidth / 2, box.Bottom), color);
        if (isKey)
        {
            paint.ColorF = SKColors.Red;
            c.DrawCircle(x, box.Bottom - LongTick - KeyRadius, KeyRadius, paint);
        }
        if (!isLabelled) return;
        var place = new SKRect(x - Grid.Cell, box.Top, x + Grid.Cell, box.MidY);
        TextPainter.Paint(c, string.Create(CultureInfo.InvariantCulture, $"{frame + 1}f"), Look.SmallestSize, place, LongTickColor);
    }

    static void Fill(SKCanvas c, SKRect area, Vector4 color)
    {
        paint.ColorF = new(color.X, color.Y, color.Z, color.W);
        c.DrawRect(area, paint);
    }
}
