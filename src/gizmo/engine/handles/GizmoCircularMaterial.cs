/*
 * Forwards ring parameters to one of three pooled materials, chosen by the current type. Nothing
 * is cached here: each setter writes to the material selected at that moment. After a change of
 * type the parameters must therefore be set again.
 */
namespace Zarn;

/// <summary>Draws rings and fades their far half. Set <see cref="CircularType"/> first: each type has a material of its own.</summary>
public sealed class GizmoCircularMaterial : GizmoLitMaterial<GizmoCircularMaterial>
{
    public enum Type { Circle, Torus, CylindricalTorus }

    public Type CircularType { get; set; }

    /// <summary>
    /// Any value other than Circle and Torus gets the cylindrical material.
    /// </summary>
    public override Material Material => CircularType switch
    {
        Type.Circle => MaterialPool.Get.CircleCull,
        Type.Torus => MaterialPool.Get.TorusCull,
        _ => MaterialPool.Get.CylindricalTorusCull,
    };

    public void SetCullAlphaScale(float scale) => Material.Set("_CullAlphaScale", scale);
    public void SetTorusCoreRadius(float radius) => Material.Set("_TorusCoreRadius", radius);
    public void SetTorusTubeRadius(float radius) => Material.Set("_TorusTubeRadius", radius);

    /// <summary>
    /// The circle material names its center differently from the two torus materials, so the type
    /// must be right before this call.
    /// </summary>
    public void SetShapeCenter(Vector3 center) =>
        Material.Set(CircularType == Type.Circle ? "_CircleCenter" : "_TorusCenter", new Vector4(center, 0));

    public void SetCylindricalTorusRadii(float horizontal, float vertical)
    {
        Material.Set("_TorusHrzRadius", horizontal);
        Material.Set("_TorusVertRadius", vertical);
    }

    /// <summary>
    /// Passes a snapshot of the view direction and projection, so call it again once the camera has
    /// changed.
    /// </summary>
    public void SetCamera(Camera camera)
    {
        Material.Set("_CamLook", new Vector4(camera.Transform.Forward, 0));
        Material.Set("_OrthoCam", camera.Orthographic);
    }
}
