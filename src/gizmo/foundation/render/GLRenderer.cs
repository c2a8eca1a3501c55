/*
 * Public methods reduce a shape to points and hand them, with a Pen, to one of four helpers: Line,
 * Polyline, Groups or Fan. A helper opens a batch with Pen.Begin, sends its vertices through
 * Pen.Vertex and closes it with Immediate.End. The Pen decides between pixels and world space, and
 * Points lets the same helpers read 2D and 3D lists. Circles and sphere outlines come from
 * PrimitiveFactory.
 */
namespace Zarn;

/// <summary>
/// Draws lines and areas in a camera's render callback, with the material last passed to <see cref="Immediate.Use"/>. 2D points are in
/// pixels and 3D points in world space. Where there is a scale and a translation, the scale is applied first.
/// </summary>
public static class GLRenderer
{
    /// <summary>Turns given points into vertices. With a camera they are pixels, otherwise world positions.</summary>
    readonly struct Pen(Camera? camera, Vector3 translation, Vector3 scale)
    {
        public static Pen World => new(null, Vector3.Zero, Vector3.One);
        public static Pen Screen(Camera camera) => new(camera, Vector3.Zero, Vector3.One);
        public static Pen Screen(Camera camera, Vector2 translation, Vector2 scale) => new(camera, new(translation, 0), new(scale, 1));

        /// <summary>
        /// Chooses the space by the same test as Vertex. If the two differed, viewport fractions
        /// would be taken for world positions.
        /// </summary>
        public void Begin(Primitive kind) => Immediate.Begin(kind, camera == null ? Space.World : Space.Screen);

        public void Vertex(Vector3 point)
        {
            point = point * scale + translation;
            // Pixels become fractions of the camera's viewport, and z is dropped. With
            // PixelRect.Min (100, 0) and SizePx (800, 600), the point (500, 300) gives (0.5, 0.5).
            Immediate.Vertex(camera == null ? point : new((point.AsVector2() - camera.PixelRect.Min) / camera.SizePx, 0));
        }
    }

    /// <summary>A list of 2D or 3D points, read as 3D.</summary>
    readonly struct Points
    {
        /// <summary>
        /// The constructor sets one of the two lists, and the null in the other tells the members
        /// which to read. The list is not copied.
        /// </summary>
        readonly IReadOnlyList<Vector2>? flat;
        readonly IReadOnlyList<Vector3>? spatial;

        public Points(IReadOnlyList<Vector2> points) => flat = points;
        public Points(IReadOnlyList<Vector3> points) => spatial = points;

        public int Count => flat?.Count ?? spatial!.Count;
        public Vector3 this[int index] => flat != null ? new(flat[index], 0) : spatial![index];
    }

    /// <summary>
    /// Refilled by each DrawSphereBorder call to spare a new list, so its points hold only until
    /// the next call and calls must not overlap.
    /// </summary>
    static readonly List<Vector3> SphereBorder = [];

    public static void DrawLine2D(Vector2 startPoint, Vector2 endPoint, Camera camera) =>
        Line(Pen.Screen(camera), new(startPoint, 0), new(endPoint, 0));

    public static void DrawLines2D(IReadOnlyList<Vector2> linePoints, Camera camera) =>
        Polyline(Pen.Screen(camera), new(linePoints), closed: false);

    public static void DrawLines2D(IReadOnlyList<Vector2> linePoints, Vector2 translation, Vector2 scale, Camera camera) =>
        Polyline(Pen.Screen(camera, translation, scale), new(linePoints), closed: false);

    public static void DrawLineLoop2D(IReadOnlyList<Vector2> linePoints, Camera camera) =>
        Polyline(Pen.Screen(camera), new(linePoints), closed: true);

    public static void DrawLineLoop2D(IReadOnlyList<Vector2> linePoints, Vector2 translation, Vector2 scale, Camera camera) =>
        Polyline(Pen.Screen(camera, translation, scale), new(linePoints), closed: true);

    /// <summary>Draws a quad for every four points; points that are left over are ignored.</summary>
    public static void DrawQuads2D(IReadOnlyList<Vector2> quadPoints, Camera camera) =>
        Groups(Pen.Screen(camera), Primitive.Quads, new(quadPoints));

    public static void DrawRect2D(Rect rect, Camera camera) => DrawQuads2D(RectEx.GetCornerPoints(rect), camera);
    public static void DrawRectBorder2D(Rect rect, Camera camera) => DrawLineLoop2D(RectEx.GetCornerPoints(rect), camera);

    public static void DrawTriangleFan2D(Vector2 origin, IReadOnlyList<Vector2> points, Camera camera) =>
        Fan(Pen.Screen(camera), new(origin, 0), new(points));

    public static void DrawTriangleFan2D(Vector2 origin, IReadOnlyList<Vector2> points, Vector2 translation, Vector2 scale,
        Camera camera) => Fan(Pen.Screen(camera, translation, scale), new(origin, 0), new(points));

    public static void DrawCircleBorder2D(Vector2 circleCenter, float circleRadius, int numPoints, Camera camera) =>
        DrawLineLoop2D(PrimitiveFactory.Generate2DCircleBorderPointsCW(circleCenter, circleRadius, numPoints), camera);

    /// <summary>
    /// The fan does not close itself; it covers the whole disc because the border repeats its first
    /// point. PrimitiveFactory raises numPoints to at least 4, and 13 points give 12 triangles.
    /// </summary>
    public static void DrawCircle2D(Vector2 circleCenter, float circleRadius, int numPoints, Camera camera) =>
        DrawTriangleFan2D(circleCenter, PrimitiveFactory.Generate2DCircleBorderPointsCW(circleCenter, circleRadius, numPoints), camera);

    public static void DrawLine3D(Vector3 startPoint, Vector3 endPoint) => Line(Pen.World, startPoint, endPoint);
    public static void DrawLines3D(IReadOnlyList<Vector3> linePoints) => Polyline(Pen.World, new(linePoints), closed: false);
    public static void DrawLineStrip3D(IReadOnlyList<Vector3> linePoints) => DrawLines3D(linePoints);

    public static void DrawLineLoop3D(IReadOnlyList<Vector3> linePoints, Vector3 pointOffset = default) =>
        Polyline(new(null, pointOffset, Vector3.One), new(linePoints), closed: true);

    /// <summary>Draws a line for every two points; a point that is left over is ignored.</summary>
    public static void DrawLinePairs3D(IReadOnlyList<Vector3> pairPoints) => Groups(Pen.World, Primitive.Lines, new(pairPoints));

    public static void DrawTriangleFan3D(Vector3 origin, IReadOnlyList<Vector3> points) => Fan(Pen.World, origin, new(points));

    /// <summary>
    /// The origin is scaled and moved like the points: with scale 2 and translation (1, 0, 0), an
    /// origin of (3, 0, 0) lands on (7, 0, 0).
    /// </summary>
    public static void DrawTriangleFan3D(Vector3 origin, IReadOnlyList<Vector3> points, Vector3 translation, Vector3 scale) =>
        Fan(new(null, translation, scale), origin, new(points));

    public static void DrawCircleBorder3D(Vector3 circleCenter, float circleRadius, Vector3 circleRight, Vector3 circleUp, int numPoints) =>
        DrawLineLoop3D(PrimitiveFactory.Generate3DCircleBorderPoints(circleCenter, circleRadius, circleRight, circleUp, numPoints));

    /// <summary>Draws a disc whose centre lies in the world's XY plane.</summary>
    public static void DrawCircle3D(Vector2 circleCenter, float circleRadius, Vector3 circleRight, Vector3 circleUp, int numPoints)
    {
        var center = new Vector3(circleCenter, 0);
        DrawTriangleFan3D(center, PrimitiveFactory.Generate3DCircleBorderPoints(center, circleRadius, circleRight, circleUp, numPoints));
    }

    /// <summary>
    /// Nothing is drawn if the outline comes back empty, as it does for two points or fewer, or
    /// when a perspective camera has part of it behind.
    /// </summary>
    public static void DrawSphereBorder(Camera camera, Vector3 sphereCenter, float sphereRadius, int numPoints) =>
        DrawLineLoop3D(PrimitiveFactory.GenerateSphereBorderPoints(camera, sphereCenter, sphereRadius, numPoints, SphereBorder));

    static void Line(in Pen pen, Vector3 start, Vector3 end)
    {
        pen.Begin(Primitive.Lines);
        pen.Vertex(start);
        pen.Vertex(end);
        Immediate.End();
    }

    /// <summary>
    /// Sends each line as its own pair, so inner points go out twice. Four points give three lines
    /// when open and four when closed.
    /// </summary>
    static void Polyline(in Pen pen, Points points, bool closed)
    {
        // A single point makes no line. Returning before Begin leaves no batch open.
        if (points.Count < 2) return;
        pen.Begin(Primitive.Lines);
        for (var i = 0; i < (closed ? points.Count : points.Count - 1); i++)
        {
            pen.Vertex(points[i]);
            // The remainder leads a closed outline from its last point back to index 0.
            pen.Vertex(points[(i + 1) % points.Count]);
        }
        Immediate.End();
    }

    /// <summary>
    /// Sends the points in list order, so those of one group must be adjacent. Nothing is trimmed
    /// here, and an empty list still opens and closes a batch.
    /// </summary>
    static void Groups(in Pen pen, Primitive kind, Points points)
    {
        pen.Begin(kind);
        for (var i = 0; i < points.Count; i++) pen.Vertex(points[i]);
        Immediate.End();
    }

    /// <summary>
    /// Joins the origin to each pair of neighbouring points, with no triangle from the last point
    /// back to the first. Four points give three triangles; fewer than two give an empty batch.
    /// </summary>
    static void Fan(in Pen pen, Vector3 origin, Points points)
    {
        pen.Begin(Primitive.Triangles);
        for (var i = 1; i < points.Count; i++)
        {
            pen.Vertex(origin);
            pen.Vertex(points[i - 1]);
            pen.Vertex(points[i]);
        }
        Immediate.End();
    }
}
