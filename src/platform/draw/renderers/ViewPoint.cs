using System.Numerics;

namespace Tovix.Platform;

/// <summary>The view of a camera or shadow map, as renderers need it to orient geometry and choose a level of detail.</summary>
readonly record struct ViewPoint(Vector3 Position, Vector3 Forward, bool Orthographic, float PixelsPerMetre)
{
    const int FigureTriangles = 39_000;

    public static ViewPoint Of(Camera camera)
    {
        // M22 maps half the viewport height to 1.
        var perMetre = camera.ViewToClip.M22 * camera.SizePx.Y / 2;
        return new(camera.Transform.Position, camera.Transform.Forward, camera.Orthographic, perMetre) { Height = camera.SizePx.Y };
    }

    /// <summary>The height of the picture in pixels. Infinite for shadow maps.</summary>
    public float Height { get; init; } = float.PositiveInfinity;
    /// <summary>The on-screen height in pixels from which a figure is drawn at full detail; see <see cref="Quality"/>.</summary>
    public int AllAbove { get; init; }
    /// <summary>Forces the lowest level of detail, for low-resolution shadow maps.</summary>
    public bool LowestLod { get; init; }

    /// <summary>Whether clothes are drawn with the triangles on which they fold, as in still pictures.</summary>
    public bool ShowsFolds => AllAbove == 0 && !LowestLod;

    /// <summary>
    /// Returns the projected size of a length at a position. <see cref="PixelsPerMetre"/> applies at a distance of one metre, or at any
    /// distance if orthographic.
    /// </summary>
    public float Pixels(Vector3 position, float metres)
    {
        var distance = Orthographic ? 1 : Math.Max(0.01f, Vector3.Dot(position - Position, Forward));
        return metres * PixelsPerMetre / distance;
    }

    /// <summary>Whether something is as large as the picture, like a room.</summary>
    public bool IsFilledBy(in Bounds bounds) => Pixels(bounds.Center, bounds.Size.Length()) > Height;

    /// <summary>
    /// Chooses the level of detail. Meshes with fewer triangles than a figure keep full detail down to smaller sizes, so that all
    /// meshes have a similar triangle density on screen.
    /// </summary>
    public int Level(in Bounds bounds, int triangles = FigureTriangles)
    {
        if (LowestLod) return 3;
        if (AllAbove == 0) return 0;
        var height = Pixels(bounds.Center, bounds.Size.Length());   // the diagonal, because figures may be lying down
        var fullDetailHeight = AllAbove * MathF.Sqrt(Math.Min(1, triangles / (float)FigureTriangles));
        return height >= fullDetailHeight ? 0 : height >= fullDetailHeight / 2 ? 1 : height >= fullDetailHeight / 4 ? 2 : 3;
    }
}
