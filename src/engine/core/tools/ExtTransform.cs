using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

public static class ExtTransform
{
    /// <summary>The local Euler angles in degrees, from -180 to 180.</summary>
    public static Vector3 GetInspectorRotationValue(Transform transform)
    {
        var euler = transform.LocalEuler;
        return new(Maths.SignedDegrees(euler.X), Maths.SignedDegrees(euler.Y), Maths.SignedDegrees(euler.Z));
    }

    /// <summary>Finds a component by the path of its object below this one, such as "a/b". Throws if there is none.</summary>
    public static T RequireChild<T>(this Transform parent, string path) where T : class =>
        parent.Child(path)?.Object.Get<T>()
        ?? throw new InvalidOperationException($"{parent.Object.Name} has no {typeof(T).Name} at \"{path}\"");

    /// <summary>Flashes the outline of an object that can be seen, restarting a flash in progress.</summary>
    public static void SetHighlightShow(Transform transform)
    {
        if (transform.Object.ActiveInScene) TovixUtils.CheckGetComponent<PlayHighlightAnim>(transform).Show();
    }
}
