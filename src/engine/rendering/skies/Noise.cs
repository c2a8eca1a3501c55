using System.Numerics;
using System.Runtime.CompilerServices;
using static Tovix3.Skies.Speed;

namespace Tovix3.Skies;

/// <summary>Gradient noise, about -1 to 1. The seeds in skies.json were chosen by eye for exactly these numbers.</summary>
static class Noise
{
    [MethodImpl(Hot)]
    public static float At(Vector3 p)
    {
        int x = (int)MathF.Floor(p.X), y = (int)MathF.Floor(p.Y), z = (int)MathF.Floor(p.Z);
        var inside = p - new Vector3(x, y, z);
        float u = Fade(inside.X), v = Fade(inside.Y), w = Fade(inside.Z);
        var near = Mix(Edge(x, y, z, inside, u), Edge(x, y + 1, z, inside - Vector3.UnitY, u), v);
        var far = Mix(Edge(x, y, z + 1, inside - Vector3.UnitZ, u), Edge(x, y + 1, z + 1, inside - Vector3.UnitY - Vector3.UnitZ, u), v);
        return Mix(near, far, w);
    }

    /// <summary>Octaves, each half as large and half as strong.</summary>
    [MethodImpl(Hot)]
    public static float Octaves(Vector3 p, int count)
    {
        float sum = 0, strength = 1, total = 0;
        for (var i = 0; i < count; i++)
        {
            sum += At(p) * strength;
            total += strength;
            strength *= 0.5f;
            p = new Vector3(p.Y, p.Z, p.X) * 2.03f + new Vector3(17.3f, 5.1f, 9.7f);   // axes swapped, so that the lattices do not line up
        }
        return 1.6f * sum / total;
    }

    /// <summary>0 to 1, the same for the same pair.</summary>
    public static float Random(int x, int y = 0) => (Hash(x, y, 77) >> 8) / 16777216f;

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    static float Edge(int x, int y, int z, Vector3 inside, float u) =>
        Mix(Corner(Hash(x, y, z), inside), Corner(Hash(x + 1, y, z), inside - Vector3.UnitX), u);

    /// <summary>How far a point lies along the corner's gradient, one of the twelve toward a cube's edges.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    static float Corner(uint hash, Vector3 d)
    {
        var h = hash & 15;
        var a = h < 8 ? d.X : d.Y;
        var b = h < 4 ? d.Y : h is 12 or 14 ? d.X : d.Z;
        return ((h & 1) == 0 ? a : -a) + ((h & 2) == 0 ? b : -b);
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    static uint Hash(int x, int y, int z)
    {
        var h = (uint)x * 0x8da6b343u ^ (uint)y * 0xd8163841u ^ (uint)z * 0xcb1ab31fu;
        h = (h ^ h >> 15) * 0x2c1b3c6du;
        h = (h ^ h >> 12) * 0x297a2d39u;
        return h ^ h >> 15;
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    static float Fade(float t) => t * t * t * (t * (t * 6 - 15) + 10);

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    static float Mix(float a, float b, float t) => a + (b - a) * t;
}
