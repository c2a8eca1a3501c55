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

    /// <summary>Flashes the object's outline, restarting a flash in progress.</summary>
    public static void SetHighlightShow(Transform transform)
    {
        if (PlayHighlightAnim.canShow) TovixUtils.CheckGetComponent<PlayHighlightAnim>(transform).Show();
    }
}
