using System.Numerics;
using System.Runtime.CompilerServices;
using static Tovix3.Skies.Speed;

namespace Tovix3.Skies;

/// <summary>A box room seen from its middle, lit by its windows and lamps. It hides everything else.</summary>
sealed class RoomLayer : ISkyLayer
{
    const int Floor = 4, Ceiling = 5;
    const int MapSize = 40;
    static readonly Vector3 Eye = new(0, 1.5f, 0);
    static readonly Vector3 Sunbeam = new(1, 0.74f, 0.42f);

    /// <summary>Normals of the walls at +Z, +X, -Z, -X, then of floor and ceiling.</summary>
    public static readonly Vector3[] Inward = [-Vector3.UnitZ, -Vector3.UnitX, Vector3.UnitZ, Vector3.UnitX, Vector3.UnitY, -Vector3.UnitY];

    readonly RoomDesign room;
    readonly Vector3 half, sun;
    readonly RoomWindow[] windows;
    readonly Lamp[] lamps;
    readonly Vector3[][] lightMaps;   // light is smooth: a few points a face, read between them

    public RoomLayer(RoomDesign room)
    {
        this.room = room;
        half = new(room.Width / 2, room.Height, room.Depth / 2);
        if (room.SunFrom is [var azimuth, var elevation]) sun = Sight.Toward(azimuth, elevation).Direction;
        windows = [.. room.Windows.Select(w => new RoomWindow(w, room))];
        lamps = [.. (room.Lamps ?? []).Select(l => new Lamp(new(l.At), l))];
        lightMaps = [.. Enumerable.Range(0, 6).Select(LightMap)];
    }

    readonly record struct Lamp(Vector3 At, LampDesign Design);

    [MethodImpl(Hot)]
    public Vector3 Over(Vector3 behind, in Sight sight)
    {
        var (face, place) = Meet(sight.Direction);
        var light = LightAt(face, place);
        if (room.Sun > 0) light += SunOn(face, place);
        var seen = face switch
        {
            Floor => room.Floor.Light * Boards(place) * light,
            Ceiling => room.Ceiling.Light * light,
            _ => Wall(face, place, light, sight.Direction),
        };
        foreach (var lamp in lamps) seen = Over(seen, lamp, sight);
        return seen;
    }

    [MethodImpl(Hot)]
    (int Face, Vector3 Place) Meet(Vector3 d)
    {
        float toSide = half.X / MathF.Max(1e-5f, MathF.Abs(d.X)), toEnd = half.Z / MathF.Max(1e-5f, MathF.Abs(d.Z));
        var toLevel = (d.Y > 0 ? room.Height - Eye.Y : Eye.Y) / MathF.Max(1e-5f, MathF.Abs(d.Y));
        if (toLevel <= toSide && toLevel <= toEnd) return (d.Y > 0 ? Ceiling : Floor, Eye + d * toLevel);
        return toSide <= toEnd ? (d.X > 0 ? 1 : 3, Eye + d * toSide) : (d.Z > 0 ? 0 : 2, Eye + d * toEnd);
    }

    [MethodImpl(Hot)]
    Vector3 Wall(int face, Vector3 place, Vector3 light, Vector3 direction)
    {
        var wall = room.Wall.Light;
        var panel = room.Panel > 0 ? Blend.Smooth(room.Panel + 0.04f, room.Panel - 0.04f, place.Y) : 0;
        var skirting = Blend.Smooth(0.18f, 0.14f, place.Y);
        var seen = Vector3.Lerp(wall * (1 - 0.22f * panel), Vector3.Lerp(wall, new(0.8f), 0.4f), skirting) * light;
        var frame = Vector3.Lerp(wall, new(0.85f), 0.7f) * Vector3.Min(light * 0.65f, new(0.75f));
        foreach (var window in windows)
            if (window.Wall == face) seen = window.Over(seen, frame, place, direction);
        return seen;
    }

    [MethodImpl(Hot)]
    static Vector3 Over(Vector3 behind, in Lamp lamp, in Sight sight)
    {
        var (to, design) = (lamp.At - Eye, lamp.Design);
        var aside = MathF.Acos(Math.Clamp(Vector3.Dot(Vector3.Normalize(to), sight.Direction), -1, 1)) * to.Length();
        var globe = design.Color.Light * 1.6f + new Vector3(0.4f);
        return Vector3.Lerp(behind, globe, Blend.Smooth(design.Size + 0.05f, design.Size - 0.05f, aside))
            + design.Color.Light * (0.1f * design.Strength * MathF.Exp(-aside / 0.5f));
    }

    [MethodImpl(Hot)]
    Vector3 SunOn(int face, Vector3 place)
    {
        var facing = Vector3.Dot(Inward[face], sun);
        if (facing <= 0) return default;
        var seen = 0f;
        foreach (var window in windows) seen += window.Sun(place, sun);
        return Sunbeam * (room.Sun * facing * seen);
    }

    [MethodImpl(Hot)]
    static float Boards(Vector3 place)
    {
        var away = Blend.Smooth(2, 4, MathF.Sqrt(place.X * place.X + place.Z * place.Z));   // plain where the figure stands
        return 1 + 0.1f * away * Noise.Octaves(new(place.X * 1.4f, 0, place.Z * 0.25f), 3);
    }

    Vector3[] LightMap(int face)
    {
        var map = new Vector3[MapSize * MapSize];
        for (var i = 0; i < map.Length; i++)
        {
            float u = i % MapSize / (MapSize - 1f), v = i / MapSize / (MapSize - 1f);
            map[i] = Light(PlaceOn(face, u, v), Inward[face]);
        }
        return map;
    }

    Vector3 PlaceOn(int face, float u, float v) => face switch
    {
        Floor or Ceiling => new((u * 2 - 1) * half.X, face == Floor ? 0 : room.Height, (v * 2 - 1) * half.Z),
        0 or 2 => new((u * 2 - 1) * half.X, v * room.Height, -Inward[face].Z * half.Z),
        _ => new(-Inward[face].X * half.X, v * room.Height, (u * 2 - 1) * half.Z),
    };

    [MethodImpl(Hot)]
    Vector3 LightAt(int face, Vector3 place)
    {
        var u = (face is 1 or 3 ? place.Z / half.Z : place.X / half.X) / 2 + 0.5f;
        var v = face is Floor or Ceiling ? place.Z / half.Z / 2 + 0.5f : place.Y / room.Height;
        u = Math.Clamp(u, 0, 0.9999f) * (MapSize - 1);
        v = Math.Clamp(v, 0, 0.9999f) * (MapSize - 1);
        int x = (int)u, y = (int)v, at = y * MapSize + x;
        var map = lightMaps[face];
        return Vector3.Lerp(Vector3.Lerp(map[at], map[at + 1], u - x), Vector3.Lerp(map[at + MapSize], map[at + MapSize + 1], u - x), v - y);
    }

    Vector3 Light(Vector3 place, Vector3 normal)
    {
        var light = room.AmbientColor.Light * room.Ambient * Corners(place);
        foreach (var window in windows) light += window.On(place * 0.995f + normal * 0.02f, normal);   // off the wall, or its own window would be edge-on
        foreach (var (at, lamp) in lamps)
        {
            var to = at - place;
            var facing = MathF.Max(0, 0.2f + 0.8f * Vector3.Dot(normal, Vector3.Normalize(to)));
            light += lamp.Color.Light * (lamp.Strength * facing / (to.LengthSquared() + 0.8f));
        }
        return light;
    }

    /// <summary>Less light gets into corners.</summary>
    float Corners(Vector3 place)
    {
        static float Open(float distance) => 1 - 0.3f * MathF.Exp(-MathF.Max(0, distance) / 0.55f);
        return Open(half.X - MathF.Abs(place.X)) * Open(half.Z - MathF.Abs(place.Z)) * Open(place.Y) * Open(room.Height - place.Y) / 0.7f;
    }
}
