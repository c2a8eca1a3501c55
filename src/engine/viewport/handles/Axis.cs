/// <summary>A gizmo handle. Any is the unconstrained centre handle, and Cut is the outer ring that faces the camera.</summary>
public enum Axis { None, X, Y, Z, Any, Cut }

/// <summary>Whether the gizmo uses the world axes or the target's own.</summary>
public enum TransformSpace { Global, Local }

/// <summary>The gizmo style. Old is a simplified gizmo for small touch screens.</summary>
public enum ContrlType { Default, Old }
