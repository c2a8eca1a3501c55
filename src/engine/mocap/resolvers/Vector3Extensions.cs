using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

public static class Vector3Extensions
{
    /// <summary>False for the results of a degenerate hand, which callers should reject.</summary>
    public static bool IsFinite(this Vector3 vector) => Maths.IsFinite(vector);
}
