/*
 * Draws a swept angle in a plane of the world as a filled area with an optional outline.
 * SetArcData sets the plane, centre, start and radius, and RotationAngle sets the reach. Render
 * copies the look's choices into the arc, then draws the area first and the lines after it.
 */
namespace Zarn;

/// <summary>Shows the angle that a rotation drag in the world has swept.</summary>
public sealed class GizmoRotationArc3D
{
    readonly ArcShape3D arc = new();

    /// <summary>In degrees.</summary>
    public float RotationAngle { get => arc.DegreeAngleFromStart; set => arc.DegreeAngleFromStart = value; }
    public float Radius { get => arc.Radius; set => arc.Radius = value; }

    public void SetArcData(Vector3 planeNormal, Vector3 origin, Vector3 startPoint, float radius) =>
        arc.SetArcData(PlaneEx.FromNormalAndPoint(planeNormal, origin), origin, startPoint, radius);

    public void Render(GizmoRotationArc3DLookAndFeel lookAndFeel, Camera camera)
    {
        arc.ForceShortestArc = lookAndFeel.UseShortestRotation;
        GizmoPaint.UseTwoSided(lookAndFeel.Color, GizmoShadeMode.Flat, camera);
        if (lookAndFeel.HasArea) arc.RenderSolid();
        // The wire flags are rebuilt on each render; with neither option on they are 0.
        arc.WireRenderDesc.WireFlags = (lookAndFeel.HasCurve ? ArcShape3D.WireRenderFlags.ArcBorder : 0)
            | (lookAndFeel.HasExtremities ? ArcShape3D.WireRenderFlags.ExtremitiesBorder : 0);
        GizmoPaint.UseLines(lookAndFeel.BorderColor);
        arc.RenderWire();
    }
}
