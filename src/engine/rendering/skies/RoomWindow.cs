using System.Numerics;
using System.Runtime.CompilerServices;
using Tovix.Platform;
using static Tovix3.Skies.Speed;

namespace Tovix3.Skies;

/// <summary>A window of a painted room: what is seen through it, and what it sends into the room.</summary>
sealed class RoomWindow
{
    readonly WindowDesign design;
    readonly Vector3 middle, right, inward;
    readonly Vector3[] corners;
    readonly float halfWidth, halfHeight;

    public int Wall => design.Wall;

    public RoomWindow(WindowDesign design, RoomDesign room)
    {
        this.design = design;
        halfWidth = design.Width / 2;
        halfHeight = (design.Top - design.Sill) / 2;
        inward = RoomLayer.Inward[design.Wall];
        right = Vector3.Cross(Vector3.UnitY, -inward);
        middle = right * design.At + Vector3.UnitY * (design.Sill + halfHeight)
            - inward * (design.Wall % 2 == 0 ? room.Depth : room.Width) / 2;
        Vector3 r = right * halfWidth, u = Vector3.UnitY * halfHeight;
        corners = [middle - r - u, middle - r + u, middle + r + u, middle + r - u];
    }

    /// <summary>Daylight on a surface: Lambert's sum over the edges of the part of its sky that the window fills.</summary>
    [MethodImpl(Hot)]
    public Vector3 On(Vector3 place, Vector3 normal)
    {
        var sum = 0f;
        for (var i = 0; i < 4; i++)
        {
            Vector3 a = Vector3.Normalize(corners[i] - place), b = Vector3.Normalize(corners[(i + 1) % 4] - place);
            var across = Vector3.Cross(a, b);
            var length = across.Length();
            if (length > 1e-6f) sum += MathF.Atan2(length, Vector3.Dot(a, b)) * Vector3.Dot(across / length, normal);
        }
        return design.Light.Light * (design.Strength * MathF.Abs(sum) / (2 * MathF.PI));
    }

    /// <summary>How much of the sun comes through to a place, its border softer with the way.</summary>
    [MethodImpl(Hot)]
    public float Sun(Vector3 place, Vector3 sun)
    {
        var through = -Vector3.Dot(inward, sun);
        if (through <= 0) return 0;
        var way = Vector3.Dot(place - middle, inward) / through;
        if (way < 0.05f) return 0;
        var hit = place + sun * way - middle;
        var soft = 0.06f + 0.035f * way;
        return Blend.Smooth(-soft, soft, halfWidth - MathF.Abs(Vector3.Dot(hit, right))) * Blend.Smooth(-soft, soft, halfHeight - MathF.Abs(hit.Y));
    }

    /// <summary>Frame, bars and the world outside, over the wall around them.</summary>
    [MethodImpl(Hot)]
    public Vector3 Over(Vector3 wall, Vector3 frame, Vector3 place, Vector3 direction)
    {
        float x = Vector3.Dot(place - middle, right), y = place.Y - middle.Y;
        var inside = MathF.Min(halfWidth - MathF.Abs(x), halfHeight - MathF.Abs(y));
        if (inside < -0.14f) return wall;
        var crossbar = y - 0.3f * halfHeight;
        var bars = Blend.Smooth(0.055f, 0.025f, MathF.Min(MathF.Abs(x), MathF.Abs(crossbar)));
        var glass = Vector3.Lerp(Outside(direction), frame * 0.8f, bars);
        return Vector3.Lerp(Vector3.Lerp(wall, frame, Blend.Smooth(-0.14f, -0.10f, inside)), glass, Blend.Smooth(0, 0.05f, inside));
    }

    [MethodImpl(Hot)]
    Vector3 Outside(Vector3 direction)
    {
        var color = Vector3.Lerp(design.OutsideLow.Display, design.Outside.Display, Blend.Smooth(-0.14f, 0.3f, direction.Y));
        return ColorSpace.ToLight(color) * (design.Brightness * (1 + 0.1f * Noise.Octaves(direction * 6, 3)));
    }
}
