namespace Zarn;

/// <summary>Draws the nodes of search trees as translucent green spheres. Call it from a camera's render callback.</summary>
static class TreeDrawing
{
    public static void Begin()
    {
        var material = MaterialPool.Get.GizmoSolidHandle;
        material.Set("_IsLit", false);
        material.SetColor(new(0, 1, 0, 0.3f));
        Immediate.Use(material);
    }

    public static void Draw(Sphere sphere) =>
        Immediate.Draw(MeshPool.Get.UnitSphere, Maths.Compose(sphere.Center, Quaternion.Identity, new(sphere.Radius)));
}
