using System.Numerics;
using System.Runtime.InteropServices;
using Tovix.Platform;

namespace Tovix3;

/// <summary>Everything that the gizmo's shapes depend on, except the camera.</summary>
readonly record struct SublinePose(AxisInfo Axes, SublineSize Size, SublineOptMode Mode, ContrlType Style, Axis Dragged, float ExtraLength);

/// <summary>
/// The gizmo projected into 2D shapes, in a camera's pixels. The same shapes are used for drawing and for picking, so a press always
/// picks what is visible.
/// </summary>
sealed class SublinePicture
{
    /// <summary>
    /// Line is an axis shaft, End its arrowhead or box, and Side a shaded face of that end. Ring is a rotation ring, Covered its part over
    /// the trackball, Ball the trackball, and Middle, Dot and the Rim of the dot mark the pivot.
    /// </summary>
    public enum Part { Line, End, Side, Ring, Covered, Ball, Middle, Dot, Rim }

    public readonly record struct Shape(Axis Axis, Part Part, int From, int Count, float HalfWidth, bool IsClosed, float Shade)
    {
        public bool IsFilled => HalfWidth == 0;
    }

    const int RingSegments = 48;   // segments of a full ring
    const float BackArcFraction = 0.12f;   // fraction of the radius drawn behind the pivot, so a face-on ring is complete
    const float StandardFieldOfView = 36.6f;   // degrees, of a new camera; one unit is one metre at a distance of one metre then
    const float MinHalfWidth = 1.1f;   // pixels; thinner lines lose their colour

    readonly List<Vector2> points = [];
    readonly List<Shape> shapes = [];
    readonly Vector2[] corners = new Vector2[40];
    Camera camera = null!;
    Vector3 pivot;
    Vector3 toCamera;
    float metresPerUnit;
    float pixelsPerUnit;

    /// <summary>The shapes in drawing order.</summary>
    public ReadOnlySpan<Shape> Shapes => CollectionsMarshal.AsSpan(shapes);
    public ReadOnlySpan<Vector2> PointsOf(in Shape shape) => CollectionsMarshal.AsSpan(points).Slice(shape.From, shape.Count);

    /// <summary>The factor from <see cref="SublineSize"/> units to metres that keeps the gizmo's size on screen constant.</summary>
    public static float GetDistanceMultiplier(Camera camera, Vector3 pivot) => camera.Orthographic
        ? Math.Max(2 * camera.HalfHeight, 0.01f)
        : Math.Max(Math.Abs(Vector3.Dot(pivot - camera.Transform.Position, camera.Transform.Forward)), 0.01f)
            * HeightAtOneMetre(camera.FieldOfView) / HeightAtOneMetre(StandardFieldOfView);

    /// <summary>Pixels for one unit of <see cref="SublineSize"/>.</summary>
    public static float PixelsPerUnit(Camera camera) =>
        camera.SizePx.Y / (camera.Orthographic ? 1 : HeightAtOneMetre(StandardFieldOfView));

    static float HeightAtOneMetre(float fieldOfView) => 2 * MathF.Tan(fieldOfView / 2 * Maths.Radians);

    public void Clear()
    {
        points.Clear();
        shapes.Clear();
    }

    /// <summary>Rebuilds the shapes. There are none when the pivot is behind the camera.</summary>
    public void Build(Camera camera, in SublinePose pose)
    {
        Clear();
        this.camera = camera;
        pivot = pose.Axes.pivot;
        if (camera.ToPixel(pivot).Z <= 0.01f) return;
        metresPerUnit = GetDistanceMultiplier(camera, pivot);
        pixelsPerUnit = PixelsPerUnit(camera);
        toCamera = camera.Orthographic ? -camera.Transform.Forward : Maths.Normal(camera.Transform.Position - pivot);
        switch (pose.Mode)
        {
            case SublineOptMode.Rotate when pose.Style == ContrlType.Old: AddDiscs(pose); break;
            case SublineOptMode.Rotate: AddRings(pose); break;
            case SublineOptMode.Scale: AddAxes(pose); break;
            case SublineOptMode.Move when pose.Style == ContrlType.Default: AddAxes(pose); break;
        }
        AddMiddle(pose);
    }

    // Axes are added back to front.
    void AddAxes(in SublinePose pose)
    {
        Span<(float Nearness, Axis Axis)> order =
        [
            (Nearness(pose.Axes.xDirection), Axis.X),
            (Nearness(pose.Axes.yDirection), Axis.Y),
            (Nearness(pose.Axes.zDirection), Axis.Z),
        ];
        order.Sort(static (a, b) => a.Nearness.CompareTo(b.Nearness));
        foreach (var (_, axis) in order) AddAxis(pose, axis);
    }

    float Nearness(Vector3 direction) => Vector3.Dot(direction, toCamera);

    void AddAxis(in SublinePose pose, Axis axis)
    {
        var size = pose.Size;
        var direction = pose.Axes[axis];
        var start = size.maxRingRadius * metresPerUnit;
        var length = size.lineLength * metresPerUnit;
        if (pose.Dragged == axis || pose.Dragged == Axis.Any) length += pose.ExtraLength;
        var end = pivot + direction * (start + length);
        var across = pose.Axes[axis == Axis.X ? Axis.Y : Axis.X];
        var up = pose.Axes[axis == Axis.Z ? Axis.Y : Axis.Z];
        // An axis that points at the camera is hidden, so that a press there picks the centre handle.
        if (Vector2.Distance(ToPixel(end), ToPixel(pivot)) < size.maxRingRadius * pixelsPerUnit) return;
        AddLine(axis, pivot + direction * start, end, size);
        var halfBox = size.boxSize * metresPerUnit / 2;
        if (pose.Mode == SublineOptMode.Scale) AddBox(axis, end + direction * halfBox, direction, across, up, halfBox);
        else AddCone(axis, end, direction, across, up, size.triangleSize * metresPerUnit);
    }

    // A foreshortened shaft is clipped so that it starts at the edge of the centre ring.
    void AddLine(Axis axis, Vector3 from, Vector3 to, SublineSize size)
    {
        var middle = ToPixel(pivot);
        var start = ToPixel(from);
        var end = ToPixel(to);
        var first = points.Count;
        var length = Vector2.Distance(start, end);
        var inside = size.maxRingRadius * pixelsPerUnit - Vector2.Distance(start, middle);
        if (inside > length) return;
        points.Add(inside > 0 ? Vector2.Lerp(start, end, inside / length) : start);
        points.Add(end);
        Add(axis, Part.Line, first, Math.Max(size.lineWidth * pixelsPerUnit, MinHalfWidth));
    }

    void AddCone(Axis axis, Vector3 baseCenter, Vector3 direction, Vector3 across, Vector3 up, float size)
    {
        const int Sides = 16;
        for (var i = 0; i < Sides; i++)
        {
            var (sin, cos) = MathF.SinCos(i * MathF.Tau / Sides);
            corners[i] = ToPixel(baseCenter + (across * cos + up * sin) * (size * 0.6f));
        }
        corners[Sides] = ToPixel(baseCenter + direction * (2 * size));
        AddOutline(axis, corners.AsSpan(0, Sides + 1));
        if (Nearness(direction) >= 0) return;
        // The cone points away from the camera, so its base is visible.
        var first = points.Count;
        points.AddRange(corners.AsSpan(0, Sides));
        Add(axis, Part.Side, first, shade: 0.7f);
    }

    void AddBox(Axis axis, Vector3 center, Vector3 a, Vector3 b, Vector3 c, float half)
    {
        for (var i = 0; i < 8; i++)
            corners[i] = ToPixel(center + (a * Sign(i, 1) + b * Sign(i, 2) + c * Sign(i, 4)) * half);
        AddOutline(axis, corners.AsSpan(0, 8));
        AddSide(axis, center, a, b, c, half);
        AddSide(axis, center, b, c, a, half);
        AddSide(axis, center, c, a, b, half);

        static int Sign(int corner, int bit) => (corner & bit) == 0 ? -1 : 1;
    }

    // Adds the visible one of two opposite faces, lit from the upper left of the view.
    void AddSide(Axis axis, Vector3 center, Vector3 normal, Vector3 a, Vector3 b, float half)
    {
        if (Vector3.Dot(normal, camera.Orthographic ? toCamera : camera.Transform.Position - center) < 0) normal = -normal;
        var view = camera.Transform;
        var first = points.Count;
        var light = Maths.Normal(view.Up * 0.8f - view.Right * 0.4f + toCamera * 0.5f);
        foreach (var (i, j) in (ReadOnlySpan<(int, int)>)[(-1, -1), (-1, 1), (1, 1), (1, -1)])
            points.Add(ToPixel(center + (normal + a * i + b * j) * half));
        Add(axis, Part.Side, first, shade: 0.84f + 0.16f * Vector3.Dot(normal, light));
    }

    void AddRings(in SublinePose pose)
    {
        var size = pose.Size;
        var radius = pose.Size.lineLength * metresPerUnit;
        var isTurning = pose.Dragged is Axis.X or Axis.Y or Axis.Z or Axis.Any;
        var ballRadius = (size.extRingRadius + size.maxRingRadius) / 2 * metresPerUnit;
        var ballHalfWidth = (size.extRingRadius - size.maxRingRadius) / 2 * pixelsPerUnit;
        AddRing(Axis.Any, Part.Ball, toCamera, ballRadius, ballHalfWidth);
        AddRing(Axis.Cut, Part.Ring, toCamera, isTurning ? radius : 1.2f * radius, Math.Max(size.lineWidth * pixelsPerUnit, MinHalfWidth));
        for (var axis = Axis.X; axis <= Axis.Z; axis++)
        {
            AddRing(axis, Part.Ring, pose.Axes[axis], radius, Math.Max(size.lineWidth * pixelsPerUnit, MinHalfWidth), isFrontOnly: true);
            if (!isTurning) SplitAtTrackball(size.extRingRadius * pixelsPerUnit);
        }
    }

    /// <summary>Sets off the part of the last ring at which a press picks the trackball instead.</summary>
    void SplitAtTrackball(float radius)
    {
        var ring = shapes[^1];
        if (ring.IsClosed) return;   // seen face-on, it lies around the trackball
        Span<Vector2> line = stackalloc Vector2[ring.Count];
        PointsOf(ring).CopyTo(line);
        points.RemoveRange(ring.From, ring.Count);
        shapes.RemoveAt(shapes.Count - 1);

        var centre = ToPixel(pivot);
        var first = points.Count;
        var outside = Vector2.Distance(line[0], centre) - radius;
        points.Add(line[0]);
        for (var i = 1; i < line.Length; i++)
        {
            var next = Vector2.Distance(line[i], centre) - radius;
            if (next < 0 != outside < 0)
            {
                var edge = Vector2.Lerp(line[i - 1], line[i], outside / (outside - next));
                points.Add(edge);
                AddPart(outside);
                first = points.Count;
                points.Add(edge);
            }
            points.Add(line[i]);
            outside = next;
        }
        AddPart(outside);

        void AddPart(float distance) => Add(ring.Axis, distance < 0 ? Part.Covered : Part.Ring, first, ring.HalfWidth);
    }

    void AddDiscs(in SublinePose pose)
    {
        var length = pose.Size.lineLength * metresPerUnit;
        AddDisc(Axis.Cut, Part.Ring, pivot + camera.Transform.Right * (0.4f * length), 0.1f * length);
        AddDisc(Axis.X, Part.Ring, pivot, 0.15f * length);
    }

    void AddMiddle(in SublinePose pose)
    {
        var size = pose.Size;
        var width = 0.075f * size.maxRingRadius;   // half width; the ring's outer edge lies at the radius
        var radius = (size.maxRingRadius - width) * metresPerUnit;
        AddRing(Axis.Any, Part.Middle, toCamera, radius, Math.Max(width * pixelsPerUnit, MinHalfWidth));
        AddDisc(Axis.Any, Part.Dot, pivot, size.minRingRadius * metresPerUnit);
        AddRing(Axis.Any, Part.Rim, toCamera, 1.1f * size.minRingRadius * metresPerUnit, 0.1f * size.minRingRadius * pixelsPerUnit);
    }

    void AddRing(Axis axis, Part part, Vector3 normal, float radius, float halfWidth, bool isFrontOnly = false)
    {
        // Angles start at the point nearest to the camera, so that the front arc is contiguous.
        var near = Maths.Normal(toCamera - normal * Vector3.Dot(normal, toCamera));
        if (near == Vector3.Zero) near = ExtVector3.Across(normal);
        var side = Vector3.Cross(normal, near);
        var tilt = Vector3.Dot(near, toCamera);
        var half = isFrontOnly && tilt > BackArcFraction ? MathF.Acos(-BackArcFraction / tilt) : MathF.PI;
        var isClosed = half == MathF.PI;
        var count = isClosed ? RingSegments : (int)(RingSegments * half / MathF.PI) + 1;
        var first = points.Count;
        for (var i = 0; i < count; i++)
        {
            var (sin, cos) = MathF.SinCos(-half + 2 * half * i / (isClosed ? count : count - 1));
            points.Add(ToPixel(pivot + (near * cos + side * sin) * radius));
        }
        Add(axis, part, first, halfWidth, isClosed);
    }

    void AddDisc(Axis axis, Part part, Vector3 center, float radius)
    {
        var (a, b) = ExtVector3.GetAsixDir(center, center + toCamera);
        var first = points.Count;
        for (var i = 0; i < RingSegments / 2; i++)
        {
            var (sin, cos) = MathF.SinCos(i * MathF.Tau / (RingSegments / 2));
            points.Add(ToPixel(center + (a * cos + b * sin) * radius));
        }
        Add(axis, part, first);
    }

    void Add(Axis axis, Part part, int first, float halfWidth = 0, bool isClosed = false, float shade = 1) =>
        shapes.Add(new(axis, part, first, points.Count - first, halfWidth, isClosed, shade));

    Vector2 ToPixel(Vector3 world)
    {
        var pixel = camera.ToPixel(world);
        return new(pixel.X, pixel.Y);
    }

    /// <summary>Adds the convex hull of the points.</summary>
    void AddOutline(Axis axis, Span<Vector2> hullPoints)
    {
        var first = points.Count;
        var start = 0;
        for (var i = 1; i < hullPoints.Length; i++)
            if (hullPoints[i].X < hullPoints[start].X || hullPoints[i].X == hullPoints[start].X && hullPoints[i].Y < hullPoints[start].Y)
                start = i;
        // Gift wrapping: the next corner is the one that has all other points on its left.
        for (var current = start; points.Count - first <= hullPoints.Length;)
        {
            points.Add(hullPoints[current]);
            var next = current == 0 ? 1 : 0;
            for (var i = 0; i < hullPoints.Length; i++)
            {
                var a = hullPoints[next] - hullPoints[current];
                var b = hullPoints[i] - hullPoints[current];
                var cross = a.X * b.Y - a.Y * b.X;
                if (cross < 0 || cross == 0 && b.LengthSquared() > a.LengthSquared()) next = i;
            }
            current = next;
            if (hullPoints[current] == hullPoints[start]) break;
        }
        Add(axis, Part.End, first);
    }

    /// <summary>The distance in pixels to the nearest matching shape: 0 inside a filled shape, float.MaxValue if there is none.</summary>
    public float Distance(Vector2 from, Axis axis, Part part)
    {
        var nearest = float.MaxValue;
        foreach (ref readonly var shape in Shapes)
            if (shape.Axis == axis && shape.Part == part) nearest = Math.Min(nearest, Distance(from, shape));
        return nearest;
    }

    float Distance(Vector2 from, in Shape shape)
    {
        var line = PointsOf(shape);
        var nearest = float.MaxValue;
        var isInside = false;
        var isLoop = shape.IsClosed || shape.IsFilled;
        for (var i = isLoop ? 0 : 1; i < line.Length; i++)
        {
            var a = line[i == 0 ? ^1 : i - 1];
            var b = line[i];
            var segment = b - a;
            var along = Math.Clamp(Vector2.Dot(from - a, segment) / Math.Max(segment.LengthSquared(), 1e-6f), 0, 1);
            nearest = Math.Min(nearest, Vector2.Distance(from, a + segment * along));
            if (a.Y > from.Y != b.Y > from.Y && from.X < a.X + segment.X * (from.Y - a.Y) / segment.Y) isInside = !isInside;
        }
        return shape.IsFilled && isInside ? 0 : nearest;
    }
}
