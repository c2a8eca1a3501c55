/*
 * Captures the planes, corners and enclosing boxes of a camera's view, so that they can be read
 * and tested without the camera. FromCamera fills everything in one go and can be called again to
 * reuse the object; until then the values do not follow the camera. The named properties read the
 * two arrays through VPlane and VPoint, and the CheckAABB overloads share IsWithin.
 */
namespace Zarn;

/// <summary>A snapshot of a camera's viewing volume, in world space. The normals of its planes point inward.</summary>
public sealed class CameraViewVolume
{
    /// <summary>
    /// The order is that in which FillCorners writes: clockwise from the top left, near rectangle
    /// before far. The values index worldPoints, so reordering them would mix up the corners.
    /// </summary>
    public enum VPoint
    {
        NearTopLeft, NearTopRight, NearBottomRight, NearBottomLeft,
        FarTopLeft, FarTopRight, FarBottomRight, FarBottomLeft,
    }

    /// <summary>
    /// Indexes worldPlanes, so the order must match the one in which Camera.FillPlanes writes.
    /// </summary>
    public enum VPlane { Left, Right, Bottom, Top, Near, Far }

    readonly Vector3[] worldPoints = new Vector3[8];
    readonly Plane[] worldPlanes = new Plane[6];

    /// <summary>
    /// Leaves points, planes and sizes at zero until FromCamera is called.
    /// </summary>
    public CameraViewVolume() { }
    public CameraViewVolume(Camera camera) => FromCamera(camera);

    public Plane LeftPlane => worldPlanes[(int)VPlane.Left];
    public Plane RightPlane => worldPlanes[(int)VPlane.Right];
    public Plane BottomPlane => worldPlanes[(int)VPlane.Bottom];
    public Plane TopPlane => worldPlanes[(int)VPlane.Top];
    public Plane NearPlane => worldPlanes[(int)VPlane.Near];
    public Plane FarPlane => worldPlanes[(int)VPlane.Far];
    public Vector3 NearTopLeft => worldPoints[(int)VPoint.NearTopLeft];
    public Vector3 NearTopRight => worldPoints[(int)VPoint.NearTopRight];
    public Vector3 NearBottomRight => worldPoints[(int)VPoint.NearBottomRight];
    public Vector3 NearBottomLeft => worldPoints[(int)VPoint.NearBottomLeft];
    public Vector3 FarTopLeft => worldPoints[(int)VPoint.FarTopLeft];
    public Vector3 FarTopRight => worldPoints[(int)VPoint.FarTopRight];
    public Vector3 FarBottomRight => worldPoints[(int)VPoint.FarBottomRight];
    public Vector3 FarBottomLeft => worldPoints[(int)VPoint.FarBottomLeft];
    public Vector2 NearPlaneSize { get; private set; }
    public Vector2 FarPlaneSize { get; private set; }
    public AABB WorldAABB { get; private set; }
    /// <summary>As wide and high as the far plane over its whole depth.</summary>
    public OBB WorldOBB { get; private set; }

    public static Plane[] GetCameraWorldPlanes(Camera camera) => camera.Planes;

    /// <summary>
    /// Tests against the camera's own planes, not against a snapshot.
    /// </summary>
    public static bool CheckAABB(Camera camera, AABB box) => IsWithin(camera.Planes, box);
    public static bool CheckAABB(Camera camera, AABB box, Plane[] planes) => IsWithin(planes, box);

    /// <summary>True if the box lies inside the volume or crosses it.</summary>
    public bool CheckAABB(AABB box) => IsWithin(worldPlanes, box);

    public List<Vector3> GetNearPlanePoints() => [NearTopLeft, NearTopRight, NearBottomRight, NearBottomLeft];

    public void FromCamera(Camera camera)
    {
        Camera.FillPlanes(camera.WorldToClip, worldPlanes);
        // Not by intersecting the planes: in single precision the far plane is off by metres.
        NearPlaneSize = camera.ViewSizeAt(camera.Near);
        FarPlaneSize = camera.ViewSizeAt(camera.Far);
        camera.FillCorners(camera.Near, NearPlaneSize, worldPoints);
        camera.FillCorners(camera.Far, FarPlaneSize, worldPoints.AsSpan((int)VPoint.FarTopLeft));
        WorldAABB = new(Bounds.Of(worldPoints));
        // Centred halfway between the planes: near 1 and far 101 give a centre 51 ahead and a
        // depth of 100.
        WorldOBB = new(camera.PointAhead((camera.Near + camera.Far) / 2), new Vector3(FarPlaneSize, camera.Far - camera.Near),
            camera.Transform.Rotation);
    }

    /// <summary>
    /// Abs lets a box with negative sizes be tested like its positive counterpart.
    /// </summary>
    static bool IsWithin(Plane[] planes, AABB box) => Bounds.Around(box.Center, box.Size.Abs()).Intersects(planes);
}
