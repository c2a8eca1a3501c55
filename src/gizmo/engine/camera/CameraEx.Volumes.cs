/*
 * Measures what a camera sees in world space: the outline of a sphere, the box around its view
 * volume, and the objects inside that volume. Both box methods go through BoxAround, which
 * encloses four near and four far corners.
 */
namespace Zarn;

partial class CameraEx
{
    /// <summary>Four points on the outline of a sphere as the camera sees it: left, top, right and bottom.</summary>
    public static List<Vector3> GetVisibleSphereExtents(this Camera camera, Sphere sphere)
    {
        var extents = sphere.GetRightUpExtents(camera.Transform.Right, camera.Transform.Up);
        if (camera.Orthographic) return extents;
        var eye = camera.Transform.Position;
        return extents.ConvertAll(extent =>
        {
            // Takes the point on the sight line to the extent that is nearest to the centre, and
            // pushes it out to the surface. With radius 3 and the centre 4 ahead, an extent 3 to
            // the side becomes a point 2.4 to the side and 1.8 nearer.
            var direction = Maths.Normal(extent - eye);
            var nearest = eye + direction * Math.Clamp(Vector3.Dot(sphere.Center - eye, direction), 0, Vector3.Distance(eye, extent));
            return sphere.Center + Maths.Normal(nearest - sphere.Center) * sphere.Radius;
        });
    }

    public static AABB CalculateVolumeAABB(this Camera camera) =>
        camera.Orthographic ? camera.CalculateOrthoAABB() : camera.CalculateFrustumAABB();

    /// <summary>
    /// Depth 0 with size zero puts all four near corners at the eye, so the box starts there and
    /// not at the near plane.
    /// </summary>
    public static AABB CalculateFrustumAABB(this Camera camera) =>
        camera.BoxAround(0, Vector2.Zero, camera.FrustumSizeAt(camera.Far));

    public static AABB CalculateOrthoAABB(this Camera camera) => camera.BoxAround(camera.Near, camera.OrthoSize(), camera.OrthoSize());

    /// <summary>Replaces the list's contents with the objects whose boxes reach into the volume.</summary>
    public static void GetVisibleObjects(this Camera camera, CameraViewVolume viewVolume, List<SceneObject> result)
    {
        var config = ObjectBounds.DefaultQConfig with { NoVolumeSize = new(1e-5f) };
        result.Clear();
        // WorldOBB is wider than a perspective volume near the eye, so this finds too much. The
        // plane test below removes the excess, and objects without a valid box.
        ZarnScene.Get?.OverlapBox(viewVolume.WorldOBB, result);
        result.RemoveAll(item => ObjectBounds.CalcWorldAABB(item, config) is not { IsValid: true } box || !viewVolume.CheckAABB(box));
    }

    static AABB BoxAround(this Camera camera, float nearDepth, Vector2 nearSize, Vector2 farSize)
    {
        Span<Vector3> corners = stackalloc Vector3[8];
        camera.FillCorners(nearDepth, nearSize, corners);
        camera.FillCorners(camera.Far, farSize, corners[4..]);
        return new(Bounds.Of(corners));
    }
}
