using System.Numerics;

namespace Tovix.Content;

/// <summary>Random numbers that are the same in every build, on every machine.</summary>
sealed class Dice
{
    uint state;

    public Dice(uint seed)
    {
        state = seed;
        for (var i = 0; i < 7; i++) Next();   // small seeds begin alike
    }

    /// <summary>0 to 1, without 1.</summary>
    public float Next()
    {
        state = state * 1664525 + 1013904223;
        return (state >> 8) / 16777216f;
    }

    /// <summary>-1 to 1.</summary>
    public float Spread() => Next() * 2 - 1;

    public Vector3 Spread3() => new(Spread(), Spread(), Spread());
}
