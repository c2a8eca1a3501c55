using System.Numerics;

namespace Tovix.Content;

enum OperationKind { Add, Cut, Keep, Raise }

/// <summary>
/// One modelling operation. Raise lifts the surface by Height and falls off over Width. Add, Cut and Keep are union, difference and
/// intersection, blended by Fillet.
/// </summary>
sealed record Operation(OperationKind Kind, SdfShape Shape, float Fillet, float Height, float Width);

/// <summary>A group of operations that either forms a separate solid, such as a limb, or edits the existing surface.</summary>
sealed class OperationGroup
{
    public bool EditsSurface { get; init; }
    public Vector3 Origin { get; init; }
    public float Scale { get; init; } = 1;
    /// <summary>The width of the blend between a separate solid and the rest.</summary>
    public float Fillet { get; init; }

    public Operation[] Operations
    {
        get;
        set
        {
            field = value;
            var solids = value.Where(s => s.Kind is OperationKind.Add or OperationKind.Raise).Select(s => s.Shape).ToArray();
            if (solids.Length == 0) return;
            var min = solids.Select(s => s.Center - new Vector3(s.BoundingRadius)).Aggregate(Vector3.Min);
            var max = solids.Select(s => s.Center + new Vector3(s.BoundingRadius)).Aggregate(Vector3.Max);
            Center = (min + max) / 2;
            BoundingRadius = solids.Max(f => (f.Center - Center).Length() + f.BoundingRadius) + (EditsSurface ? 3 : 0);
        }
    } = [];

    Vector3 Center { get; set; }
    float BoundingRadius { get; set; }

    /// <summary>Applies the group to a field whose distance at the point is <paramref name="d"/>.</summary>
    public float Apply(Vector3 p, float d)
    {
        p -= Origin;
        if (EditsSurface) return (p - Center).Length() - BoundingRadius < 4 ? Evaluate(p, d) : d;
        p /= Scale;
        return ((p - Center).Length() - BoundingRadius) * Scale > d + Fillet ? d : SdfShape.SmoothMin(d, Evaluate(p, 60) * Scale, Fillet);
    }

    /// <summary>Returns a copy without the operations that have no effect within a sphere, or null when none remain.</summary>
    /// <param name="slack">How much distances can vary within the sphere.</param>
    /// <param name="lowest">A lower bound for the distance to the whole body within the sphere.</param>
    public OperationGroup? Prune(Vector3 center, float slack, float lowest, float highest)
    {
        var p = (center - Origin) / Scale;
        var near = Array.FindAll(Operations, operation =>
        {
            if (operation.Kind == OperationKind.Keep) return true;
            var distance = operation.Shape.Distance(p) * Scale - slack;
            return operation.Kind switch
            {
                OperationKind.Add => distance <= highest + operation.Fillet + Fillet,
                OperationKind.Cut => distance <= operation.Fillet - lowest,
                _ => distance <= operation.Width,
            };
        });
        if (!Array.Exists(near, s => EditsSurface || s.Kind == OperationKind.Add)) return null;
        return new() { EditsSurface = EditsSurface, Origin = Origin, Scale = Scale, Fillet = Fillet, Operations = near };
    }

    float Evaluate(Vector3 p, float d)
    {
        foreach (var operation in Operations)
        {
            var lowerBound = (p - operation.Shape.Center).Length() - operation.Shape.BoundingRadius;
            switch (operation.Kind)
            {
                case OperationKind.Add when lowerBound < d + operation.Fillet:
                    d = SdfShape.SmoothMin(d, operation.Shape.Distance(p), operation.Fillet);
                    break;
                case OperationKind.Cut when lowerBound < operation.Fillet - d:
                    d = -SdfShape.SmoothMin(-d, operation.Shape.Distance(p), operation.Fillet);
                    break;
                case OperationKind.Keep:
                    d = -SdfShape.SmoothMin(-d, -operation.Shape.Distance(p), operation.Fillet);
                    break;
                case OperationKind.Raise when lowerBound < operation.Width && d < 6:
                    var distance = MathF.Max(0, operation.Shape.Distance(p)) / operation.Width;
                    if (distance < 1) d -= operation.Height * (1 - distance * distance) * (1 - distance * distance);
                    break;
            }
        }
        return d;
    }
}
