using System.Numerics;

namespace RuruzAdi;

/// <summary>A landmark of the performer's mirror image: X right, Y up, Z away from the viewer, with one unit on all axes.</summary>
public readonly record struct MyLandmark(Vector3 Position, float visibility);
