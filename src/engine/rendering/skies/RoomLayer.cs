/*
 * Paints a room by finding where each view ray from a fixed eye point first meets a wall, the
 * floor or the ceiling. The constructor bakes ambient, window and lamp light into a small map for
 * each face. Composite then interpolates that map, adds direct sun, applies the surface colour and
 * any windows, and draws the lamps last. Face numbers tie the steps together: they index Inward
 * and the light maps, and RoomWindow uses the same numbers for its wall.
 */
using System.Numerics;
using System.Runtime.CompilerServices;
using Tovix.Platform;
using static Tovix3.Skies.JitOptions;

namespace Tovix3.Skies;

/// <summary>The inside of a box-shaped room, seen from its centre and lit by its windows and lamps. It is fully opaque.</summary>
sealed class RoomLayer : ISkyLayer
{
    const int Floor = 4;
    const int Ceiling = 5;
    const int MapSize = 40;
    static readonly Vector3 EyePosition = new(0, 1.5f, 0);
    static readonly Vector3 SunColor = new(1, 0.74f, 0.42f);

    /// <summary>Inward normals of the walls at +Z, +X, -Z and -X, then of the floor and the ceiling.</summary>
    public static readonly Vector3[] Inward = [-Vector3.UnitZ, -Vector3.UnitX, Vector3.UnitZ, Vector3.UnitX, Vector3.UnitY, -Vector3.UnitY];

    readonly RoomDesign room;
    /// <summary>
    /// Y is the full height, because the floor lies at Y = 0 while X and Z are centred on the eye.
    /// </summary>
    readonly Vector3 halfSize;
    /// <summary>
    /// Points toward the sun. It stays zero unless SunFrom has exactly two elements, and SunOn then
    /// returns black.
    /// </summary>
    readonly Vector3 sun;
    readonly RoomWindow[] windows;
    readonly Lamp[] lamps;
    readonly Vector3[][] lightMaps;   // one per face; lighting is smooth, so a low resolution is enough

    public RoomLayer(RoomDesign room)
    {
        this.room = room;
        halfSize = new(room.Width / 2, room.Height, room.Depth / 2);
        if (room.SunFrom is [var azimuth, var elevation]) sun = ViewRay.Toward(azimuth, elevation).Direction;
        windows = [.. room.Windows.Select(w => new RoomWindow(w, room))];
        lamps = [.. (room.Lamps ?? []).Select(l => new Lamp(new(l.At), l))];
        // Must come last: LightMap runs here and reads room, halfSize, windows and lamps.
        lightMaps = [.. Enumerable.Range(0, 6).Select(LightMap)];
    }

    readonly record struct Lamp(Vector3 At, LampDesign Design);

    [MethodImpl(Hot)]
    public Vector3 Composite(Vector3 behind, in ViewRay ray)
    {
        var (face, position) = Intersect(ray.Direction);
        var light = LightAt(face, position);
        // Computed for each ray, since the edges of sun patches are too sharp for the coarse light
        // maps.
        if (room.Sun > 0) light += SunOn(face, position);
        var result = face switch
        {
            Floor => room.Floor.Linear * FloorPattern(position) * light,
            Ceiling => room.Ceiling.Linear * light,
            _ => Wall(face, position, light, ray.Direction),
        };
        foreach (var lamp in lamps) result = Composite(result, lamp, ray);
        return result;
    }

    /// <summary>
    /// Divides the distance to the faces on each axis by the ray's component along it; the smallest
    /// quotient belongs to the face that is hit first. The lower limit on the divisor prevents
    /// division by zero: for d = (0, 0, 1) the side and ceiling distances become huge, and the ray
    /// lands on wall 0 at (0, 1.5, halfSize.Z).
    /// </summary>
    [MethodImpl(Hot)]
    (int Face, Vector3 Place) Intersect(Vector3 d)
    {
        float toSide = halfSize.X / MathF.Max(1e-5f, MathF.Abs(d.X)), toEnd = halfSize.Z / MathF.Max(1e-5f, MathF.Abs(d.Z));
        var toFloorOrCeiling = (d.Y > 0 ? room.Height - EyePosition.Y : EyePosition.Y) / MathF.Max(1e-5f, MathF.Abs(d.Y));
        if (toFloorOrCeiling <= toSide && toFloorOrCeiling <= toEnd) return (d.Y > 0 ? Ceiling : Floor, EyePosition + d * toFloorOrCeiling);
        return toSide <= toEnd ? (d.X > 0 ? 1 : 3, EyePosition + d * toSide) : (d.Z > 0 ? 0 : 2, EyePosition + d * toEnd);
    }

    [MethodImpl(Hot)]
    Vector3 Wall(int face, Vector3 position, Vector3 light, Vector3 direction)
    {
        var wall = room.Wall.Linear;
        // The larger edge comes first, so the value is 1 below the panel's top and 0 above it.
        var panel = room.Panel > 0 ? Maths.SmoothStep(room.Panel + 0.008f, room.Panel - 0.008f, position.Y) : 0;
        var skirting = Maths.SmoothStep(0.168f, 0.152f, position.Y);
        var result = Vector3.Lerp(wall * (1 - 0.22f * panel), Vector3.Lerp(wall, new(0.8f), 0.4f), skirting) * light;
        // The light is capped at 0.75 per channel, so a sun patch cannot brighten the frame beyond
        // that.
        var frame = Vector3.Lerp(wall, new(0.85f), 0.7f) * Vector3.Min(light * 0.65f, new(0.75f));
        foreach (var window in windows)
            if (window.Wall == face) result = window.Composite(result, frame, position, direction);
        return result;
    }

    [MethodImpl(Hot)]
    static Vector3 Composite(Vector3 behind, in Lamp lamp, in ViewRay ray)
    {
        var to = lamp.At - EyePosition;
        var design = lamp.Design;
        // Angle times distance gives an arc length at the lamp, in the units of Size: 0.1 radians
        // off a lamp 3 units away is 0.3. The clamp keeps a dot product that was rounded above 1
        // from becoming NaN.
        var offAxis = MathF.Acos(Math.Clamp(Vector3.Dot(Vector3.Normalize(to), ray.Direction), -1, 1)) * to.Length();
        var globe = design.Color.Linear * 1.6f + new Vector3(0.4f);
        return Vector3.Lerp(behind, globe, Maths.SmoothStep(design.Size + 0.015f, design.Size - 0.015f, offAxis))
            + design.Color.Linear * (0.1f * design.Strength * MathF.Exp(-offAxis / 0.5f));
    }

    [MethodImpl(Hot)]
    Vector3 SunOn(int face, Vector3 position)
    {
        var facing = Vector3.Dot(Inward[face], sun);
        if (facing <= 0) return default;
        var result = 0f;
        foreach (var window in windows) result += window.Sun(position, sun);
        return SunColor * (room.Sun * facing * result);
    }

    [MethodImpl(Hot)]
    static float FloorPattern(Vector3 position)
    {
        // The floor has no pattern under the figure.
        var patternStrength = Maths.SmoothStep(2, 4, MathF.Sqrt(position.X * position.X + position.Z * position.Z));
        return 1 + 0.1f * patternStrength * Noise.Octaves(new(position.X * 1.4f, 0, position.Z * 0.25f), 3);
    }

    Vector3[] LightMap(int face)
    {
        var map = new Vector3[MapSize * MapSize];
        for (var i = 0; i < map.Length; i++)
        {
            // Dividing by MapSize - 1 puts the outer samples exactly on the edges of the face: i =
            // 79 gives u = 1 and v = 1/39.
            float u = i % MapSize / (MapSize - 1f), v = i / MapSize / (MapSize - 1f);
            map[i] = Light(PositionOn(face, u, v), Inward[face]);
        }
        return map;
    }

    Vector3 PositionOn(int face, float u, float v) => face switch
    {
        Floor or Ceiling => new((u * 2 - 1) * halfSize.X, face == Floor ? 0 : room.Height, (v * 2 - 1) * halfSize.Z),
        0 or 2 => new((u * 2 - 1) * halfSize.X, v * room.Height, -Inward[face].Z * halfSize.Z),
        _ => new(-Inward[face].X * halfSize.X, v * room.Height, (u * 2 - 1) * halfSize.Z),
    };

    /// <summary>
    /// Inverts PositionOn to find the place in the map, then blends the four samples around it. The
    /// two methods must change together.
    /// </summary>
    [MethodImpl(Hot)]
    Vector3 LightAt(int face, Vector3 position)
    {
        var u = (face is 1 or 3 ? position.Z / halfSize.Z : position.X / halfSize.X) / 2 + 0.5f;
        var v = face is Floor or Ceiling ? position.Z / halfSize.Z / 2 + 0.5f : position.Y / room.Height;
        // Staying below 1 keeps x and y at 38 or less, so that the next column and row exist. The
        // highest index read is 39 * 40 + 39 = 1599, the last of the map.
        u = Math.Clamp(u, 0, 0.9999f) * (MapSize - 1);
        v = Math.Clamp(v, 0, 0.9999f) * (MapSize - 1);
        int x = (int)u, y = (int)v, at = y * MapSize + x;
        var map = lightMaps[face];
        return Vector3.Lerp(Vector3.Lerp(map[at], map[at + 1], u - x), Vector3.Lerp(map[at + MapSize], map[at + MapSize + 1], u - x),
            v - y);
    }

    Vector3 Light(Vector3 position, Vector3 normal)
    {
        var light = room.AmbientColor.Linear * room.Ambient * CornerOcclusion(position);
        // The position is offset from the wall, because a window in that wall would otherwise be seen edge-on.
        foreach (var window in windows) light += window.Irradiance(position * 0.995f + normal * 0.02f, normal);
        foreach (var (at, lamp) in lamps)
        {
            var to = at - position;
            // The light wraps around a little: a surface turned up to about 14 degrees past
            // edge-on still receives some.
            var facing = MathF.Max(0, 0.2f + 0.8f * Vector3.Dot(normal, Vector3.Normalize(to)));
            light += lamp.Color.Linear * (lamp.Strength * facing / (to.LengthSquared() + 0.8f));
        }
        return light;
    }

    /// <summary>Approximate ambient occlusion: darkens the corners of the room.</summary>
    float CornerOcclusion(Vector3 position)
    {
        static float Visibility(float distance) => 1 - 0.3f * MathF.Exp(-MathF.Max(0, distance) / 0.55f);
        // A position on a face has at least one factor of 0.7, which the division cancels. The
        // middle of a large wall thus gets about 1, an edge about 0.7 and a corner of three faces
        // about 0.49.
        return Visibility(halfSize.X - MathF.Abs(position.X)) * Visibility(halfSize.Z - MathF.Abs(position.Z)) * Visibility(position.Y)
            * Visibility(room.Height - position.Y) / 0.7f;
    }
}
