using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>Clamps a bone's Euler angles, taken as signed degrees as the UI shows them.</summary>
public sealed class FKLimit : Component, ISettle
{
    /// <summary>The lower (X) and upper (Y) bound. The other two axes work the same way.</summary>
    public Vector2 x_pan { get; set; }
    public Vector2 y_pan { get; set; }
    public Vector2 z_pan { get; set; }

    void ISettle.Settle(in Tick frame)
    {
        var angles = TovixUtils.GetInpectorEulers(Transform);
        var low = new Vector3(x_pan.X, y_pan.X, z_pan.X);
        var high = new Vector3(x_pan.Y, y_pan.Y, z_pan.Y);
        var clamped = Vector3.Min(Vector3.Max(angles, low), high);
        // Writing only when clamped preserves the fractional degrees of a bone that is within its bounds.
        if (clamped != angles) Transform.LocalEuler = clamped;
    }

    /// <summary>Converts degrees from the range 0 to 360 to the range -180 to 180.</summary>
    public static float CheckAngle(float value) => value > 180 ? value - 360 : value;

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
