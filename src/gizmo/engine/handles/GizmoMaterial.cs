namespace Zarn;

/// <summary>A pooled material with typed setters. It keeps the values of its last user, so reset it before drawing.</summary>
public abstract class GizmoMaterial<T> : Singleton<T> where T : GizmoMaterial<T>, new()
{
    public abstract Material Material { get; }

    public virtual void ResetValuesToSensibleDefaults()
    {
        SetZWriteEnabled(false);
        SetZTestAlways();
    }

    public void SetZWriteEnabled(bool enabled) => Material.SetZWriteEnabled(enabled);
    public void SetZTestAlways() => Material.SetZTestAlways();
    public void SetZTestLessEqual() => Material.SetZTestEnabled(true);
    public void SetZTestLess() => Material.SetZTestLess();
    public void SetColor(Vector4 color) => Material.SetColor(color);

    /// <summary>Uses the current values for the drawing that follows.</summary>
    public void SetPass() => Immediate.Use(Material);
}
