using System.Numerics;

namespace Tovix.Platform.Tests;

static class RandomExtensions
{
    /// <summary>Returns a value from -size to size.</summary>
    public static float Within(this Random random, float size) => ((float)random.NextDouble() * 2 - 1) * size;
    public static Vector3 Vector(this Random random, float size) => new(random.Within(size), random.Within(size), random.Within(size));
    /// <summary>Returns a rotation about a random axis.</summary>
    public static Quaternion Rotation(this Random random, float maxRadians) =>
        Maths.FromRotationVector(Maths.Normal(random.Vector(1)) * random.Within(maxRadians));
}
