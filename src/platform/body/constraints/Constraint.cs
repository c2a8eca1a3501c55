using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Drives an object from the weighted mean of its sources, after all solving. An object has at most one constraint of each kind.
/// </summary>
public abstract class Constraint : Component, ISettle
{
    long settledFrame = -1;
    long settlingFrame = -1;

    [Template] public List<ConstraintSource> Sources { get; set; } = [];
    [Template] public bool Active { get; set; } = true;

    /// <summary>Computes the offsets from the current pose, so that activating the constraint does not move the object.</summary>
    public abstract void KeepPlace();

    /// <summary>Whether it moves the object to other places, and not only turns or scales it.</summary>
    protected virtual bool MovesObject => false;

    void ISettle.Settle(in Frame frame) => Settle();

    /// <summary>
    /// Runs after all constraints that move the sources or the object's parents, whichever was created first. Otherwise the object would
    /// follow a movement that is half done, and end elsewhere when a file or undo creates the constraints in another order.
    /// </summary>
    void Settle()
    {
        if (settledFrame == Loop.Frame) return;
        settledFrame = settlingFrame = Loop.Frame;   // before the others, which ends cycles
        var leadsBack = false;
        foreach (var source in Sources) leadsBack |= SettleFrom(source.Target) && WeightOf(source) > 0;
        SettleFrom(Transform.Parent);
        settlingFrame = -1;
        // Objects that follow each other in a ring would run away together, faster and faster.
        if (!leadsBack || !MovesObject) Evaluate();
    }

    /// <summary>Returns whether the place depends on an object that is still waiting for its own sources.</summary>
    static bool SettleFrom(Transform? transform)
    {
        var isWaiting = false;
        for (; transform != null; transform = transform.Parent)
            for (var i = 0; i < transform.Object.Components.Count; i++)
                if (transform.Object.Components[i] is Constraint { IsOn: true } constraint)
                {
                    isWaiting |= constraint is { Active: true, MovesObject: true } && constraint.settlingFrame == Loop.Frame;
                    constraint.Settle();
                }
        return isWaiting;
    }

    /// <summary>
    /// Moves the object at once, unless it is hidden and so stays where it is. A new constraint does so by itself only in the next frame.
    /// </summary>
    public void Evaluate()
    {
        if (Active && CanMove) Apply();
    }

    protected bool CanMove => Object.ActiveInScene && WeightSum() is > 0 and < float.PositiveInfinity;

    protected abstract void Apply();

    /// <summary>
    /// A destroyed source has weight zero, so the remaining sources share its influence. So has one that the object itself carries along,
    /// because the object would run after it forever.
    /// </summary>
    protected float WeightOf(ConstraintSource source) =>
        source.Weight > 0 && Life.Alive(source.Target) && !source.Target.IsWithin(Transform) ? source.Weight : 0;

    float WeightSum()
    {
        var sum = 0f;
        foreach (var source in Sources) sum += WeightOf(source);
        return sum;
    }

    protected Vector3 WeightedMean(Func<ConstraintSource, Vector3> valueOf)
    {
        var mean = Vector3.Zero;
        var sum = 0f;
        foreach (var source in Sources)
        {
            var weight = WeightOf(source);
            if (weight == 0) continue;
            mean += valueOf(source) * weight;
            sum += weight;
        }
        return sum > 0 ? mean / sum : Vector3.Zero;
    }

    protected Quaternion WeightedMean(Func<ConstraintSource, Quaternion> valueOf)
    {
        var mean = default(Quaternion);
        foreach (var source in Sources)
        {
            var weight = WeightOf(source);
            if (weight == 0) continue;
            var rotation = valueOf(source);
            mean += rotation * (Quaternion.Dot(mean, rotation) < 0 ? -weight : weight);   // q and -q are the same rotation
        }
        return mean.LengthSquared() > 1e-12f ? Quaternion.Normalize(mean) : Quaternion.Identity;
    }

    protected void SetPosition(Vector3 position, Axes axes)
    {
        if (axes == Axes.None || !Maths.IsFinite(position)) return;
        if (axes == Axes.All)
        {
            Transform.Position = position;
            return;
        }
        Transform.LocalPosition = SelectAxes(axes, Transform.Parent?.ToLocal(position) ?? position, Transform.LocalPosition);
    }

    protected void SetRotation(Quaternion rotation, Axes axes)
    {
        if (axes == Axes.None || !Maths.IsFinite(rotation)) return;
        if (axes == Axes.All)
        {
            Transform.Rotation = rotation;
            return;
        }
        var local = Transform.Parent == null ? rotation : Quaternion.Inverse(Transform.Parent.Rotation) * rotation;
        var masked = Maths.FromEuler(SelectAxes(axes, Maths.ToEuler(local), Transform.LocalEuler));
        // Euler angles do not round-trip exactly. Without a tolerance, a scene at rest would be redrawn every frame.
        if (Maths.Angle(masked, Transform.LocalRotation) > 1e-3f) Transform.LocalRotation = masked;
    }

    protected static Vector3 SelectAxes(Axes axes, Vector3 driven, Vector3 current) => new(
        axes.HasFlag(Axes.X) ? driven.X : current.X,
        axes.HasFlag(Axes.Y) ? driven.Y : current.Y,
        axes.HasFlag(Axes.Z) ? driven.Z : current.Z);
}
