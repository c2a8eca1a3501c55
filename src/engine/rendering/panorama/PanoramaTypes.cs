namespace Tovix3;

/// <summary>Four fisheye projections and three map projections.</summary>
public enum ProjecterMode { Stereographic, Equidistant, Equisolid, Orthographic, Geographic = 10, Miller, Cassini }

public enum GrabberBehaviour { Normal, HalfRes, DoubleRes, Discarded }

/// <summary>The number of samples for each pixel of the projection.</summary>
public enum AntiAliasValue { Off = 1, x2 = 2, x4 = 4, x8 = 8 }

public enum ProjecterShape { Cube, Tethahedron }

/// <summary>The faces of a cube map. None stands for all six together.</summary>
public enum CubeFace { None = -1, PositiveX, NegativeX, PositiveY, NegativeY, PositiveZ, NegativeZ }
