namespace Tovix.Platform;

/// <summary>Applies layers of bone constraints after animation, layer by layer. It belongs on the model's root object.</summary>
public sealed class RigBuilder : Component, ISolve
{
    RigConstraint[] constraints = [];

    /// <summary>The objects below which the constraints are. Switching one off skips its constraints.</summary>
    public List<SceneObject> Layers { get; } = [];

    /// <summary>Collects the constraints. Call it again after adding some.</summary>
    public void Build() => constraints = [.. Layers.SelectMany(static layer => layer.AllBelow<RigConstraint>(hidden: true))];

    void ISolve.Solve(in Frame frame)
    {
        foreach (var constraint in constraints)
            if (constraint is { IsOn: true, Weight: > 0 }) constraint.Apply();
    }
}
