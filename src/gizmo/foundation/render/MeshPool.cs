/*
 * Builds each mesh on its first use and keeps it in the property's backing field, so later reads
 * return the same instance. Changing a mesh therefore affects whatever else draws it. The sizes
 * must stay within what the mesh factories accept, because some return null for small ones and the
 * ! only silences the compiler.
 */
namespace Zarn;

/// <summary>The white unit meshes that shapes draw under a matrix. Round meshes have radius 1, the others side length 1.</summary>
public sealed class MeshPool : Singleton<MeshPool>
{
    static Vector4 White => Vector4.One;

    public Mesh UnitTorus => field ??= TorusMesh.CreateTorus(Vector3.Zero, 1, 1, 80, 80, White)!;
    public Mesh UnitCylindricalTorus => field ??= TorusMesh.CreateCylindricalTorus(Vector3.Zero, 1, 1, 1, 80, White)!;
    public Mesh UnitBox => field ??= BoxMesh.CreateBox(1, 1, 1, White)!;
    public Mesh UnitWireBox => field ??= BoxMesh.CreateWireBox(1, 1, 1, White)!;
    public Mesh UnitPyramid => field ??= PyramidMesh.CreatePyramid(Vector3.Zero, 1, 1, 1, White);
    public Mesh UnitWirePyramid => field ??= PyramidMesh.CreateWirePyramid(Vector3.Zero, 1, 1, 1, White);
    public Mesh UnitTriangularPrism => field ??= PrismMesh.CreateTriangularPrism(Vector3.Zero, 1, 1, 1, 1, 1, White);
    public Mesh UnitWireTriangularPrism => field ??= PrismMesh.CreateWireTriangularPrism(Vector3.Zero, 1, 1, 1, 1, 1, White);
    /// <summary>
    /// CreateCylinder raises the top radius of 0 to MeshFactory.MinSize, so the tip is a tiny disc
    /// and not a point.
    /// </summary>
    public Mesh UnitCone => field ??= CylinderMesh.CreateCylinder(1, 0, 1, 30, 30, 1, 1, White);
    /// <summary>
    /// Stands on the origin and reaches from y = 0 to 1, whereas UnitBox is centred and spans -0.5
    /// to 0.5.
    /// </summary>
    public Mesh UnitCylinder => field ??= CylinderMesh.CreateCylinder(1, 1, 1, 30, 30, 1, 1, White);
    public Mesh UnitSphere => field ??= SphereMesh.CreateSphere(1, 30, 30, White)!;
    /// <summary>
    /// GraphicsEx.DrawWireCornerBox scales the axes by signed lengths to point them into the box,
    /// which needs them to start at the origin.
    /// </summary>
    public Mesh UnitCoordSystem => field ??= LineMesh.CreateCoordSystemAxesLines(1, White)!;
    public Mesh UnitSegmentX => field ??= LineMesh.CreateLine(Vector3.Zero, Vector3.UnitX, White);
    public Mesh UnitQuadXY => field ??= QuadMesh.CreateQuadXY(1, 1, White)!;
    public Mesh UnitQuadXZ => field ??= QuadMesh.CreateQuadXZ(1, 1, White)!;
    public Mesh UnitWireQuadXY => field ??= QuadMesh.CreateWireQuadXY(Vector3.Zero, Vector2.One, White);
    public Mesh UnitCircleXY => field ??= CircleMesh.CreateCircleXY(1, 200, White)!;
    public Mesh UnitWireCircleXY => field ??= CircleMesh.CreateWireCircleXY(1, 200, White)!;
    public Mesh UnitRightAngledTriangleXY => field ??= TriangleMesh.CreateRightAngledTriangleXY(Vector3.Zero, 1, 1, White)!;
    public Mesh UnitWireRightAngledTriangleXY => field ??= TriangleMesh.CreateWireRightAngledTriangleXY(Vector3.Zero, 1, 1, White)!;
    public Mesh UnitEqTriangleXY => field ??= TriangleMesh.CreateEqXY(Vector3.Zero, 1, White);
    public Mesh UnitWireEqTriangleXY => field ??= TriangleMesh.CreateWireEqXY(Vector3.Zero, 1, White);
}
