using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

public static class ExtTransform
{
    /// <summary>The local rotation in degrees around zero.</summary>
    public static Vector3 GetInspectorRotationValue(Transform transform)
    {
        var euler = transform.LocalEuler;
        return new(Maths.SignedDegrees(euler.X), Maths.SignedDegrees(euler.Y), Maths.SignedDegrees(euler.Z));
    }

    /// <summary>Lets the outline flash; one that flashes already begins anew.</summary>
    public static void SetHighlightShow(Transform transform)
    {
        if (PlayHighlightAnim.canShow) (transform.Get<PlayHighlightAnim>() ?? transform.Add<PlayHighlightAnim>()).Show();
    }
}
