using System.Numerics;

namespace Tovix.Platform;

/// <summary>What a constraint follows, and how much.</summary>
public sealed class ConstraintSource
{
    [Template] public Transform? Target { get; set; }
    /// <summary>0 to 1.</summary>
    [Template] public float Weight { get; set; } = 1;
    /// <summary>For <see cref="ParentConstraint"/>: the place in the source's own space.</summary>
    [Template] public Vector3 Offset { get; set; }
    /// <summary>For <see cref="ParentConstraint"/>: degrees in the source's own space.</summary>
    [Template] public Vector3 Turn { get; set; }
}

/// <summary>
/// Ties its object to the weighted mean of what the sources ask for, after all solving. At most one of a kind on an object.
/// </summary>
public abstract class Constraint : Component, ISettle
{
    [Template] public List<ConstraintSource> Sources { get; set; } = [];
    [Template] public bool Active { get; set; } = true;

    /// <summary>Measures the offsets so that switching on moves nothing.</summary>
    public abstract void KeepPlace();

    void ISettle.Settle(in Frame frame)
    {
        if (Active && WeightSum() is > 0 and < float.PositiveInfinity) Follow();
    }

    protected abstract void Follow();

    /// <summary>Zero for a source that is gone, so that the others take its part.</summary>
    protected static float WeightOf(ConstraintSource source) =>
        source.Weight > 0 && Life.Alive(source.Target) ? source.Weight : 0;

    float WeightSum()
    {
        var sum = 0f;
        foreach (var source in Sources) sum += WeightOf(source);
        return sum;
    }

    protected Vector3 Mean(Func<ConstraintSource, Vector3> ask)
    {
        var (mean, sum) = (Vector3.Zero, 0f);
        foreach (var source in Sources)
        {
            var weight = WeightOf(source);
            if (weight == 0) continue;
            mean += ask(source) * weight;
            sum += weight;
        }
        return sum > 0 ? mean / sum : Vector3.Zero;
    }

    protected Quaternion Mean(Func<ConstraintSource, Quaternion> ask)
    {
        var mean = default(Quaternion);
        foreach (var source in Sources)
        {
            var weight = WeightOf(source);
            if (weight == 0) continue;
            var turn = ask(source);
            mean += turn * (Quaternion.Dot(mean, turn) < 0 ? -weight : weight);   // q and -q are one rotation
        }
        return mean.LengthSquared() > 1e-12f ? Quaternion.Normalize(mean) : Quaternion.Identity;
    }

    protected void Place(Vector3 position, Axes axes)
    {
        if (axes == Axes.None || !Maths.IsFinite(position)) return;
        if (axes == Axes.All) { Transform.Position = position; return; }
        Transform.LocalPosition = Pick(axes, Transform.Parent?.ToLocal(position) ?? position, Transform.LocalPosition);
    }

    protected void Turn(Quaternion rotation, Axes axes)
    {
        if (axes == Axes.None || !Maths.IsFinite(rotation)) return;
        if (axes == Axes.All) { Transform.Rotation = rotation; return; }
        var local = Transform.Parent == null ? rotation : Quaternion.Inverse(Transform.Parent.Rotation) * rotation;
        var picked = Maths.FromEuler(Pick(axes, Maths.ToEuler(local), Transform.LocalEuler));
        // Angles read back are never quite those written; a picture at rest must not be drawn anew for that.
        if (Maths.Angle(picked, Transform.LocalRotation) > 1e-3f) Transform.LocalRotation = picked;
    }

    protected static Vector3 Pick(Axes axes, Vector3 driven, Vector3 own) => new(
        axes.HasFlag(Axes.X) ? driven.X : own.X, axes.HasFlag(Axes.Y) ? driven.Y : own.Y, axes.HasFlag(Axes.Z) ? driven.Z : own.Z);
}
