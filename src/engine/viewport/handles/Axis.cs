/// <summary>A handle of the gizmo. Any: the middle one, which is free; Cut: the outer ring, which faces the view.</summary>
public enum Axis { None, X, Y, Z, Any, Cut }

/// <summary>Whose axes things are moved and turned along: the world's or their own.</summary>
public enum TransformSpace { Global, Local }

/// <summary>Old: a gizmo of few parts, for small pictures and big fingers.</summary>
public enum ContrlType { Default, Old }
