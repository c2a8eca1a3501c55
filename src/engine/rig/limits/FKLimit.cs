using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>Keeps a bone at whole degrees within bounds. The Euler angles are signed, as the UI shows them.</summary>
public sealed class FKLimit : Component, ISettle
{
    /// <summary>The lower (X) and upper (Y) bound. The other two axes work the same way.</summary>
    public Vector2 x_pan { get; set; }
    public Vector2 y_pan { get; set; }
    public Vector2 z_pan { get; set; }

    void ISettle.Settle(in Tick frame)
    {
        var low = new Vector3(x_pan.X, y_pan.X, z_pan.X);
        var high = new Vector3(x_pan.Y, y_pan.Y, z_pan.Y);
        Transform.LocalEuler = Vector3.Min(Vector3.Max(OutputInpectorEulers(Transform), low), high);
    }

    /// <summary>Local Euler angles in whole degrees from -180 to 180.</summary>
    public static Vector3 OutputInpectorEulers(Transform target) => TovixUtils.GetInpectorEulers(target);

    /// <summary>Converts degrees from the range 0 to 360 to the range -180 to 180.</summary>
    public static float CheckAngle(float value) => value > 180 ? value - 360 : value;
    public static float ContraintRotation(float value) => CheckAngle(value);

    /// <summary>Clamps degrees from 0 to 360. For an angle within 90 of zero the bounds may span zero, as 330 and 30 do.</summary>
    public static float ClampAngle(float angle, float min, float max)
    {
        if (angle is < 90 or > 270)
        {
            angle = CheckAngle(angle);
            min = CheckAngle(min);
            max = CheckAngle(max);
        }
        var clamped = angle < min ? min : Math.Min(angle, max);
        return clamped < 0 ? clamped + 360 : clamped;
    }
}
