namespace Zarn;

/// <summary>Draws screen quads and wire boxes as unit meshes, with the material last passed to <see cref="Immediate.Use"/>.</summary>
public static class GraphicsEx
{
    public static void DrawQuad2D(Vector2 quadCenter, Vector2 quadSize, float rotationDegrees, Camera camera) =>
        Immediate.Draw(MeshPool.Get.UnitQuadXY, QuadToWorld(quadCenter, quadSize, rotationDegrees, camera));

    public static void DrawQuadBorder2D(Vector2 quadCenter, Vector2 quadSize, float rotationDegrees, Camera camera) =>
        Immediate.Draw(MeshPool.Get.UnitWireQuadXY, QuadToWorld(quadCenter, quadSize, rotationDegrees, camera));

    public static void DrawWireBox(AABB box) => Immediate.Draw(MeshPool.Get.UnitWireBox, box.GetUnitBoxTransform());
    public static void DrawWireBox(OBB box) => Immediate.Draw(MeshPool.Get.UnitWireBox, box.GetUnitBoxTransform());

    /// <inheritdoc cref="DrawWireCornerBox(OBB, float)"/>
    public static void DrawWireCornerBox(AABB box, float wireCornerLinePercentage) =>
        DrawWireCornerBox(new OBB(box), wireCornerLinePercentage);

    /// <summary>Draws three lines at each corner. Their length goes from 0 to 1, at which they meet in the middle of the edges.</summary>
    public static void DrawWireCornerBox(OBB box, float wireCornerLinePercentage)
    {
        var fraction = Math.Clamp(wireCornerLinePercentage, 0, 1);
        for (var i = 0; i < 8; i++)
        {
            var toCorner = box.Extents * new Vector3((i & 1) == 0 ? -1 : 1, (i & 2) == 0 ? -1 : 1, (i & 4) == 0 ? -1 : 1);
            var corner = box.Center + Vector3.Transform(toCorner, box.Rotation);
            Immediate.Draw(MeshPool.Get.UnitCoordSystem, Maths.Compose(corner, box.Rotation, -toCorner * fraction));
        }
    }

    static Matrix4x4 QuadToWorld(Vector2 centerPx, Vector2 sizePx, float degrees, Camera camera)
    {
        var depth = camera.Near + 0.01f;
        // Not the difference of two world points: this close to the near plane, their rounding errors would amount to whole pixels.
        var metresPerPixel = 2 * (camera.Orthographic ? 1 : depth) / (camera.ViewToClip.M22 * camera.SizePx.Y);
        var rotation = camera.Transform.Rotation * Maths.AngleAxis(degrees, Vector3.UnitZ);
        return Maths.Compose(camera.ToWorld(centerPx, depth), rotation, new(Vector2.Abs(sizePx) * metresPerPixel, 1));
    }
}
