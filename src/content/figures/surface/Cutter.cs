using System.Numerics;

namespace Tovix.Content;

/// <summary>
/// Splits a mesh along a curve on its surface so that no triangle crosses it. This gives clothes clean borders at any resolution.
/// </summary>
sealed class Cutter(EditableMesh mesh, DistanceField sdf, Func<Vector3, float> edgeLength)
{
    /// <param name="border">A field that is 0 on the curve.</param>
    public void Cut(Func<Vector3, float> border)
    {
        var sides = new List<int>(mesh.Vertices.Count);
        for (var p = 0; p < mesh.Vertices.Count; p++)
        {
            var position = mesh.Vertices[p];
            var targetLength = edgeLength(mesh.Vertices[p]);
            var distance = border(position);
            if (MathF.Abs(distance) < targetLength * 0.33f)
            {
                var onCurve = ProjectToCurve(position, mesh.OnSeam[p], border);
                if ((onCurve - position).Length() < targetLength * 0.45f && MathF.Abs(border(onCurve)) < 0.02f)
                {
                    mesh.Vertices[p] = onCurve;
                    sides.Add(0);
                    continue;
                }
            }
            sides.Add(distance > 0 ? 1 : -1);
        }

        for (var t = 0; t < mesh.Count; t++)
            for (var i = 0; i < 3; i++)
            {
                var a = mesh.Indices[t * 3 + i];
                var b = mesh.Indices[t * 3 + (i + 1) % 3];
                if (sides[a] * sides[b] >= 0) continue;
                float atA = border(mesh.Vertices[a]);
                float atB = border(mesh.Vertices[b]);
                var onSeam = mesh.EdgeTriangles(a, b, out _, out _) == 1;
                mesh.Split(a, b, ProjectToCurve(Vector3.Lerp(mesh.Vertices[a], mesh.Vertices[b], atA / (atA - atB)), onSeam, border));
                sides.Add(0);
                i = -1;   // The split changed this triangle's edges, so start over.
            }
    }

    /// <summary>Moves a point along the surface onto the curve.</summary>
    Vector3 ProjectToCurve(Vector3 p, bool onSeam, Func<Vector3, float> border)
    {
        const float Step = 0.05f;
        for (var i = 0; i < 4; i++)
        {
            var distance = border(p);
            var gradient =
                new Vector3(border(p + Vector3.UnitX * Step), border(p + Vector3.UnitY * Step), border(p + Vector3.UnitZ * Step));
            gradient = (gradient - new Vector3(distance)) / Step;
            var normal = sdf.Normal(p, Step);
            gradient -= normal * Vector3.Dot(gradient, normal);
            if (onSeam) gradient.X = 0;
            var gradientSquared = gradient.LengthSquared();
            if (gradientSquared < 0.04f) return p;
            var move = gradient * (-distance / gradientSquared);
            if (move.Length() > 1) move = Vector3.Normalize(move);
            p = sdf.Project(p + move, 0.3f, Step, 1);
            if (onSeam) p.X = 0;
        }
        return p;
    }
}
