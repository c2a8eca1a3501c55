namespace Zarn;

public enum GizmoDimension { None, Dim2D, Dim3D }

public enum GizmoDragChannel { None, Offset, Rotation, Scale }

/// <summary>Relative snapping turns in whole steps from wherever it began; absolute snapping first rounds the angle so far.</summary>
public enum GizmoSnapMode { Relative, Absolute }
