namespace Zarn;

/// <summary>A line or a tube around a circle in the world. A tube lies just inside the circle's edge.</summary>
public sealed class GizmoCircle3DBorder : GizmoBorder
{
    readonly CircleShape3D target;

    public GizmoCircle3DBorder(GizmoPlaneSlider3D slider, CircleShape3D target) : base(slider)
    {
        this.target = target;
        Controllers =
        [
            new GizmoThinCircle3DBorderController(slider, target),
            new GizmoTorusCircle3DBorderController(slider, this, target),
            new GizmoCylindricalTorusCircle3DBorderController(slider, this, target),
        ];
    }

    /// <summary>The rotation of a torus, whose axis is its up axis, in the circle's plane.</summary>
    internal Quaternion TorusRotation => target.Rotation * Maths.AngleAxis(-90, Vector3.UnitX);

    private protected override int BorderType => (int)Look3D.CircleBorderType;

    public float GetRealTorusThickness(float zoomFactor) => Slider.Real(Look3D.BorderTorusThickness, zoomFactor);
    public float GetRealCylTorusWidth(float zoomFactor) => Slider.Real(Look3D.BorderCylTorusWidth, zoomFactor);
    public float GetRealCylTorusHeight(float zoomFactor) => Slider.Real(Look3D.BorderCylTorusHeight, zoomFactor);

    private protected override void Draw(Camera camera)
    {
        var asWire = Look3D.CircleBorderType == GizmoCircle3DBorderType.Thin || Look3D.BorderFillMode == GizmoFillMode3D.Wire;
        var ring = asWire ? target : (Shape3D)Controller.Shape;
        GizmoPaint.UseRing(ring, Color, asWire ? GizmoShadeMode.Flat : Look3D.BorderShadeMode, camera, Look3D.BorderCircleCullAlphaScale);
        Controller.Render(camera, asWire);
    }
}
