/*
 * Models a window as a rectangle in a wall of the room. The constructor derives its centre, axes
 * and corners from the design. Irradiance uses the corners while RoomLayer bakes its light maps;
 * Sun and Composite serve single view rays and measure offsets from the centre. Composite does not
 * check the wall, so the caller must pass only positions on this one.
 */
using System.Numerics;
using System.Runtime.CompilerServices;
using Tovix.Platform;
using static Tovix3.Skies.JitOptions;

namespace Tovix3.Skies;

/// <summary>A window of a painted room: its appearance and the light that it lets in.</summary>
sealed class RoomWindow
{
    readonly WindowDesign design;
    readonly Vector3 center;
    readonly Vector3 right;
    readonly Vector3 inward;
    readonly Vector3[] corners;
    readonly float halfWidth;
    readonly float halfHeight;

    public int Wall => design.Wall;

    public RoomWindow(WindowDesign design, RoomDesign room)
    {
        this.design = design;
        halfWidth = design.Width / 2;
        halfHeight = (design.Top - design.Sill) / 2;
        inward = RoomLayer.Inward[design.Wall];
        // Points right for someone inside who faces the window: +X on wall 0, -Z on wall 1. At
        // shifts the window that way from the middle of the wall.
        right = Vector3.Cross(Vector3.UnitY, -inward);
        center = right * design.At + Vector3.UnitY * (design.Sill + halfHeight)
            - inward * (design.Wall % 2 == 0 ? room.Depth : room.Width) / 2;
        Vector3 r = right * halfWidth, u = Vector3.UnitY * halfHeight;
        // Ordered around the outline, because Irradiance takes each pair of neighbours as an edge.
        corners = [center - r - u, center - r + u, center + r + u, center + r - u];
    }

    /// <summary>Daylight arriving at a surface point, by Lambert's formula for a polygonal light source.</summary>
    [MethodImpl(Hot)]
    public Vector3 Irradiance(Vector3 position, Vector3 normal)
    {
        var sum = 0f;
        for (var i = 0; i < 4; i++)
        {
            Vector3 a = Vector3.Normalize(corners[i] - position), b = Vector3.Normalize(corners[(i + 1) % 4] - position);
            var edgeNormal = Vector3.Cross(a, b);
            var length = edgeNormal.Length();
            // An edge that points straight at the position spans no angle and has no normal, so it
            // is skipped to avoid dividing by zero.
            if (length > 1e-6f) sum += MathF.Atan2(length, Vector3.Dot(a, b)) * Vector3.Dot(edgeNormal / length, normal);
        }
        // The absolute value makes the winding of the corners irrelevant.
        return design.Light.Linear * (design.Strength * MathF.Abs(sum) / (2 * MathF.PI));
    }

    /// <summary>The fraction of direct sunlight that reaches a position. The penumbra widens with distance from the window.</summary>
    [MethodImpl(Hot)]
    public float Sun(Vector3 position, Vector3 sun)
    {
        var cosIncidence = -Vector3.Dot(inward, sun);
        if (cosIncidence <= 0) return 0;
        // The path toward the sun up to the window's plane: 1 unit in front of it, a cosine of 0.5
        // gives 2.
        var distance = Vector3.Dot(position - center, inward) / cosIncidence;
        // Excludes the window's own wall, where the distance is about 0.
        if (distance < 0.05f) return 0;
        var hit = position + sun * distance - center;
        var penumbra = 0.06f + 0.035f * distance;
        return Maths.SmoothStep(-penumbra, penumbra, halfWidth - MathF.Abs(Vector3.Dot(hit, right)))
            * Maths.SmoothStep(-penumbra, penumbra, halfHeight - MathF.Abs(hit.Y));
    }

    /// <summary>Composites the frame, the bars and the outside view over the wall colour.</summary>
    [MethodImpl(Hot)]
    public Vector3 Composite(Vector3 wall, Vector3 frame, Vector3 position, Vector3 direction)
    {
        float x = Vector3.Dot(position - center, right), y = position.Y - center.Y;
        // Distance to the nearest edge of the opening, positive within it. The frame covers about
        // -0.12 to 0.
        var inside = MathF.Min(halfWidth - MathF.Abs(x), halfHeight - MathF.Abs(y));
        if (inside < -0.14f) return wall;
        var crossbar = y - 0.3f * halfHeight;
        var bars = Maths.SmoothStep(0.04f, 0.03f, MathF.Min(MathF.Abs(x), MathF.Abs(crossbar)));
        var glass = Vector3.Lerp(Outside(direction), frame * 0.8f, bars);
        return Vector3.Lerp(Vector3.Lerp(wall, frame, Maths.SmoothStep(-0.13f, -0.12f, inside)), glass, Maths.SmoothStep(0, 0.01f, inside));
    }

    [MethodImpl(Hot)]
    Vector3 Outside(Vector3 direction)
    {
        // Only the direction counts, so the view appears infinitely distant. The colours are
        // blended as display values, then made linear.
        var color = Vector3.Lerp(design.OutsideLow.Display, design.Outside.Display, Maths.SmoothStep(-0.14f, 0.3f, direction.Y));
        return ColorSpace.ToLinear(color) * (design.Brightness * (1 + 0.1f * Noise.Octaves(direction * 6, 3)));
    }
}
