using System.Numerics;
using SkiaSharp;
using Tovix.Platform;

namespace ColorUiTools;

public enum E_DrawDirection { Vertical, Horizontal }

/// <summary>A linear gradient with evenly spaced stops, from top to bottom or from left to right.</summary>
public sealed class ColoredTape : Graphic
{
    /// <summary>The stops of a full turn around the hue circle.</summary>
    public static readonly Vector4[] Hues =
        [new(1, 0, 0, 1), new(1, 1, 0, 1), new(0, 1, 0, 1), new(0, 1, 1, 1), new(0, 0, 1, 1), new(1, 0, 1, 1), new(1, 0, 0, 1)];

    SKShader? shader;
    SKRect shaderBox;

    [Template]
    public E_DrawDirection TapeDirection
    {
        get;
        set
        {
            field = value;
            InvalidateShader();
        }
    }

    /// <summary>The fraction of the length that the gradient spans. The end colours fill the rest.</summary>
    [Template]
    public (float From, float To) Stretch
    {
        get;
        set
        {
            field = value;
            InvalidateShader();
        }
    } = (0, 1);

    [Template]
    public float Corner
    {
        get;
        set
        {
            field = value;
            InvalidateShader();
        }
    }

    [Template]
    Vector4[] Colors
    {
        get;
        set
        {
            field = value;
            InvalidateShader();
        }
    } = [new(1, 0, 0, 1), new(1, 0, 1, 1)];

    /// <summary>Creates a gradient with rounded corners that fills its parent.</summary>
    public static ColoredTape Make(RectNode parent, E_DrawDirection direction, (float, float) stretch, params Vector4[] colors) =>
        parent.New("ColoredTape").Fill().Add<ColoredTape>(t =>
        {
            t.TapeDirection = direction;
            t.Stretch = stretch;
            t.Corner = Look.Corner;
            t.Colors = colors;
        });

    public void SetColors(params Vector4[] colors)
    {
        if (!colors.AsSpan().SequenceEqual(Colors)) Colors = colors;
    }

    /// <summary>The colour at a point relative to the centre. Points beyond the ends are clamped.</summary>
    public Vector4 GetColor(Vector2 point)
    {
        if (Colors.Length < 2) return Colors.FirstOrDefault();
        var size = Node.Size;
        var distance = TapeDirection == E_DrawDirection.Vertical ? 0.5f - point.Y / size.Y : 0.5f + point.X / size.X;
        return Blend(Colors, (distance - Stretch.From) / (Stretch.To - Stretch.From));
    }

    public Vector4 GetColor(int stop) => Colors[stop];

    /// <summary>The colour at a fraction of the way along two or more evenly spaced stops, clamped at the ends.</summary>
    public static Vector4 Blend(ReadOnlySpan<Vector4> stops, float fraction)
    {
        var at = Math.Clamp(fraction, 0, 1) * (stops.Length - 1);
        var stop = Math.Min((int)at, stops.Length - 2);
        return Vector4.Lerp(stops[stop], stops[stop + 1], at - stop);
    }

    /// <summary>Where a colour's hue lies on a tape of <see cref="Hues"/>, relative to the centre.</summary>
    public Vector2 GetPosition(Vector4 color)
    {
        var offset = float.Lerp(Stretch.From, Stretch.To, Hsv.Of(color).X) - 0.5f;
        return TapeDirection == E_DrawDirection.Vertical ? new(0, -offset * Node.Size.Y) : new(offset * Node.Size.X, 0);
    }

    /// <summary>The same as a fraction of the length, measured from the top or from the right.</summary>
    public float GetScale(Vector4 color) => 0.5f - Vector2.Sum(GetPosition(color) / Node.Size);

    void InvalidateShader()
    {
        shader = null;
        Redraw();
    }

    public override void Paint(SKCanvas c, SKRect box)
    {
        if (Colors.Length < 2) return;
        if (shader == null || shaderBox != box)
        {
            var along = TapeDirection == E_DrawDirection.Vertical ? new SKPoint(0, box.Height) : new(box.Width, 0);
            SKPoint At(float part) => new(box.Left + along.X * part, box.Top + along.Y * part);
            shader = SKShader.CreateLinearGradient(
                At(Stretch.From), At(Stretch.To), [.. Colors.Select(ByteOf)], null, SKShaderTileMode.Clamp);
            shaderBox = box;
        }
        using var paint = new SKPaint { IsAntialias = true, Shader = shader };
        c.DrawRoundRect(box, Corner, Corner, paint);
    }

    static SKColor ByteOf(Vector4 color)
    {
        var c = Vector4.Clamp(color, Vector4.Zero, Vector4.One) * 255 + new Vector4(0.5f);
        return new((byte)c.X, (byte)c.Y, (byte)c.Z, (byte)c.W);
    }

    protected override void Destroyed() => shader?.Dispose();
}
