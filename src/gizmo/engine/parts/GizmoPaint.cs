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

    /// <summary>For a circle or a torus, whose far half fades to <paramref name="farAlpha"/>. A wire torus is made of circles.</summary>
    public static void UseRing(Shape3D ring, Vector4 color, GizmoShadeMode shadeMode, Camera camera, float farAlpha)
    {
        var material = GizmoCircularMaterial.Get;
        switch (ring)
        {
            case CircleShape3D circle:
                material.CircularType = GizmoCircularMaterial.Type.Circle;
                material.SetShapeCenter(circle.Center);
                break;
            case TorusShape3D torus:
                material.CircularType = GizmoCircularMaterial.Type.Torus;
                material.SetShapeCenter(torus.Center);
                material.SetTorusCoreRadius(torus.CoreRadius);
                material.SetTorusTubeRadius(torus.TubeRadius);
                break;
            case CylTorusShape3D torus:
                material.CircularType = GizmoCircularMaterial.Type.CylindricalTorus;
                material.SetShapeCenter(torus.Center);
                material.SetTorusCoreRadius(torus.CoreRadius);
                material.SetCylindricalTorusRadii(torus.HrzRadius, torus.VertRadius);
                break;
        }
        Prepare(material, color, shadeMode, camera);
        material.SetCamera(camera);
        material.SetCullAlphaScale(farAlpha);
        material.SetPass();
    }

    /// <summary>Resets a material and lights it from the camera.</summary>
    static T Prepare<T>(T material, Vector4 color, GizmoShadeMode shadeMode, Camera camera) where T : GizmoLitMaterial<T>, new()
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
