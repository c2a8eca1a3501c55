using System.Numerics;

namespace Tovix.Platform;

/// <summary>Grows as its sources do.</summary>
public sealed class ScaleConstraint : Constraint
{
    [Template] public Axes Axes { get; set; } = Axes.All;
    /// <summary>Factors on the mean size of the sources.</summary>
    [Template] public Vector3 Offset { get; set; } = Vector3.One;

    public override void KeepPlace()
    {
        var (own, mean) = (Transform.WorldScale, Mean(Scale));
        Offset = new(Ratio(own.X, mean.X), Ratio(own.Y, mean.Y), Ratio(own.Z, mean.Z));
        static float Ratio(float a, float b) => Math.Abs(b) < 1e-12f ? 1 : a / b;
    }

    protected override void Follow()
    {
        var scale = Mean(Scale) * Offset;
        if (Axes == Axes.None || !Maths.IsFinite(scale)) return;
        var own = Transform.LocalScale;
        Transform.WorldScale = scale;
        if (Axes != Axes.All) Transform.LocalScale = Pick(Axes, Transform.LocalScale, own);
    }

    static Vector3 Scale(ConstraintSource source) => source.Target!.WorldScale;
}
