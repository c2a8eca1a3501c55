namespace Zarn;

public enum UniversalGizmoSettingsCategory { Move, Rotate, Scale }

public enum UniversalGizmoSettingsType { Settings2D, Settings3D, LookAndFeel2D, LookAndFeel3D }

/// <summary>The base of the universal gizmo's settings and looks, which hold those of the single gizmos as Mv, Rt and Sc.</summary>
public abstract class UniversalGizmoSettings : Settings
{
    /// <summary>The group that a settings editor shows.</summary>
    public UniversalGizmoSettingsCategory DisplayCategory { get; set; }
}
