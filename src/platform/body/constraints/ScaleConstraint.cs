/*
 * Multiplies the sources' weighted mean world scale by per-axis factors, which KeepPlace measures
 * by dividing the object's current world scale by that mean.
 */
using System.Numerics;

namespace Tovix.Platform;

/// <summary>Scales the object with the weighted mean scale of its sources.</summary>
public sealed class ScaleConstraint : Constraint
{
    [Template] public Axes Axes { get; set; } = Axes.All;
    /// <summary>Per-axis factors applied to the mean scale.</summary>
    [Template] public Vector3 Offset { get; set; } = Vector3.One;

    public override void KeepPlace()
    {
        var current = Transform.WorldScale;
        var mean = WeightedMean(SourceScale);
        Offset = new(Ratio(current.X, mean.X), Ratio(current.Y, mean.Y), Ratio(current.Z, mean.Z));
        // A mean within 1e-12 of zero gives 1 instead of a huge or undefined quotient; 3 over 2
        // gives 1.5.
        static float Ratio(float a, float b) => Math.Abs(b) < 1e-12f ? 1 : a / b;
    }

    protected override void Apply()
    {
        var scale = WeightedMean(SourceScale) * Offset;
        if (Axes == Axes.None || !Maths.IsFinite(scale)) return;
        // Read before the world scale is written, so that axes left out of Axes can get their old
        // local values back.
        var current = Transform.LocalScale;
        Transform.WorldScale = scale;
        if (Axes != Axes.All) Transform.LocalScale = SelectAxes(Axes, Transform.LocalScale, current);
    }

    static Vector3 SourceScale(ConstraintSource source) => source.Target!.WorldScale;
}
