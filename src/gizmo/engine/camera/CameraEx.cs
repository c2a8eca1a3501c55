namespace Zarn;

/// <summary>Measurements of a camera's view. The frustum sizes use the perspective formulas, whatever the camera's projection.</summary>
public static partial class CameraEx
{
    const float OrthoZoomScale = 0.071f;
    const float PerspectiveZoomScale = 0.046f * 90;

    public static bool IsCurrent(this Camera camera) => Camera.Current == camera;

    public static float GetFrustumHeightFromDistance(this Camera camera, float distance) => 2 * distance * camera.TanHalfFov();
    public static float GetFrustumDistanceFromHeight(this Camera camera, float height) => height / 2 / camera.TanHalfFov();

    public static float GetFrustumWidthFromDistance(this Camera camera, float distance) =>
        camera.GetFrustumHeightFromDistance(distance) * camera.Aspect();

    public static float GetFOVFromDistanceAndHeight(this Camera camera, float frustumHeight, float distance) =>
        2 * MathF.Atan2(frustumHeight / 2, distance) * Maths.Degrees;

    public static Vector3 GetFarMidPoint(this Camera camera) => camera.PointAhead(camera.Far);
    public static Vector3 GetFarMidOrthoTop(this Camera camera) => camera.GetFarMidPoint() + camera.Transform.Up * camera.HalfHeight;

    /// <summary>The field of view at which the far plane is as high as the orthographic view, in degrees.</summary>
    public static float GetOrthoFOV(this Camera camera) => camera.GetFOVFromDistanceAndHeight(2 * Math.Abs(camera.HalfHeight), camera.Far);

    public static Plane GetNearPlaneForward(this Camera camera) =>
        PlaneEx.FromNormalAndPoint(camera.Transform.Forward, camera.PointAhead(camera.Near));

    public static bool IsPointInFrontNearPlane(this Camera camera, Vector3 point) => camera.GetPointZDistance(point) > camera.Near;

    public static bool IsPointFacingCamera(this Camera camera, Vector3 point, Vector3 pointNormal) =>
        Vector3.Dot(pointNormal, camera.Orthographic ? camera.Transform.Forward : point - camera.Transform.Position) < 0;

    /// <summary>The depth of a point along the view axis.</summary>
    public static float GetPointZDistance(this Camera camera, Vector3 point) =>
        Vector3.Dot(point - camera.Transform.Position, camera.Transform.Forward);

    /// <summary>The scale that keeps something at a constant size on screen. It is negative behind a perspective camera.</summary>
    public static float EstimateZoomFactor(this Camera camera, Vector3 position) => camera.ZoomFactorAt(camera.GetPointZDistance(position));

    /// <summary>Like <see cref="EstimateZoomFactor"/>, but by distance instead of depth, so turning the camera has no effect.</summary>
    public static float EstimateZoomFactorSpherical(this Camera camera, Vector3 position) =>
        camera.ZoomFactorAt(Vector3.Distance(position, camera.Transform.Position));

    public static float ScreenToEstimatedWorldSize(this Camera camera, Vector3 position, float sizePx) =>
        camera.ViewSizeAt(camera.GetPointZDistance(position)).Y / camera.HeightPx() * sizePx;

    public static List<Vector2> ConvertWorldToScreenPoints(this Camera camera, List<Vector3> worldPoints) =>
        worldPoints.ConvertAll(point => camera.ToPixel(point).AsVector2());

    /// <summary>How far from a pixel a world point appears, in pixels.</summary>
    internal static float PixelDistance(this Camera camera, Vector3 point, Vector2 pixel) =>
        Vector2.Distance(camera.ToPixel(point).AsVector2(), pixel);

    /// <summary>The width and height of the view at a depth, for the camera's actual projection.</summary>
    internal static Vector2 ViewSizeAt(this Camera camera, float depth) =>
        camera.Orthographic ? camera.OrthoSize() : camera.FrustumSizeAt(depth);

    /// <summary>Writes the corners of a rectangle across the view axis, clockwise from the top left.</summary>
    internal static void FillCorners(this Camera camera, float depth, Vector2 size, Span<Vector3> corners)
    {
        var center = camera.PointAhead(depth);
        var right = camera.Transform.Right * (size.X / 2);
        var up = camera.Transform.Up * (size.Y / 2);
        corners[0] = center - right + up;
        corners[1] = center + right + up;
        corners[2] = center + right - up;
        corners[3] = center - right - up;
    }

    internal static Vector3 PointAhead(this Camera camera, float depth) => camera.Transform.Position + camera.Transform.Forward * depth;

    internal static Vector2 FrustumSizeAt(this Camera camera, float depth) =>
        new Vector2(camera.Aspect(), 1) * camera.GetFrustumHeightFromDistance(depth);

    static float ZoomFactorAt(this Camera camera, float distance) => camera.Orthographic
        ? 2 * camera.HalfHeight / (camera.HeightPx() * OrthoZoomScale)
        : distance * camera.FieldOfView / (camera.HeightPx() * PerspectiveZoomScale);

    static Vector2 OrthoSize(this Camera camera) => new Vector2(camera.Aspect(), 1) * (2 * camera.HalfHeight);
    static float TanHalfFov(this Camera camera) => MathF.Tan(camera.FieldOfView / 2 * Maths.Radians);
    static float HeightPx(this Camera camera) => Math.Max(camera.SizePx.Y, 1);
    static float Aspect(this Camera camera) => camera.SizePx.X / camera.HeightPx();
}
