using System.Numerics;

namespace Tovix.Platform;

/// <summary>What renderers need to know of a camera or a shadow map that asks what to draw.</summary>
readonly record struct ViewPoint(Vector3 Position, Vector3 Forward, bool Orthographic, float PixelsPerMetre)
{
    const int OfFigure = 39_000;

    public static ViewPoint Of(Camera camera)
    {
        // The projection's second number turns half a picture's height into 1.
        var perMetre = camera.ViewToClip.M22 * camera.SizePx.Y / 2;
        return new(camera.Transform.Position, camera.Transform.Forward, camera.Orthographic, perMetre);
    }

    /// <summary>Height in pixels from which a figure has all its triangles; see the quality record.</summary>
    public int AllAbove { get; init; }
    /// <summary>A coarse shadow map takes the lightest level.</summary>
    public bool Lightest { get; init; }

    /// <summary><see cref="PixelsPerMetre"/> holds at one metre's distance, or anywhere when orthographic.</summary>
    public float Pixels(Vector3 at, float metres)
    {
        var distance = Orthographic ? 1 : Math.Max(0.01f, Vector3.Dot(at - Position, Forward));
        return metres * PixelsPerMetre / distance;
    }

    /// <param name="triangles">What has fewer than a figure keeps them in smaller pictures: then all are equally fine.</param>
    public int Level(in Bounds bounds, int triangles = OfFigure)
    {
        if (Lightest) return 3;
        if (AllAbove == 0) return 0;
        var height = Pixels(bounds.Center, bounds.Size.Length());   // across, as figures lie down too
        var allAbove = AllAbove * MathF.Sqrt(Math.Min(1, triangles / (float)OfFigure));
        return height >= allAbove ? 0 : height >= allAbove / 2 ? 1 : 2;
    }
}
