using System.Numerics;

namespace Tovix.Platform;

/// <summary>A transform that a constraint follows, and its weight.</summary>
public sealed class ConstraintSource
{
    [Template] public Transform? Target { get; set; }
    /// <summary>From 0 to 1.</summary>
    [Template] public float Weight { get; set; } = 1;
    /// <summary>The position in the source's local space. Only <see cref="ParentConstraint"/> uses it.</summary>
    [Template]
    public Vector3 Offset
    {
        get;
        set
        {
            field = value;
            AnchorPlace = null;
        }
    }
    /// <summary>The place of <see cref="ParentConstraint.Anchor"/> in the source's local space. It follows from the offset.</summary>
    internal Vector3? AnchorPlace { get; set; }
    /// <summary>Euler angles in degrees in the source's local space. Only <see cref="ParentConstraint"/> uses them.</summary>
    [Template] public Vector3 RotationOffset { get; set; }
}
