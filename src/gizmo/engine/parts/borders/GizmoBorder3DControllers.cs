/*
 * Fits world borders around the slider's shape: the thin forms copy it and are hit along its
 * lines, while the box and torus forms build solid bodies from its measures. Lengths read from the
 * target are used as they are, without the zoom factor. Hover tolerances are multiplied by it, and
 * the thickness of the bodies gets it through the border's GetReal methods.
 */
namespace Zarn;

// One small class for each form of a border in the world. "target" is the slider's shape.

sealed class GizmoThinQuad3DBorderController(GizmoPlaneSlider3D slider, QuadShape3D target)
    : GizmoPartController<GizmoPlaneSlider3D, QuadShape3D>(slider)
{
    public override void UpdateEpsilons(float zoom)
    {
        Shape.RaycastMode = Shape3DRaycastMode.Wire;
        // The tolerance grows with the zoom factor to stay in proportion to the border: a setting
        // of 0.1 at a zoom of 4 becomes 0.4.
        Shape.WireEps = Part.Settings.BorderLineHoverEps * zoom;
    }

    public override void UpdateTransforms(float zoom)
    {
        Shape.Center = target.Center;
        Shape.Rotation = target.Rotation;
        Shape.Size = target.Size;
    }
}

/// <summary>
/// Builds the frame from separate boxes. The shape count is taken from Sides, so that Shapes[i]
/// always lies at Sides[i].
/// </summary>
sealed class GizmoBoxQuad3DBorderController(GizmoPlaneSlider3D slider, GizmoQuad3DBorder border, QuadShape3D target)
    : GizmoPartController<GizmoPlaneSlider3D, BoxShape3D>(slider, Sides.Length)
{
    // Where the boxes lie, seen from the square's center: the four edges, then the four corners.
    static readonly Vector2[] Sides = [new(0, 1), new(1, 0), new(0, -1), new(-1, 0), new(-1, 1), new(1, 1), new(1, -1), new(-1, -1)];

    public override void UpdateEpsilons(float zoom)
    {
        foreach (var box in Shapes) box.SizeEps = new(Part.Settings.BorderBoxHoverEps * zoom);
    }

    public override void UpdateTransforms(float zoom)
    {
        var depth = border.GetRealBoxDepth(zoom);
        // Half the square plus half a box puts the boxes just outside, with their inner faces on
        // the square's edge. A square of 4 by 2 with a depth of 0.5 gives a reach of 2.25 and
        // 1.25, so the top box covers 1 to 1.5 above the center.
        var reach = (target.Size + new Vector2(depth)) / 2;
        for (var i = 0; i < Sides.Length; i++)
        {
            var side = Sides[i];
            // Top and bottom boxes are as long as the square is wide, left and right ones as long
            // as it is high. A corner has no zero coordinate and gets the depth as its width,
            // which just fills the gap between two edges.
            var width = side.X == 0 ? target.Width : side.Y == 0 ? target.Height : depth;
            // The offset is worked out in the square's own plane and only then turned into the
            // world.
            Shapes[i].Center = target.Center + (side * reach).ToVector3().Rotated(target.Rotation);
            // Points the depth of a box across its edge: along Right for the left and right edges,
            // along Up for the others. The height follows the normal.
            Shapes[i].Rotation = Maths.Look(side.Y == 0 ? target.Right : target.Up, target.Normal);
            Shapes[i].Size = new(width, border.GetRealBoxHeight(zoom), depth);
        }
    }

    public override void Render(Camera camera, bool asWire)
    {
        Span<Vector3> centers = stackalloc Vector3[Sides.Length];
        Span<int> order = stackalloc int[Sides.Length];
        for (var i = 0; i < Sides.Length; i++) centers[i] = Shapes[i].Center;
        // Without a depth test, a far box drawn late would cover a near one, so the order is
        // worked out anew for each camera and draw.
        GizmoPaint.SortFarToNear(centers, camera, order);
        foreach (var box in order) RenderShape(box, camera, asWire);
    }
}

sealed class GizmoThinRATriangle3DBorderController(GizmoPlaneSlider3D slider, RightAngTriangle3D target)
    : GizmoPartController<GizmoPlaneSlider3D, RightAngTriangle3D>(slider)
{
    public override void UpdateEpsilons(float zoom)
    {
        Shape.RaycastMode = Shape3DRaycastMode.Wire;
        Shape.WireEps = Shape.ExtrudeEps = Part.Settings.BorderLineHoverEps * zoom;
    }

    /// <summary>
    /// The triangle is placed by its right-angled corner, not by a center, and takes the real side
    /// lengths of the target.
    /// </summary>
    public override void UpdateTransforms(float zoom) =>
        Shape.Place(target.RightAngleCorner, target.Rotation, new(target.RealXLength, target.RealYLength));
}

sealed class GizmoThinCircle3DBorderController(GizmoPlaneSlider3D slider, CircleShape3D target)
    : GizmoPartController<GizmoPlaneSlider3D, CircleShape3D>(slider)
{
    public override void UpdateEpsilons(float zoom)
    {
        Shape.RaycastMode = Shape3DRaycastMode.Wire;
        Shape.WireEps = Shape.ExtrudeEps = Part.Settings.BorderLineHoverEps * zoom;
    }

    public override void UpdateTransforms(float zoom)
    {
        Shape.Center = target.Center;
        Shape.Rotation = target.Rotation;
        Shape.Radius = target.Radius;
    }
}

sealed class GizmoTorusCircle3DBorderController(GizmoPlaneSlider3D slider, GizmoCircle3DBorder border, CircleShape3D target)
    : GizmoPartController<GizmoPlaneSlider3D, TorusShape3D>(slider)
{
    /// <summary>
    /// Taking off half the thickness keeps the tube inside the circle, with its outer side on the
    /// edge. A radius of 5 and a thickness of 1 give a core radius of 4.5, and the tube radius of
    /// 0.5 reaches 5 again.
    /// </summary>
    public float GetTorusCoreRadius(float zoom) => target.Radius - border.GetRealTorusThickness(zoom) / 2;
    public override void UpdateEpsilons(float zoom) => Shape.TubeRadiusEps = Part.Settings.BorderTorusHoverEps * zoom;

    public override void UpdateTransforms(float zoom)
    {
        Shape.Center = target.Center;
        // Comes from the border, not from the circle, and the cylindrical form reads the same
        // value, so both torus forms turn alike.
        Shape.Rotation = border.TorusRotation;
        Shape.CoreRadius = GetTorusCoreRadius(zoom);
        Shape.TubeRadius = border.GetRealTorusThickness(zoom) / 2;
        Shape.WireRenderDesc.NumAxialSlices = Part.LookAndFeel.NumBorderTorusWireAxialSlices;
    }
}

sealed class GizmoCylindricalTorusCircle3DBorderController(GizmoPlaneSlider3D slider, GizmoCircle3DBorder border, CircleShape3D target)
    : GizmoPartController<GizmoPlaneSlider3D, CylTorusShape3D>(slider)
{
    /// <summary>
    /// Only the width counts here, because the height rises out of the circle's plane. A radius of
    /// 5 and a width of 2 give a core radius of 4.
    /// </summary>
    public float GetTorusCoreRadius(float zoom) => target.Radius - border.GetRealCylTorusWidth(zoom) / 2;

    public override void UpdateEpsilons(float zoom) =>
        Shape.CylHrzRadiusEps = Shape.CylVertRadiusEps = Part.Settings.BorderTorusHoverEps * zoom;

    public override void UpdateTransforms(float zoom)
    {
        Shape.Center = target.Center;
        Shape.Rotation = border.TorusRotation;
        Shape.CoreRadius = GetTorusCoreRadius(zoom);
        // The shape takes radii, so the full width and height are halved: a width of 2 and a
        // height of 3 become 1 and 1.5.
        Shape.HrzRadius = border.GetRealCylTorusWidth(zoom) / 2;
        Shape.VertRadius = border.GetRealCylTorusHeight(zoom) / 2;
    }
}
