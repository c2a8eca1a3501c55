using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.Intrinsics;

namespace Tovix.Platform;

/// <summary>What cloth can touch, as points with normals. A smooth surface lies between them.</summary>
sealed class ContactSurface
{
    /// <summary>How far a point has an effect, in metres. It is also the size of the grid's cells.</summary>
    const float Reach = 0.02f;

    /// <summary>The cosine of the largest angle to the way that cloth faces. A belly faces forward, but its shirt lies on laps.</summary>
    const float Facing = -0.4f;

    // Cloth of the trunk does not lie on the arms beside it, nor a sleeve on the trunk. They press on each other,
    // even from the side.
    const float FacingOfOthers = 0.2f;
    const float ArmSlope = 1.5f;   // Around shoulders and armpits, cloth passes from one to the other.

    // Sudden changes would turn small changes of the pose into other folds. So points gain effect gradually as they turn towards the cloth,
    // and a surface of which little is near lies deeper.
    const float FacingSlope = 5;
    const float FullWeight = 0.02f;

    /// <summary>The plane where there is no surface. Everything is outside of it.</summary>
    public static readonly Vector4 Nowhere = new(0, 0, 0, float.NegativeInfinity);

    // By cell, in lists of equal length: X, Y and Z of all points, then of their normals, then the distances of their planes from the
    // origin, 1 for those on which cloth can lie, and how far they belong to an arm.
    readonly float[] points;
    readonly int stride;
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
        stride = firstOf[^1] + Vector3Wide.Count - 1;
        points = new float[9 * stride];
        foreach (var surface in surfaces)
            foreach (var point in surface)
                if (CellOf(point.Position) is >= 0 and var cell)
                {
                    var (position, normal) = point;
                    ReadOnlySpan<float> values = [position.X, position.Y, position.Z, normal.X, normal.Y, normal.Z,
                        Vector3.Dot(normal, position), point.OnlyPresses ? 0 : 1, point.Arm];
                    firstOf[cell]--;
                    for (var i = 0; i < values.Length; i++) points[i * stride + firstOf[cell]] = values[i];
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
    /// <param name="arm">How far the cloth there belongs to an arm; see <see cref="ContactPoint.Arm"/>.</param>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    public unsafe (Vector4 Below, Vector4 Above) PlanesAt(Vector3 position, Vector3 facing, float arm)
    {
        var cell = CellOf(position);
        if (cell < 0 || firstOf[^1] == 0) return (Nowhere, Nowhere);
        var (at, toFace) = (Vector3Wide.Create(position), Vector3Wide.Create(facing));
        Vector3Wide below = default, above = default;
        Vector256<float> belowDistance = default, aboveDistance = default;
        fixed (float* point = points)
            for (var z = -1; z <= 1; z++)
                for (var y = -1; y <= 1; y++)
                {
                    var row = cell + (z * countY + y) * countX;
                    var end = firstOf[row + 2];
                    for (var i = firstOf[row - 1]; i < end; i += Vector3Wide.Count)
                    {
                        var toPoint = Vector3Wide.Load(point + i, stride) - at;
                        var normal = Vector3Wide.Load(point + 3 * stride + i, stride);
                        var distance = Vector256.Load(point + 6 * stride + i);
                        var isInRow = Vector256.LessThan(Vector256<float>.Indices, Vector256.Create((float)(end - i)));
                        var nearness = Vector256<float>.One - toPoint.LengthSquared * (1 / (Reach * Reach));
                        var share = Vector256.MaxNative(nearness, Vector256<float>.Zero) & isInRow;
                        var armDifference = Vector256.Abs(Vector256.Load(point + 8 * stride + i) - Vector256.Create(arm));
                        var otherness = Vector256.MinNative(armDifference * ArmSlope, Vector256<float>.One);
                        var turned = Vector3Wide.Dot(normal, toFace) - Vector256.Create(Facing) - otherness * (FacingOfOthers - Facing);
                        share = share * share * share * Vector256.MinNative(Vector256.Abs(turned) * FacingSlope, Vector256<float>.One);
                        var isAbove = Vector256.LessThanOrEqual(turned, Vector256<float>.Zero);
                        var aboveShare = share & isAbove;
                        var canCarry = Vector256.Load(point + 7 * stride + i) * (Vector256<float>.One - otherness);
                        var belowShare = Vector256.AndNot(share, isAbove) * canCarry;
                        above += normal * aboveShare;
                        aboveDistance += distance * aboveShare;
                        below += normal * belowShare;
                        belowDistance += distance * belowShare;
                    }
                }
        return (PlaneOf(below.Sum(belowDistance)), PlaneOf(above.Sum(aboveDistance)));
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
