using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>Keeps a bone's angles between bounds, as an artist reads them: in degrees around zero.</summary>
public sealed class FKLimit : Component, ISettle
{
    /// <summary>The lower and the upper bound.</summary>
    public Vector2 x_pan { get; set; }
    public Vector2 y_pan { get; set; }
    public Vector2 z_pan { get; set; }

    void ISettle.Settle(in Tick frame)
    {
        var (angles, low, high) = (TovixUtils.GetInpectorEulers(Transform), new Vector3(x_pan.X, y_pan.X, z_pan.X), new Vector3(x_pan.Y, y_pan.Y, z_pan.Y));
        var clamped = Vector3.Min(Vector3.Max(angles, low), high);
        // Within its bounds the bone keeps its parts of degrees.
        if (clamped != angles) Transform.LocalEuler = clamped;
    }
}
