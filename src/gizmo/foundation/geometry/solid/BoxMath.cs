namespace Zarn;

/// <summary>The geometry of a box given by its center, its full edge lengths and its rotation. A box's front faces −Z.</summary>
public static class BoxMath
{
    const float FlatSize = 1e-6f;

    // In the order of BoxFace and of BoxCorner.
    static readonly Vector3[] FaceNormals = [-Vector3.UnitZ, Vector3.UnitZ, -Vector3.UnitX, Vector3.UnitX, -Vector3.UnitY, Vector3.UnitY];
    static readonly Vector3[] CornerSigns =
        [new(-1, 1, -1), new(1, 1, -1), new(1, -1, -1), new(-1, -1, -1), new(1, 1, 1), new(-1, 1, 1), new(-1, -1, 1), new(1, -1, 1)];
    static readonly BoxFace[] Faces = Enum.GetValues<BoxFace>();

    public static List<BoxFace> AllBoxFaces => [.. Faces];

    public static int GetFaceAxisIndex(BoxFace face) => face switch
    {
        BoxFace.Left or BoxFace.Right => 0,
        BoxFace.Bottom or BoxFace.Top => 1,
        BoxFace.Front or BoxFace.Back => 2,
        _ => -1,
    };

    public static Vector3 CalcBoxFaceNormal(Vector3 boxCenter, Vector3 boxSize, Quaternion boxRotation, BoxFace boxFace) =>
        Vector3.Transform(LocalNormal(boxFace), boxRotation);

    public static Vector3 CalcBoxFaceCenter(Vector3 boxCenter, Vector3 boxSize, Quaternion boxRotation, BoxFace boxFace) =>
        boxCenter + Vector3.Transform(LocalNormal(boxFace) * boxSize / 2, boxRotation);

    public static Plane CalcBoxFacePlane(Vector3 boxCenter, Vector3 boxSize, Quaternion boxRotation, BoxFace boxFace) =>
        PlaneEx.FromNormalAndPoint(
            CalcBoxFaceNormal(boxCenter, boxSize, boxRotation, boxFace), CalcBoxFaceCenter(boxCenter, boxSize, boxRotation, boxFace));

    public static Vector3 CalcBoxFaceSize(Vector3 boxSize, BoxFace boxFace) => boxSize * (Vector3.One - Vector3.Abs(LocalNormal(boxFace)));

    public static BoxFaceAreaDesc GetBoxFaceAreaDesc(Vector3 boxSize, BoxFace boxFace)
    {
        var (a, b) = GetFaceAxisIndex(boxFace) switch
        {
            0 => (boxSize.Y, boxSize.Z),
            2 => (boxSize.X, boxSize.Y),
            _ => (boxSize.X, boxSize.Z),
        };
        return a * b >= 1e-6f ? new(BoxFaceAreaType.Quad, a * b) : new(BoxFaceAreaType.Line, Math.Max(a, b));
    }

    /// <summary>The face whose plane is nearest. With a view vector, only faces that the viewer sees from outside count.</summary>
    public static BoxFaceDesc GetFaceClosestToPoint(Vector3 point, Vector3 boxCenter, Vector3 boxSize, Quaternion boxRotation,
        Vector3? viewVector = null)
    {
        var best = default(BoxFaceDesc);
        var bestDistance = float.MaxValue;
        foreach (var face in Faces)
        {
            var plane = CalcBoxFacePlane(boxCenter, boxSize, boxRotation, face);
            if (viewVector is { } view && Vector3.Dot(view, plane.Normal) >= 0) continue;
            var distance = Math.Abs(Plane.DotCoordinate(plane, point));
            if (distance >= bestDistance) continue;
            bestDistance = distance;
            best = best with { Face = face, Plane = plane };
        }
        return best with { Center = CalcBoxFaceCenter(boxCenter, boxSize, boxRotation, best.Face) };
    }

    public static BoxFace GetMostAlignedFace(Vector3 boxCenter, Vector3 boxSize, Quaternion boxRotation, Vector3 direction) =>
        Faces.MaxBy(face => Vector3.Dot(direction, CalcBoxFaceNormal(boxCenter, boxSize, boxRotation, face)));

    /// <summary>The corners in <see cref="BoxCorner"/> order.</summary>
    public static List<Vector3> CalcBoxCornerPoints(Vector3 boxCenter, Vector3 boxSize, Quaternion boxRotation) =>
        [.. CalcBoxCornerPoints(boxCenter, boxSize, boxRotation, stackalloc Vector3[8])];

    /// <summary>Fills a span of eight points and returns it.</summary>
    public static Span<Vector3> CalcBoxCornerPoints(Vector3 boxCenter, Vector3 boxSize, Quaternion boxRotation, Span<Vector3> corners)
    {
        for (var i = 0; i < CornerSigns.Length; i++) corners[i] = boxCenter + Vector3.Transform(CornerSigns[i] * boxSize / 2, boxRotation);
        return corners;
    }

    /// <summary>The axis-aligned box around a transformed box.</summary>
    public static void TransformBox(Vector3 boxCenter, Vector3 boxSize, Matrix4x4 transformMatrix, out Vector3 newBoxCenter,
        out Vector3 newBoxSize)
    {
        var center = Vector4.Transform(boxCenter, transformMatrix);
        newBoxCenter = center.AsVector3() / center.W;   // W is not 1 if the matrix is a projection
        // Sized at the origin, so that a small box far away keeps its precision.
        transformMatrix.Translation = Vector3.Zero;
        newBoxSize = Bounds.Around(Vector3.Zero, Vector3.Abs(boxSize)).Transformed(transformMatrix).Size;
    }

    /// <summary>The separating axis test. Boxes that touch intersect.</summary>
    public static bool BoxIntersectsBox(Vector3 center0, Vector3 size0, Quaternion rotation0, Vector3 center1, Vector3 size1,
        Quaternion rotation1)
    {
        // Keeps rounding from separating boxes with parallel edges, whose cross product is almost zero.
        const float Slack = 1e-4f;

        // In the first box's frame. Row i of "cosines" holds the cosines between its axis i and the second box's axes.
        var offset = new RigidFrame(center0, rotation0).ToLocal(center1);
        var secondToFirst = Quaternion.Conjugate(rotation1) * rotation0;
        ReadOnlySpan<Vector3> cosines = [secondToFirst.Right, secondToFirst.Up, secondToFirst.Look];
        Span<Vector3> reach = stackalloc Vector3[3];
        for (var i = 0; i < 3; i++) reach[i] = Vector3.Abs(cosines[i]) + new Vector3(Slack);
        var a = size0 / 2;
        var b = size1 / 2;

        var offsetInSecond = cosines[0] * offset.X + cosines[1] * offset.Y + cosines[2] * offset.Z;
        if (Vector3.GreaterThanAny(Vector3.Abs(offsetInSecond), reach[0] * a.X + reach[1] * a.Y + reach[2] * a.Z + b)) return false;
        for (var i = 0; i < 3; i++)
        {
            if (Math.Abs(offset[i]) > a[i] + Vector3.Dot(b, reach[i])) return false;
            var i1 = (i + 1) % 3;
            var i2 = (i + 2) % 3;
            for (var j = 0; j < 3; j++)
            {
                var j1 = (j + 1) % 3;
                var j2 = (j + 2) % 3;
                var radii = a[i1] * reach[i2][j] + a[i2] * reach[i1][j] + b[j1] * reach[i][j2] + b[j2] * reach[i][j1];
                if (Math.Abs(offset[i2] * cosines[i1][j] - offset[i1] * cosines[i2][j]) > radii) return false;
            }
        }
        return true;
    }

    /// <summary>The nearest point of the solid box; a point inside is its own nearest point.</summary>
    public static Vector3 CalcBoxPtClosestToPt(Vector3 point, Vector3 boxCenter, Vector3 boxSize, Quaternion boxRotation)
    {
        var frame = new RigidFrame(boxCenter, boxRotation);
        return frame.ToWorld(Vector3.Clamp(frame.ToLocal(point), -boxSize / 2, boxSize / 2));
    }

    public static bool ContainsPoint(Vector3 point, Vector3 boxCenter, Vector3 boxSize, Quaternion boxRotation,
        BoxEpsilon epsilon = default) =>
        Vector3.LessThanOrEqualAll(
            Vector3.Abs(new RigidFrame(boxCenter, boxRotation).ToLocal(point)), Vector3.Abs(boxSize + epsilon.SizeEps) / 2);

    public static bool Raycast(Ray ray, Vector3 boxCenter, Vector3 boxSize, Quaternion boxRotation, BoxEpsilon epsilon = default) =>
        Raycast(ray, out _, boxCenter, boxSize, boxRotation, epsilon);

    /// <summary>A ray that starts inside reports where it leaves. A flat box is hit like a rectangle; a line or a point never is.</summary>
    public static bool Raycast(Ray ray, out float t, Vector3 boxCenter, Vector3 boxSize, Quaternion boxRotation,
        BoxEpsilon epsilon = default)
    {
        t = 0;
        var size = boxSize + epsilon.SizeEps;
        var flatAxes = 0;
        for (var i = 0; i < 3; i++)
        {
            if (size[i] >= FlatSize) continue;
            size[i] = 0;
            flatAxes++;
        }
        var local = new RigidFrame(boxCenter, boxRotation).ToLocal(ray);
        if (flatAxes > 1 || local.Direction == Vector3.Zero) return false;
        if (!Slabs.Intersect(Bounds.Around(Vector3.Zero, size), local, out var enter, out var leave)) return false;
        t = enter >= 0 ? enter : leave;
        return flatAxes == 0 || t > 0;
    }

    internal static bool Raycast(Ray ray, OBB box) => Raycast(ray, box.Center, box.Size, box.Rotation);

    static Vector3 LocalNormal(BoxFace face) => FaceNormals[Math.Min((uint)face, (uint)BoxFace.Top)];
}
