namespace Zarn;

public sealed class GizmoEngineSettings : Settings
{
    /// <summary>Draws the gizmos from far to near, instead of in the order they were created.</summary>
    public bool EnableGizmoSorting { get; set => Set(ref field, value); } = true;
}
