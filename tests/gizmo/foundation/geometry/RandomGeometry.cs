/*
 * Supplies random vectors, sizes and rotations, along with tolerant vector comparisons, to the
 * geometry and part tests. Values are drawn only from the Random passed in, so a fixed seed gives
 * the same shapes.
 */
using System.Numerics;
using Tovix.Platform;

namespace Zarn.Tests;

static class RandomGeometry
{
    public static float Between(this Random random, float min, float max) => min + random.NextSingle() * (max - min);

    public static Vector3 InCube(this Random random, float reach) =>
        new(random.Between(-reach, reach), random.Between(-reach, reach), random.Between(-reach, reach));

    public static Quaternion AnyRotation(this Random random) => Maths.FromEuler(random.InCube(180));
    /// <summary>
    /// Each side lies between 0.3 and 1.7, so the size is never zero or negative.
    /// </summary>
    public static Vector3 AnySize(this Random random) => random.InCube(0.7f) + Vector3.One;
    /// <summary>
    /// The two points must differ, as normalizing a zero vector gives NaN.
    /// </summary>
    public static Ray RayThrough(Vector3 origin, Vector3 target) => new(origin, Vector3.Normalize(target - origin));

    /// <summary>
    /// A NaN in either vector also fails, because the comparison is then false.
    /// </summary>
    public static void AssertClose(Vector3 expected, Vector3 actual, float tolerance = 1e-3f) =>
        Xunit.Assert.True(Vector3.Distance(expected, actual) <= tolerance, $"Expected {expected}, got {actual}");

    public static void AssertClose(Vector2 expected, Vector2 actual, float tolerance = 1e-2f) =>
        AssertClose(new Vector3(expected, 0), new Vector3(actual, 0), tolerance);
}
