using System.Numerics;
using Tovix.Platform;
using VuVOD;

namespace Tovix3;

/// <summary>The grid of the 3D view and the background gradient. The sky pass draws both for each camera.</summary>
public sealed class SceneLine : Component
{
    const int gridSize = 20;
    const float halfWidth = 0.5f;
    const float halfDepth = 0.5f;
    const float GroundSink = 0.02f;   // metres; a floor hides the ground grid, even in the joints of its paving

    /// <summary>The cell size in metres. Object placement and the gizmo snap to it.</summary>
    public static float _cellSizeX { get; set => Set(ref field, value); } = 0.3f;
    public static float _cellSizeZ { get; set => Set(ref field, value); } = 0.3f;

    readonly HashSet<Camera> _skIgnoreCameras = [];
    readonly Mesh meshX = Quad(Vector3.UnitZ * halfDepth, Vector3.UnitX * halfWidth, Vector3.UnitY);
    readonly Mesh meshY = Quad(Vector3.UnitY * halfDepth, Vector3.UnitX * halfWidth, -Vector3.UnitZ);
    readonly Mesh meshZ = Quad(Vector3.UnitY * halfWidth, Vector3.UnitZ * halfDepth, Vector3.UnitX);
    readonly Mesh meshSk = Quad(Vector3.UnitY * halfDepth, Vector3.UnitX * halfWidth, -Vector3.UnitZ);
    readonly Material matXYZ = new("tovix3/XZGrid_Plane", "grid");
    readonly Material matSk = new("Tovix/Gradient", "background");

    /// <summary>Which planes are drawn: showX is the ground (XZ), showY the XY plane, and showZ the YZ plane.</summary>
    [Template] public bool showX { get; set => Set(ref field, value); }
    [Template] public bool showY { get; set => Set(ref field, value); }
    [Template] public bool showZ { get; set => Set(ref field, value); }
    /// <summary>Whether the background gradient is drawn.</summary>
    [Template] public bool showSk { get; set => Set(ref field, value); }
    /// <summary>False hides all three planes.</summary>
    [Template] public bool showXYZLine { get; set => Set(ref field, value); } = true;

    [Template] public Vector4 xColor { get; set => Set(ref field, value); } = new Vector4(255, 0, 0, 102) / 255;
    [Template] public Vector4 yColor { get; set => Set(ref field, value); } = new Vector4(255, 184, 0, 102) / 255;
    [Template] public Vector4 zColor { get; set => Set(ref field, value); } = new Vector4(0, 0, 255, 102) / 255;
    [Template] public Vector4 skStartColor { get; set => Set(ref field, value); } = new Vector4(71, 71, 71, 255) / 255;
    [Template] public Vector4 skEndColor { get; set => Set(ref field, value); } = new Vector4(30, 30, 30, 255) / 255;

    /// <summary>Builds the default scene, which holds only the ground grid in a translucent white.</summary>
    internal static void BuildScene()
    {
        var item = new SceneObject("SceneLine");
        item.Add<SceneLine>(static lines =>
        {
            lines.showX = true;
            lines.xColor = new(1, 1, 1, 0.33f);
        });
        item.Add<AddToRing>();
    }

    protected override void Created() => Transform.LocalScale = new(gridSize);

    /// <summary>Keeps the gradient out of a camera's picture.</summary>
    public void AddSkIgnoreCamera(Camera camera) => _skIgnoreCameras.Add(camera);

    /// <summary>Draws the gradient on a quad that fills a perspective camera's view, just in front of its far plane.</summary>
    public void RenderSkyboxObject(CameraFrame frame)
    {
        if (!showSk || _skIgnoreCameras.Contains(frame.Camera)) return;
        var camera = frame.Camera;
        var width = Zarn.CameraEx.GetFrustumWidthFromDistance(camera, camera.Far);
        var height = Zarn.CameraEx.GetFrustumHeightFromDistance(camera, camera.Far);
        var position = camera.Transform.Position + Vector3.Transform(Vector3.UnitZ, camera.Transform.Rotation) * (camera.Far * 0.98f);

        matSk.Set("_FirstColor", skStartColor);
        matSk.Set("_SecondColor", skEndColor);
        matSk.Set("_GradientOffset", 0f);
        matSk.Set("_FarPlaneHeight", height + 0.01f);
        matSk.Set("_TexBlend", 0f);
        frame.Draw(meshSk, Maths.Compose(position, camera.Transform.Rotation, new(width + 0.01f, height + 0.01f, 1)), matSk);
    }

    public void RenderObject(CameraFrame frame)
    {
        if (!showXYZLine || !IsVisibleTo(frame.Camera)) return;
        if (showZ) DrawPlane(frame, meshZ, zColor, Vector3.UnitZ, Vector3.UnitY);
        if (showY) DrawPlane(frame, meshY, yColor, Vector3.UnitX, Vector3.UnitY);
        if (showX) DrawPlane(frame, meshX, xColor, Vector3.UnitX, Vector3.UnitZ);
    }

    // Only the viewport's cameras hide the grid through their layer mask. Captures show it whenever the current camera does.
    static bool IsVisibleTo(Camera camera)
    {
        var view = LayerCom.Get;
        var isViewportCamera = camera == view.cameraMain || camera == view.cameraDeputy || camera == view.cameraMini;
        return view.CameraOf(camera) is { cameraNode.IsShowGrid: true }
            && (!isViewportCamera || (camera.Mask >> SceneLayers.Grid & 1) != 0);
    }

    /// <summary>The nearest grid intersection on the ground.</summary>
    public static Vector3 GetGridPosByInputCameraRay(Vector3 point) => new(Snap(point.X), 0, Snap(point.Z));

    static void Set<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value)) return;
        field = value;
        SkyPaintingRenderFeature.Invalidate();
    }

    static float Snap(float value) => MathF.Round(value / _cellSizeX) * _cellSizeX;

    void DrawPlane(CameraFrame frame, Mesh mesh, Vector4 color, Vector3 right, Vector3 look)
    {
        var toWorld = Transform.LocalToWorld;
        matXYZ.Set("_TransformMatrix", toWorld);
        matXYZ.Set("_CellSizeX", _cellSizeX);
        matXYZ.Set("_CellSizeZ", _cellSizeZ);
        matXYZ.Set("_GridOrigin", Vector4.Zero);
        matXYZ.Set("_GridRight", new Vector4(right, 0));
        matXYZ.Set("_GridLook", new Vector4(look, 0));
        matXYZ.Set("_LineColor", color);
        matXYZ.Set("_FloorColor", showSk ? skEndColor : default);
        matXYZ.Set("_Sink", mesh == meshX ? GroundSink : 0);
        if (mesh == meshX) frame.DrawOnGround(mesh, toWorld, matXYZ);
        else frame.Draw(mesh, toWorld, matXYZ);
    }

    static Mesh Quad(Vector3 up, Vector3 right, Vector3 normal) => new("scene plane")
    {
        Positions = [-right - up, -right + up, right + up, right - up],
        Normals = [normal, normal, normal, normal],
        Uv = [new(0, 0), new(0, 1), new(1, 1), new(1, 0)],
        Parts = [new([0, 1, 2, 2, 3, 0])],
    };
}
