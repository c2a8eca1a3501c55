/*
 * Appends the given w to a three-part vector, unchanged.
 */
namespace Zarn;

public static class Vector4Ex
{
    public static Vector4 FromVector3(Vector3 vector, float w) => new(vector, w);
}
