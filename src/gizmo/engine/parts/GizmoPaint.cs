namespace Zarn;

/// <summary>Puts one of the shared gizmo materials into use. They keep their last user's values, so each call resets it first.</summary>
static class GizmoPaint
{
    public static void UseLines(Vector4 color)
    {
        var material = GizmoLineMaterial.Get;
        material.ResetValuesToSensibleDefaults();
        material.SetColor(color);
        material.SetPass();
    }

    public static void UseSolid(Vector4 color, GizmoShadeMode shadeMode, Camera camera) =>
        Prepare(GizmoSolidMaterial.Get, color, shadeMode, camera).SetPass();

    /// <summary>For flat shapes, which may be seen from behind.</summary>
    public static void UseTwoSided(Vector4 color, GizmoShadeMode shadeMode, Camera camera)
    {
        var material = Prepare(GizmoSolidMaterial.Get, color, shadeMode, camera);
        material.SetCullModeOff();
        material.SetPass();
    }

    /// <summary>Resets a material and lights it from the camera.</summary>
    public static T Prepare<T>(T material, Vector4 color, GizmoShadeMode shadeMode, Camera camera) where T : GizmoLitMaterial<T>, new()
    {
        material.ResetValuesToSensibleDefaults();
        material.SetColor(color);
        material.SetLit(shadeMode == GizmoShadeMode.Lit);
        material.SetLightDirection(camera.Transform.Forward);
        return material;
    }

    /// <summary>Writes the indices of the points in drawing order. Gizmos have no depth test, so what is near must come last.</summary>
    public static void SortFarToNear(ReadOnlySpan<Vector3> points, Camera camera, Span<int> order)
    {
        Span<float> nearness = stackalloc float[points.Length];
        for (var i = 0; i < points.Length; i++)
        {
            order[i] = i;
            nearness[i] = -Vector3.DistanceSquared(points[i], camera.Transform.Position);
        }
        nearness.Sort(order);
    }
}
