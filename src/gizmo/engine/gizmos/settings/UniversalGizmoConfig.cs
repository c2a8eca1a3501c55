namespace Zarn;

/// <summary>What a settings editor would copy from a single gizmo to the universal one.</summary>
public sealed class UniversalGizmoConfig : UniversalGizmoSettings
{
    public UniversalGizmoSettingsCategory InheritCategory { get; set; }
    public UniversalGizmoSettingsType InheritType { get; set; } = UniversalGizmoSettingsType.LookAndFeel3D;
}
