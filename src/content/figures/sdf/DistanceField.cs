using System.Collections.Concurrent;
using System.Numerics;

namespace Tovix.Content;

/// <summary>A signed distance field, built from groups of operations.</summary>
/// <param name="seamRadius">The radius that rounds the seam in the mirror plane, or null for a field that is not mirrored.</param>
sealed class DistanceField(float? seamRadius = null)
{
    const float EmptyDistance = 40;   // The distance before the first operation.

    static readonly Vector3[] tetrahedron = [new(1, 1, 1), new(1, -1, -1), new(-1, 1, -1), new(-1, -1, 1)];

    const float CellSize = 3;   // In centimetres.

    readonly ConcurrentDictionary<(int, int, int), OperationGroup[]> cells = [];
    bool finished;

    public List<OperationGroup> Groups { get; } = [];
    public bool IsMirrored => seamRadius != null;

    public float Distance(Vector3 p)
    {
        if (seamRadius is { } soft) p.X = MathF.Sqrt(p.X * p.X + soft * soft);
        var d = EmptyDistance;
        if (!finished)
        {
            foreach (var group in Groups) d = group.Apply(p, d);
            return d;
        }
        var cellPosition = p / CellSize;
        var key = ((int)MathF.Floor(cellPosition.X), (int)MathF.Floor(cellPosition.Y), (int)MathF.Floor(cellPosition.Z));
        foreach (var group in cells.TryGetValue(key, out var near) ? near : cells.GetOrAdd(key, GroupsNear)) d = group.Apply(p, d);
        return d;
    }

    /// <summary>Ends editing. From then on, each grid cell evaluates only the few operations that affect it.</summary>
    public DistanceField Finish()
    {
        finished = true;
        return this;
    }

    OperationGroup[] GroupsNear((int X, int Y, int Z) cell)
    {
        var center = (new Vector3(cell.X, cell.Y, cell.Z) + new Vector3(0.5f)) * CellSize;
        // Half the cell's diagonal, plus 50% because the shapes' distances are only estimates.
        var slack = CellSize * 0.87f * 1.5f;
        var d = EmptyDistance;
        var lowest = EmptyDistance;
        var highest = EmptyDistance;
        foreach (var group in Groups)
        {
            d = group.Apply(center, d);
            lowest = MathF.Min(lowest, d);
            // Separate solids only add material; surface edits can also remove it.
            highest = group.EditsSurface ? MathF.Max(highest, d) : d;
        }
        return [.. Groups.Select(group => group.Prune(center, slack, lowest - slack, highest + slack)).OfType<OperationGroup>()];
    }

    /// <summary>The gradient, by finite differences of the given step size.</summary>
    public Vector3 Gradient(Vector3 p, float step, out float distance)
    {
        float a = Distance(p + tetrahedron[0] * step);
        float b = Distance(p + tetrahedron[1] * step);
        float c = Distance(p + tetrahedron[2] * step);
        float d = Distance(p + tetrahedron[3] * step);
        distance = (a + b + c + d) / 4;
        return (tetrahedron[0] * a + tetrahedron[1] * b + tetrahedron[2] * c + tetrahedron[3] * d) / (4 * step);
    }

    public Vector3 Normal(Vector3 p, float step) => Vector3.Normalize(Gradient(p, step, out _));

    /// <summary>Projects a point onto the surface with Newton steps.</summary>
    public Vector3 Project(Vector3 p, float maxStep, float step, int iterations)
    {
        for (var i = 0; i < iterations; i++)
        {
            var slope = Gradient(p, step, out var distance);
            var gradientSquared = slope.LengthSquared();
            if (gradientSquared < 1e-4f) return p;
            var move = slope * (-distance / gradientSquared);
            var length = move.Length();
            p += length > maxStep ? move * (maxStep / length) : move;
        }
        return p;
    }
}
