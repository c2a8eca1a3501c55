/*
 * Draws the random numbers behind the training samples; each call advances the given generator, so
 * the order of calls shapes a seeded run.
 */
using System.Numerics;

namespace Tovix.Lifter;

static class Distributions
{
    /// <summary>
    /// NextSingle stays below 1, so probability 1 always succeeds and 0 never does.
    /// </summary>
    public static bool Chance(this Random random, float probability) => random.NextSingle() < probability;

    public static float Uniform(this Random random, float min, float max) => min + (max - min) * random.NextSingle();

    public static Vector3 Within(this Random random, Vector3 min, Vector3 max) =>
        new(random.Uniform(min.X, max.X), random.Uniform(min.Y, max.Y), random.Uniform(min.Z, max.Z));

    // The Box-Muller transform.
    public static float Normal(this Random random, float mean, float deviation) =>
        mean + deviation * MathF.Sqrt(-2 * MathF.Log(1 - random.NextSingle())) * MathF.Cos(MathF.Tau * random.NextSingle());
}
