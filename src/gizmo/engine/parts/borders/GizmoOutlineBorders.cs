/*
 * Ties each outline to the controllers that trace it. A class hands its slider and controllers to
 * the base constructor, then only reports which border type the slider's look asks for. The
 * controllers are listed in the order of the border type enum, since that number stands for one of
 * them.
 */
namespace Zarn;

// The borders that are always drawn in one plain colour.

public sealed class GizmoQuad2DBorder(GizmoPlaneSlider2D slider, QuadShape2D target)
    : GizmoBorder(slider, new GizmoThinQuad2DBorderController(slider, target))
{
    private protected override int BorderType => (int)Look2D.QuadBorderType;
}

public sealed class GizmoCircle2DBorder(GizmoPlaneSlider2D slider, CircleShape2D target)
    : GizmoBorder(slider, new GizmoThinCircle2DBorderController(slider, target))
{
    private protected override int BorderType => (int)Look2D.CircleBorderType;
}

public sealed class GizmoPolygon2DBorder(GizmoPlaneSlider2D slider, PolygonShape2D target)
    : GizmoBorder(slider, new GizmoThinPolygon2DBorderController(slider, target), new GizmoThickPolygon2DBorderController(slider, target))
{
    /// <summary>
    /// Thin is 0 and Thick is 1, the order of the two controllers above.
    /// </summary>
    private protected override int BorderType => (int)Look2D.PolygonBorderType;
}

public sealed class GizmoRATriangle3DBorder(GizmoPlaneSlider3D slider, RightAngTriangle3D target)
    : GizmoBorder(slider, new GizmoThinRATriangle3DBorderController(slider, target))
{
    private protected override int BorderType => (int)Look3D.RATriangleBorderType;
}
