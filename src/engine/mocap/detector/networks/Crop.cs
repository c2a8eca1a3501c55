using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi.Vision;

/// <summary>A rotated rectangle of a picture, in pixels from its top left corner.</summary>
readonly record struct Crop(Vector2 Center, Vector2 Size, float Radians = 0)
{
    /// <summary>The same part of the picture as in a mirror.</summary>
    internal Crop Mirrored => this with { Size = Size * new Vector2(-1, 1) };

    /// <summary>The smallest square that holds the whole picture.</summary>
    public static Crop Whole(Pixels picture) => Around([Vector2.Zero, new(picture.Width, picture.Height)], margin: 1);

    /// <summary>The smallest upright crop of that width-to-height ratio around the points, enlarged by the factor of the margin.</summary>
    public static Crop Around(IEnumerable<Vector2> points, float margin, float aspect = 1)
    {
        var min = new Vector2(float.MaxValue);
        var max = new Vector2(float.MinValue);
        foreach (var point in points)
        {
            min = Vector2.Min(min, point);
            max = Vector2.Max(max, point);
        }
        var height = MathF.Max(max.Y - min.Y, (max.X - min.X) / aspect) * margin;
        return new((min + max) / 2, new(height * aspect, height));
    }

    public static bool IsInside(Pixels picture, Vector2 position, float border) =>
        position.X > border && position.Y > border && position.X < picture.Width - border && position.Y < picture.Height - border;

    /// <summary>Converts from coordinates that run from 0 to 1 across the crop.</summary>
    public Vector2 ToPicture(Vector2 inCrop) =>
        Center + Vector2.Transform((inCrop - new Vector2(0.5f)) * Size, Matrix3x2.CreateRotation(Radians));

    /// <summary>Converts to coordinates that run from 0 to 1 across the crop.</summary>
    public Vector2 ToCrop(Vector2 inPicture) =>
        Vector2.Transform(inPicture - Center, Matrix3x2.CreateRotation(-Radians)) / Size + new Vector2(0.5f);
}
