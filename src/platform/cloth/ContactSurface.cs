using System.Numerics;
using System.Runtime.CompilerServices;

namespace Tovix.Platform;

/// <summary>What cloth can touch, as points with normals. A smooth surface lies between them.</summary>
sealed class ContactSurface
{
    /// <summary>How far a point has an effect, in metres. It is also the size of the grid's cells.</summary>
    const float Reach = 0.02f;

    /// <summary>The cosine of the largest angle to the way that cloth faces. A belly faces forward, but its shirt lies on laps.</summary>
    const float Facing = -0.4f;

    // Sudden changes would turn small changes of the pose into other folds. So points gain effect gradually as they turn towards the cloth,
    // and a surface of which little is near lies deeper.
    const float FacingSlope = 5;
    const float FullWeight = 0.02f;

    /// <summary>The plane where there is no surface. Everything is outside of it.</summary>
    public static readonly Vector4 Nowhere = new(0, 0, 0, float.NegativeInfinity);

    /// <param name="Plane">The surface there, as in <see cref="PlanesAt"/>.</param>
    readonly record struct Entry(Vector4 Position, Vector4 Plane, bool OnlyPresses);

    readonly Entry[] points;   // by cell
    readonly int[] firstOf;    // of each cell, in points
    readonly Vector3 corner;
    readonly int countX;
    readonly int countY;
    readonly int countZ;

    /// <param name="range">Points outside are left out.</param>
    public ContactSurface(Bounds range, params ContactPoint[][] surfaces)
    {
        corner = range.Min - new Vector3(2 * Reach);
        var count = (range.Size + new Vector3(4 * Reach)) / Reach;
        countX = (int)count.X + 1;
        countY = (int)count.Y + 1;
        countZ = (int)count.Z + 1;
        firstOf = new int[countX * countY * countZ + 1];
        foreach (var surface in surfaces)
            foreach (var point in surface)
                if (CellOf(point.Position) is >= 0 and var cell) firstOf[cell]++;
        for (var i = 1; i < firstOf.Length; i++) firstOf[i] += firstOf[i - 1];
        points = new Entry[firstOf[^1]];
        foreach (var surface in surfaces)
            foreach (var point in surface)
                if (CellOf(point.Position) is >= 0 and var cell)
                {
                    var plane = new Vector4(point.Normal, Vector3.Dot(point.Normal, point.Position));
                    points[--firstOf[cell]] = new(point.Position.AsVector4(), plane, point.OnlyPresses);
                }
    }

    /// <summary>Returns -1 for positions at the border of the grid and outside.</summary>
    int CellOf(Vector3 position)
    {
        var place = (position - corner) / Reach;
        var isInside = place.X >= 1 && place.Y >= 1 && place.Z >= 1 && place.X < countX - 1 && place.Y < countY - 1 && place.Z < countZ - 1;
        if (!isInside) return -1;
        return ((int)place.Z * countY + (int)place.Y) * countX + (int)place.X;
    }

    /// <summary>
    /// Returns the surfaces near a position as planes, with the distance from the origin as W: what faces the same way, on which cloth
    /// lies, and what faces the other way and presses on it. Either is <see cref="Nowhere"/> if there is none.
    /// </summary>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    public (Vector4 Below, Vector4 Above) PlanesAt(Vector3 position, Vector3 facing)
    {
        var cell = CellOf(position);
        if (cell < 0 || points.Length == 0) return (Nowhere, Nowhere);
        var (below, above) = (Vector4.Zero, Vector4.Zero);
        var (at, toFace) = (position.AsVector4(), facing.AsVector4());
        for (var z = -1; z <= 1; z++)
            for (var y = -1; y <= 1; y++)
            {
                var row = cell + (z * countY + y) * countX;
                foreach (ref readonly var point in points.AsSpan(firstOf[row - 1]..firstOf[row + 2]))
                {
                    var share = float.MaxNative(0, 1 - Vector4.DistanceSquared(point.Position, at) * (1 / (Reach * Reach)));
                    var turned = Vector4.Dot(point.Plane, toFace) - Facing;
                    var plane = point.Plane * (share * share * share * float.MinNative(MathF.Abs(turned) * FacingSlope, 1));
                    // Neighbours face a similar way, so a processor can predict this branch, but not one that depends on the distance.
                    if (turned <= 0) above += plane;
                    else if (!point.OnlyPresses) below += plane;
                }
            }
        return (PlaneOf(below), PlaneOf(above));
    }

    static Vector4 PlaneOf(Vector4 sum)
    {
        var length = sum.AsVector3().Length();
        if (length < 1e-5f) return Nowhere;
        var plane = sum / length;
        plane.W -= Reach * Math.Max(0, 1 - length / FullWeight);
        return plane;
    }
}
