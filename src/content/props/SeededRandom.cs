using System.Numerics;

namespace Tovix.Content;

/// <summary>A linear congruential generator, which gives the same numbers in every build and on every machine.</summary>
sealed class SeededRandom
{
    uint state;

    public SeededRandom(uint seed)
    {
        state = seed;
        for (var i = 0; i < 7; i++) Next();   // Small seeds would otherwise start with similar values.
    }

    /// <summary>A number in [0, 1).</summary>
    public float Next()
    {
        state = state * 1664525 + 1013904223;
        return (state >> 8) / 16777216f;
    }

    /// <summary>A number in [-1, 1).</summary>
    public float NextSigned() => Next() * 2 - 1;

    public Vector3 NextSignedVector() => new(NextSigned(), NextSigned(), NextSigned());
}
