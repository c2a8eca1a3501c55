using System.Numerics;
using System.Runtime.InteropServices;
using Tovix.Platform;

namespace Tovix3;

/// <summary>How the gizmo stands: all that its picture depends on, but for the camera.</summary>
readonly record struct SublinePose(AxisInfo Axes, SublineSize Size, SublineOptMode Mode, ContrlType Style, Axis Dragged, float Longer);

/// <summary>
/// The gizmo as it lies in a camera's picture, in pixels. The same shapes are drawn and picked, so that a press always
/// takes what one sees.
/// </summary>
sealed class SublinePicture
{
    /// <summary>Line: of an axis. End: its arrow head or box; Side: a side of that, lighter or darker. Ring: one turns by it.
    /// Ball: turns freely. Middle and Dot: round the pivot.</summary>
    public enum Part { Line, End, Side, Ring, Ball, Middle, Dot }

    public readonly record struct Shape(Axis Axis, Part Part, int From, int Count, float HalfWidth, bool IsClosed, float Shade)
    {
        public bool IsFilled => HalfWidth == 0;
    }

    const int steps = 48;               // of a whole ring
    const float seenBehind = 0.12f;     // of a ring's radius: seen from nearly straight ahead it is whole
    const float thinnest = 1.1f;        // half a line, in pixels: less is no clear colour

    readonly List<Vector2> points = [];
    readonly List<Shape> shapes = [];
    readonly Vector2[] corners = new Vector2[40];
    Camera camera = null!;
    Vector3 pivot, toEye;
    float unit, unitPx;

    /// <summary>In the order in which they are drawn.</summary>
    public ReadOnlySpan<Shape> Shapes => CollectionsMarshal.AsSpan(shapes);
    public ReadOnlySpan<Vector2> PointsOf(in Shape shape) => CollectionsMarshal.AsSpan(points).Slice(shape.From, shape.Count);

    /// <summary>Metres at the pivot that look as long as one metre does from one metre away.</summary>
    public static float DepthMultiplier(Camera camera, Vector3 pivot) => camera.Orthographic
        ? Math.Max(2 * camera.HalfHeight, 0.01f)
        : Math.Max(Math.Abs(Vector3.Dot(pivot - camera.Transform.Position, camera.Transform.Forward)), 0.01f);

    /// <summary>Pixels for one unit of <see cref="SublineSize"/>.</summary>
    public static float PixelsPerUnit(Camera camera) =>
        camera.SizePx.Y * (camera.Orthographic ? 1 : 1 / (2 * MathF.Tan(camera.FieldOfView / 2 * Maths.Radians)));

    public void Clear()
    {
        points.Clear();
        shapes.Clear();
    }

    /// <summary>Empty when the pivot is behind the camera.</summary>
    public void Build(Camera camera, in SublinePose pose)
    {
        Clear();
        (this.camera, pivot) = (camera, pose.Axes.pivot);
        if (camera.ToPixel(pivot).Z <= 0.01f) return;
        (unit, unitPx) = (DepthMultiplier(camera, pivot), PixelsPerUnit(camera));
        toEye = camera.Orthographic ? -camera.Transform.Forward : Maths.Normal(camera.Transform.Position - pivot);
        switch (pose.Mode)
        {
            case SublineOptMode.Rotate when pose.Style == ContrlType.Old: AddDiscs(pose); break;
            case SublineOptMode.Rotate: AddRings(pose); break;
            case SublineOptMode.Scale: AddAxes(pose); break;
            case SublineOptMode.Move when pose.Style == ContrlType.Default: AddAxes(pose); break;
        }
        AddMiddle(pose);
    }

    // The farther ones first.
    void AddAxes(in SublinePose pose)
    {
        Span<(float Away, Axis Axis)> order = [(Away(pose.Axes.xDirection), Axis.X), (Away(pose.Axes.yDirection), Axis.Y), (Away(pose.Axes.zDirection), Axis.Z)];
        order.Sort(static (a, b) => a.Away.CompareTo(b.Away));
        foreach (var (_, axis) in order) AddAxis(pose, axis);
    }

    float Away(Vector3 direction) => Vector3.Dot(direction, toEye);

    void AddAxis(in SublinePose pose, Axis axis)
    {
        var (size, direction) = (pose.Size, pose.Axes[axis]);
        var (start, length) = (size.maxRingRadius * unit, size.lineLength * unit);
        if (pose.Dragged == axis || pose.Dragged == Axis.Any) length += pose.Longer;
        var end = pivot + direction * (start + length);
        var (across, up) = (pose.Axes[axis == Axis.X ? Axis.Y : Axis.X], pose.Axes[axis == Axis.Z ? Axis.Y : Axis.Z]);
        // It points at the viewer: a press there takes the middle handle.
        if (Vector2.Distance(Pixel(end), Pixel(pivot)) < size.maxRingRadius * unitPx) return;
        AddLine(axis, pivot + direction * start, end, size);
        if (pose.Mode == SublineOptMode.Scale) AddBox(axis, end + direction * (size.boxSize * unit / 2), direction, across, up, size.boxSize * unit / 2);
        else AddCone(axis, end, direction, across, up, size.triangleSize * unit);
    }

    // One that points at the viewer begins at the edge of the ring all the same, not inside it.
    void AddLine(Axis axis, Vector3 from, Vector3 to, SublineSize size)
    {
        var (middle, start, end, first) = (Pixel(pivot), Pixel(from), Pixel(to), points.Count);
        var (whole, inside) = (Vector2.Distance(start, end), size.maxRingRadius * unitPx - Vector2.Distance(start, middle));
        if (inside > whole) return;
        points.Add(inside > 0 ? Vector2.Lerp(start, end, inside / whole) : start);
        points.Add(end);
        Add(axis, Part.Line, first, Math.Max(size.lineWidth * unitPx, thinnest));
    }

    void AddCone(Axis axis, Vector3 foot, Vector3 direction, Vector3 across, Vector3 up, float size)
    {
        const int sides = 16;
        for (var i = 0; i < sides; i++)
        {
            var (sin, cos) = MathF.SinCos(i * MathF.Tau / sides);
            corners[i] = Pixel(foot + (across * cos + up * sin) * (size * 0.6f));
        }
        corners[sides] = Pixel(foot + direction * (2 * size));
        AddOutline(axis, corners.AsSpan(0, sides + 1));
        if (Away(direction) >= 0) return;
        // One looks at its foot.
        var first = points.Count;
        points.AddRange(corners.AsSpan(0, sides));
        Add(axis, Part.Side, first, shade: 0.7f);
    }

    void AddBox(Axis axis, Vector3 center, Vector3 a, Vector3 b, Vector3 c, float half)
    {
        for (var i = 0; i < 8; i++)
            corners[i] = Pixel(center + (a * Sign(i, 1) + b * Sign(i, 2) + c * Sign(i, 4)) * half);
        AddOutline(axis, corners.AsSpan(0, 8));
        AddSide(axis, center, a, b, c, half);
        AddSide(axis, center, b, c, a, half);
        AddSide(axis, center, c, a, b, half);

        static int Sign(int corner, int bit) => (corner & bit) == 0 ? -1 : 1;
    }

    // Of two opposite sides one is seen. The light comes from over the viewer's left shoulder.
    void AddSide(Axis axis, Vector3 center, Vector3 normal, Vector3 a, Vector3 b, float half)
    {
        if (Vector3.Dot(normal, camera.Orthographic ? toEye : camera.Transform.Position - center) < 0) normal = -normal;
        var (eye, first) = (camera.Transform, points.Count);
        var light = Maths.Normal(eye.Up * 0.8f - eye.Right * 0.4f + toEye * 0.5f);
        foreach (var (i, j) in (ReadOnlySpan<(int, int)>)[(-1, -1), (-1, 1), (1, 1), (1, -1)])
            points.Add(Pixel(center + (normal + a * i + b * j) * half));
        Add(axis, Part.Side, first, shade: 0.84f + 0.16f * Vector3.Dot(normal, light));
    }

    void AddRings(in SublinePose pose)
    {
        var (size, radius) = (pose.Size, pose.Size.lineLength * unit);
        var isTurning = pose.Dragged is Axis.X or Axis.Y or Axis.Z or Axis.Any;
        AddRing(Axis.Any, Part.Ball, toEye, (size.extRingRadius + size.maxRingRadius) / 2 * unit, (size.extRingRadius - size.maxRingRadius) / 2 * unitPx);
        AddRing(Axis.Cut, Part.Ring, toEye, isTurning ? radius : 1.2f * radius, Math.Max(size.lineWidth * unitPx, thinnest));
        for (var axis = Axis.X; axis <= Axis.Z; axis++)
            AddRing(axis, Part.Ring, pose.Axes[axis], radius, Math.Max(size.lineWidth * unitPx, thinnest), isFrontOnly: true);
    }

    void AddDiscs(in SublinePose pose)
    {
        var length = pose.Size.lineLength * unit;
        AddDisc(Axis.Cut, Part.Ring, pivot + camera.Transform.Right * (0.4f * length), 0.1f * length);
        AddDisc(Axis.X, Part.Ring, pivot, 0.15f * length);
    }

    void AddMiddle(in SublinePose pose)
    {
        var size = pose.Size;
        var width = 0.075f * size.maxRingRadius;   // half of it; the outer edge lies at the radius
        AddRing(Axis.Any, Part.Middle, toEye, (size.maxRingRadius - width) * unit, Math.Max(width * unitPx, thinnest));
        AddDisc(Axis.Any, Part.Dot, pivot, size.minRingRadius * unit);
    }

    void AddRing(Axis axis, Part part, Vector3 normal, float radius, float halfWidth, bool isFrontOnly = false)
    {
        // Counted from the point nearest to the eye, so that the part in front is one piece.
        var near = Maths.Normal(toEye - normal * Vector3.Dot(normal, toEye));
        if (near == Vector3.Zero) near = ExtVector3.Across(normal);
        var (side, tilt) = (Vector3.Cross(normal, near), Vector3.Dot(near, toEye));
        var half = isFrontOnly && tilt > seenBehind ? MathF.Acos(-seenBehind / tilt) : MathF.PI;
        var isClosed = half == MathF.PI;
        var count = isClosed ? steps : (int)(steps * half / MathF.PI) + 1;
        var first = points.Count;
        for (var i = 0; i < count; i++)
        {
            var (sin, cos) = MathF.SinCos(-half + 2 * half * i / (isClosed ? count : count - 1));
            points.Add(Pixel(pivot + (near * cos + side * sin) * radius));
        }
        Add(axis, part, first, halfWidth, isClosed);
    }

    void AddDisc(Axis axis, Part part, Vector3 center, float radius)
    {
        var (a, b) = ExtVector3.GetAsixDir(center, center + toEye);
        var first = points.Count;
        for (var i = 0; i < steps / 2; i++)
        {
            var (sin, cos) = MathF.SinCos(i * MathF.Tau / (steps / 2));
            points.Add(Pixel(center + (a * cos + b * sin) * radius));
        }
        Add(axis, part, first);
    }

    void Add(Axis axis, Part part, int first, float halfWidth = 0, bool isClosed = false, float shade = 1) =>
        shapes.Add(new(axis, part, first, points.Count - first, halfWidth, isClosed, shade));

    Vector2 Pixel(Vector3 world)
    {
        var pixel = camera.ToPixel(world);
        return new(pixel.X, pixel.Y);
    }

    /// <summary>The smallest convex shape round the points.</summary>
    void AddOutline(Axis axis, Span<Vector2> around)
    {
        var first = points.Count;
        var start = 0;
        for (var i = 1; i < around.Length; i++)
            if (around[i].X < around[start].X || around[i].X == around[start].X && around[i].Y < around[start].Y) start = i;
        // From corner to corner, always to the one that has all others on its left.
        for (var at = start; points.Count - first <= around.Length;)
        {
            points.Add(around[at]);
            var next = at == 0 ? 1 : 0;
            for (var i = 0; i < around.Length; i++)
            {
                var (a, b) = (around[next] - around[at], around[i] - around[at]);
                var turn = a.X * b.Y - a.Y * b.X;
                if (turn < 0 || turn == 0 && b.LengthSquared() > a.LengthSquared()) next = i;
            }
            at = next;
            if (around[at] == around[start]) break;
        }
        Add(axis, Part.End, first);
    }

    /// <summary>Pixels from there to the nearest shape of that kind; 0 inside a filled one, endless without any.</summary>
    public float Distance(Vector2 from, Axis axis, Part part)
    {
        var least = float.MaxValue;
        foreach (ref readonly var shape in Shapes)
            if (shape.Axis == axis && shape.Part == part) least = Math.Min(least, Distance(from, shape));
        return least;
    }

    float Distance(Vector2 from, in Shape shape)
    {
        var line = PointsOf(shape);
        var (least, isInside) = (float.MaxValue, false);
        var isRound = shape.IsClosed || shape.IsFilled;
        for (var i = isRound ? 0 : 1; i < line.Length; i++)
        {
            var (a, b) = (line[i == 0 ? ^1 : i - 1], line[i]);
            var way = b - a;
            var along = Math.Clamp(Vector2.Dot(from - a, way) / Math.Max(way.LengthSquared(), 1e-6f), 0, 1);
            least = Math.Min(least, Vector2.Distance(from, a + way * along));
            if (a.Y > from.Y != b.Y > from.Y && from.X < a.X + way.X * (from.Y - a.Y) / way.Y) isInside = !isInside;
        }
        return shape.IsFilled && isInside ? 0 : least;
    }
}
