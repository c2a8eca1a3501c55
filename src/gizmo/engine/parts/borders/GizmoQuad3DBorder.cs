namespace Zarn;

/// <summary>An outline, or a frame of eight boxes, around a square in the world.</summary>
public sealed class GizmoQuad3DBorder : GizmoBorder
{
    public GizmoQuad3DBorder(GizmoPlaneSlider3D slider, QuadShape3D target) : base(slider) =>
        Controllers = [new GizmoThinQuad3DBorderController(slider, target), new GizmoBoxQuad3DBorderController(slider, this, target)];

    private protected override int BorderType => (int)Look3D.QuadBorderType;

    /// <summary>The boxes' size along the square's normal.</summary>
    public float GetRealBoxHeight(float zoomFactor) => Slider.Real(Look3D.BorderBoxHeight, zoomFactor);
    public float GetRealBoxDepth(float zoomFactor) => Slider.Real(Look3D.BorderBoxDepth, zoomFactor);

    private protected override void Draw(Camera camera)
    {
        if (Look3D.QuadBorderType == GizmoQuad3DBorderType.Thin || Look3D.BorderFillMode == GizmoFillMode3D.Wire)
        {
            base.Draw(camera);
            return;
        }
        GizmoPaint.UseSolid(Color, Look3D.BorderShadeMode, camera);
        Controller.Render(camera, asWire: false);
    }
}
