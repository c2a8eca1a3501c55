/*
 * Names the forms, borders and drawing modes that a look can choose. Form and border values are
 * cast to int, so inserting or reordering a member requires the same change in the matching
 * controller list. The first member is 0, which is what a look's type property starts with.
 */
namespace Zarn;

// The forms of a part are in the order of its controllers.

public enum GizmoLine2DType { Thin, Box }

public enum GizmoLine3DType { Thin, Box, Cylinder }

public enum GizmoPlane2DType { Quad, Circle, Polygon }

public enum GizmoPlane3DType { Quad, RATriangle, Circle }

public enum GizmoCap2DType { Quad, Circle, Arrow }

/// <summary>
/// Sphere is 3, so it picks the fourth controller in GizmoCap3D.
/// </summary>
public enum GizmoCap3DType { Cone, Pyramid, Box, Sphere, TriangPrism }

public enum GizmoQuad2DBorderType { Thin }

public enum GizmoCircle2DBorderType { Thin }

public enum GizmoPolygon2DBorderType { Thin, Thick }

public enum GizmoQuad3DBorderType { Thin, Box }

public enum GizmoRATriangle3DBorderType { Thin }

public enum GizmoCircle3DBorderType { Thin, Torus, CylindricalTorus }

public enum GizmoFillMode2D { Filled, Border, FilledAndBorder }

public enum GizmoFillMode3D { Filled, Wire }

public enum GizmoShadeMode { Lit, Flat }

public enum GizmoDblAxisScaleMode { Independent, Proportional }

/// <summary>
/// All is 1 + 2 + 4; another flag would take 8 and make All 15.
/// </summary>
[Flags]
public enum GizmoRotationArcFillFlags { None = 0, Area = 1, ExtremitiesBorder = 2, ArcBorder = 4, All = 7 }
