using System.Numerics;

namespace RuruzAdi;

/// <summary>
/// A detected point: x to the right, y down, z away from the camera. The visibility is 1 if it was seen, 0 if it is hidden, and -1 if it is
/// probably outside the picture.
/// </summary>
public readonly record struct Landmark(Vector3 Position, float Visibility = 1);
