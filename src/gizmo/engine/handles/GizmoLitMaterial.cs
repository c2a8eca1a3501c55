/*
 * Adds lighting, culling and depth-test setters to a pooled material, and extends the base's
 * defaults with lighting and back-face culling.
 */
namespace Zarn;

public abstract class GizmoLitMaterial<T> : GizmoMaterial<T> where T : GizmoLitMaterial<T>, new()
{
    /// <summary>
    /// Runs before a subclass's constructor body, so the subclass's Material must not depend on
    /// anything that is set there.
    /// </summary>
    protected GizmoLitMaterial() => ResetValuesToSensibleDefaults();

    public bool IsLit => Material.Get<int>("_IsLit") == 1;
    public float LightIntensity => Material.Get<float>("_LightIntensity");

    public sealed override void ResetValuesToSensibleDefaults()
    {
        base.ResetValuesToSensibleDefaults();
        SetCullModeBack();
        SetLit(true);
        SetLightIntensity(1.23f);
    }

    public void SetZTestEnabled(bool enabled) => Material.SetZTestEnabled(enabled);
    public void SetCullModeOff() => Material.SetCullModeOff();
    public void SetCullModeFront() => Material.SetCullModeFront();
    public void SetCullModeBack() => Material.SetCullModeBack();
    public void SetLit(bool lit) => Material.Set("_IsLit", lit);
    public void SetLightIntensity(float intensity) => Material.Set("_LightIntensity", intensity);
    /// <summary>
    /// W is 0 because this is a direction, not a point. A reset leaves the direction as it was last
    /// set.
    /// </summary>
    public void SetLightDirection(Vector3 direction) => Material.Set("_LightDir", new Vector4(direction, 0));
}
