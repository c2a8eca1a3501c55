/*
 * Gives the pool's simple colour material the base class's setters and reset.
 */
namespace Zarn;

public sealed class GizmoLineMaterial : GizmoMaterial<GizmoLineMaterial>
{
    public override Material Material => MaterialPool.Get.SimpleColor;
}
