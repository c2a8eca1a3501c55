/*
 * Answers, for one object, which axes it may move and scale along and which handles affect it.
 * Everything is allowed until a setter forbids it. ObjectTransformGizmo asks IsAffectedByHandle
 * first on each drag update and then passes the drag's offset or scale through the Adjust methods.
 */
namespace Zarn;

/// <summary>Limits how a gizmo transforms one object.</summary>
public sealed class ObjectRestrictions
{
    readonly bool[] canMove = [true, true, true];
    readonly bool[] canScale = [true, true, true];
    /// <summary>
    /// Holds the exceptions only, so a handle id that was never mentioned affects the object.
    /// </summary>
    readonly HashSet<int> ignoredHandles = [];

    public bool CanMoveAlongAllAxes() => !canMove.Contains(false);
    public bool CanScaleAlongAllAxes() => !canScale.Contains(false);
    public bool CanMoveAlongAxis(int axisIndex) => canMove[axisIndex];
    public bool CanScaleAlongAxis(int axisIndex) => canScale[axisIndex];
    public void SetCanMoveAlongAxis(int axisIndex, bool allowed) => canMove[axisIndex] = allowed;
    public void SetCanScaleAlongAxis(int axisIndex, bool allowed) => canScale[axisIndex] = allowed;
    public bool IsAffectedByHandle(int handleId) => !ignoredHandles.Contains(handleId);

    public void SetIsAffectedByHandle(int handleId, bool affected)
    {
        if (affected) ignoredHandles.Remove(handleId);
        else ignoredHandles.Add(handleId);
    }

    /// <summary>
    /// The neutral value is 0 because a move is added: (2, 3, 4) with Y forbidden becomes (2, 0,
    /// 4).
    /// </summary>
    public Vector3 AdjustMoveVector(Vector3 move) => Mask(move, canMove, neutral: 0);
    /// <summary>
    /// The neutral value is 1 because a scale multiplies: (2, 2, 2) with Y forbidden becomes (2, 1,
    /// 2).
    /// </summary>
    public Vector3 AdjustScaleVector(Vector3 scale) => Mask(scale, canScale, neutral: 1);

    static Vector3 Mask(Vector3 vector, bool[] allowed, float neutral) =>
        new(allowed[0] ? vector.X : neutral, allowed[1] ? vector.Y : neutral, allowed[2] ? vector.Z : neutral);
}
