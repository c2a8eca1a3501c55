namespace Zarn;

public static class RayEx
{
    public static Ray InverseTransform(this Ray ray, Matrix4x4 transformMatrix)
    {
        var inverse = transformMatrix.ExactInverse();
        return new(Vector3.Transform(ray.Origin, inverse), Vector3.TransformNormal(ray.Direction, inverse).Normalized());
    }

    /// <summary>The ray that comes from the opposite side of the point, from the same distance.</summary>
    public static Ray Mirror(this Ray ray, Vector3 mirrorPoint) =>
        new(mirrorPoint + ray.Direction * Vector3.Distance(ray.Origin, mirrorPoint), -ray.Direction);
}
