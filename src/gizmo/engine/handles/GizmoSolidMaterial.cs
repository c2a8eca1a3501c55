/*
 * Applies the lit setters and defaults to the pool's solid handle material.
 */
namespace Zarn;

public sealed class GizmoSolidMaterial : GizmoLitMaterial<GizmoSolidMaterial>
{
    public override Material Material => MaterialPool.Get.GizmoSolidHandle;
}
