/*
 * Picks a limit component by a joint's index in its chain: the first joint gets a cone, the ones
 * between a hinge or, in the spine, a polygon, and the last none unless it is also the first. Each
 * call handles one joint and keeps no state.
 */
using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>Adds rotation limits to finger, toe and spine joints. The limits start disabled.</summary>
static class DigitLimits
{
    static readonly Vector3[] SpineCorners =
        [new(0.76f, 0.28f, 0.58f), new(0.67f, 0.53f, -0.52f), new(-0.68f, 0.53f, -0.5f), new(-0.77f, 0.27f, 0.58f)];

    /// <summary>Gives the first joint a cone limit, and the joints between it and the tip hinge limits.</summary>
    public static void Add(Transform bone, IKtype digit, int index, int count)
    {
        // Relies on the order of IKtype: a value from LeftFootFinger0 upwards counts as a toe.
        var isToe = digit >= IKtype.LeftFootFinger0;
        var isThumb = digit is IKtype.LeftHandFinger0 or IKtype.RightHandFinger0;
        if (index == 0)
        {
            bone.Add<AngleLimit>(limit =>
            {
                limit.Axis = isToe ? Vector3.UnitZ : Vector3.UnitX;
                limit.Swing = isToe ? 60 : 120;
                limit.Twist = 0;
            });
            return;
        }
        // With a count of 4, joints 1 and 2 get hinges and joint 3, the tip, gets none.
        if (index >= count - 1) return;
        // Flipping the axis on the right hand lets both hands share the same minimum and maximum.
        var side = digit is >= IKtype.RightHandFinger0 and <= IKtype.RightHandFinger4 ? -1 : 1;
        bone.Add<HingeLimit>(limit =>
        {
            limit.Axis = isToe ? Vector3.UnitX : (isThumb ? Vector3.UnitY : Vector3.UnitZ) * side;
            limit.Minimum = isThumb ? -60 : -30;
            limit.Maximum = isThumb ? 30 : 90;
        });
    }

    public static void AddToSpine(Transform bone, int index, int count)
    {
        if (index == 0) bone.Add<AngleLimit>(limit =>
        {
            limit.Axis = Vector3.UnitY;
            limit.Swing = 180;
            limit.Twist = 180;
        });
        else if (index < count - 1) bone.Add<PolygonLimit>(limit =>
        {
            limit.Axis = Vector3.UnitY;
            limit.Points = SpineCorners;
            limit.Twist = 180;
        });
    }
}
