namespace Zarn;

/// <summary>A position and a rotation. It keeps distances, so a hit distance found in the frame also holds in the world.</summary>
readonly record struct RigidFrame(Vector3 Origin, Quaternion Rotation)
{
    public Vector3 ToWorld(Vector3 local) => Origin + Vector3.Transform(local, Rotation);
    public Vector3 ToLocal(Vector3 world) => Unrotate(world - Origin);
    public Ray ToLocal(Ray ray) => new(ToLocal(ray.Origin), Maths.Normal(Unrotate(ray.Direction)));

    Vector3 Unrotate(Vector3 vector) => Vector3.Transform(vector, Quaternion.Conjugate(Rotation));
}
