/*
 * Names axes, signs, planes and quadrants; PerAxis casts 0 and 1 to AxisSign, so its order
 * matters.
 */
namespace Zarn;

public enum Axis { X, Y, Z }

public enum AxisSign { Positive, Negative }

public enum PlaneId { XY, YZ, ZX }

public enum PlaneQuadrantId { First, Second, Third, Fourth }

public enum TransformAxis { PositiveX, NegativeX, PositiveY, NegativeY, PositiveZ, NegativeZ }
