/*
 * Wraps the pool's tinted texture material, adds a setter for its texture and turns depth writing
 * on at a reset.
 */
namespace Zarn;

public sealed class GizmoLabelMaterial : GizmoMaterial<GizmoLabelMaterial>
{
    public override Material Material => MaterialPool.Get.TintedTexture;

    public override void ResetValuesToSensibleDefaults() => SetZWriteEnabled(true);
    public void SetTexture(Texture? texture) => Material.Set("_MainTex", texture);
}
