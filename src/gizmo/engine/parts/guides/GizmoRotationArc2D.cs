/*
 * Draws a swept angle as a filled fan, a curve and two end lines, each switched by the look.
 * SetArcData fixes where the arc starts, RotationAngle how far it reaches, and Render samples it
 * into points. In the projected form those points are moved onto a polygon's outline before
 * drawing.
 */
namespace Zarn;

/// <summary>Shows the angle that a rotation drag on the screen has swept.</summary>
public sealed class GizmoRotationArc2D
{
    public enum ArcType { Standard, PolyProjected }

    const int NumStandardPoints = 100;

    readonly ArcShape2D arc = new();
    readonly List<Vector2> projected = [];

    public ArcType Type { get; set; }
    /// <summary>The polygon whose outline a <see cref="ArcType.PolyProjected"/> arc follows.</summary>
    public PolygonShape2D? ProjectionPoly { get; set; }
    /// <summary>
    /// A value below 3 is raised to 3; the count applies only when a polygon is followed.
    /// </summary>
    public int NumProjectedPoints { get; set => field = Math.Max(value, 3); } = 100;
    /// <summary>In degrees.</summary>
    public float RotationAngle { get => arc.DegreeAngleFromStart; set => arc.DegreeAngleFromStart = value; }

    public void SetArcData(Vector2 origin, Vector2 startPoint, float radius)
    {
        arc.Origin = origin;
        arc.SetArcData(startPoint, radius);
    }

    public void Render(GizmoRotationArc2DLookAndFeel lookAndFeel, Camera camera)
    {
        // Without a polygon, a projected arc falls back to the standard one.
        var polygon = Type == ArcType.PolyProjected ? ProjectionPoly : null;
        arc.ForceShortestArc = lookAndFeel.UseShortestRotation;
        // The point count and the shortest-arc choice go in before BorderPoints is read.
        arc.NumBorderPoints = polygon == null ? NumStandardPoints : NumProjectedPoints;
        var points = arc.BorderPoints;
        if (polygon != null) points = PrimitiveFactory.ProjectArcPointsOnPoly2DBorder(arc.Origin, points, polygon.Points, projected);
        // An empty list has no first or last point for the end lines below.
        if (points.Count == 0) return;

        GizmoPaint.UseTwoSided(lookAndFeel.Color, GizmoShadeMode.Flat, camera);
        if (lookAndFeel.HasArea) GLRenderer.DrawTriangleFan2D(arc.Origin, points, camera);
        GizmoPaint.UseLines(lookAndFeel.BorderColor);
        if (lookAndFeel.HasCurve) GLRenderer.DrawLines2D(points, camera);
        if (!lookAndFeel.HasExtremities) return;
        GLRenderer.DrawLine2D(arc.Origin, points[0], camera);
        GLRenderer.DrawLine2D(arc.Origin, points[^1], camera);
    }
}
