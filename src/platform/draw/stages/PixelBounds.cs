using System.Numerics;

namespace Tovix.Platform;

/// <summary>Collects the pixels that things in the scene can cover.</summary>
struct PixelBounds(in Matrix4x4 worldToClip, Vector2 sizePx)
{
    const int Margin = 4;   // for outlines, and for pictures of a lower resolution
    const float MinDepth = 0.01f;   // metres; what lies nearer to the camera is cut off

    readonly Matrix4x4 worldToClip = worldToClip;
    readonly Vector2 sizePx = sizePx;
    Vector2 min = new(float.PositiveInfinity);
    Vector2 max = new(float.NegativeInfinity);

    /// <summary>The whole pixels within the picture.</summary>
    public readonly Rect Area
    {
        get
        {
            if (min.X > max.X) return default;
            var low = Vector2.Clamp(min - new Vector2(Margin), Vector2.Zero, sizePx);
            var high = Vector2.Clamp(max + new Vector2(Margin), Vector2.Zero, sizePx);
            return Rect.Between(new(MathF.Floor(low.X), MathF.Floor(low.Y)), new(MathF.Ceiling(high.X), MathF.Ceiling(high.Y)));
        }
    }

    public void AddAll() => AddPart(Vector2.Zero, Vector2.One);

    /// <summary>Adds a part of the picture, which extends from 0 to 1.</summary>
    public void AddPart(Vector2 from, Vector2 to)
    {
        min = Vector2.Min(min, from * sizePx);
        max = Vector2.Max(max, to * sizePx);
    }

    public void Add(in Bounds bounds)
    {
        if (bounds.IsEmpty) return;
        Span<Vector4> clip = stackalloc Vector4[8];
        for (var i = 0; i < clip.Length; i++) clip[i] = Vector4.Transform(bounds.Corner(i), worldToClip);
        foreach (var point in clip)
        {
            if (point.W >= MinDepth) AddPixel(point);
            else foreach (var other in clip)
                if (other.W > MinDepth) AddPixel(Vector4.Lerp(point, other, (MinDepth - point.W) / (other.W - point.W)));
        }
    }

    void AddPixel(Vector4 clip)
    {
        var point = (clip.AsVector2() / clip.W + Vector2.One) / 2;
        AddPart(point, point);
    }
}
