using System.Numerics;

namespace Tovix.Platform;

/// <summary>Turns its +Z to the mean place of its sources, +Y up.</summary>
public sealed class AimConstraint : Constraint
{
    [Template] public Axes Axes { get; set; } = Axes.All;
    /// <summary>Degrees, in the frame that looks at the sources.</summary>
    [Template] public Vector3 Offset { get; set; }

    public override void KeepPlace() => Offset = Maths.ToEuler(Quaternion.Inverse(Aim()) * Transform.Rotation);
    protected override void Follow() => Turn(Aim() * Maths.FromEuler(Offset), Axes);

    Quaternion Aim() => Maths.Look(Mean(Place) - Transform.Position, Vector3.UnitY);

    static Vector3 Place(ConstraintSource source) => source.Target!.Position;
}
