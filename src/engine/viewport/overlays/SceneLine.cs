using System.Numerics;
using Tovix.Platform;
using VuVOD;

namespace Tovix3;

/// <summary>The grid of the 3D view and the gradient behind the scene. The sky pass draws both, for each camera.</summary>
public sealed class SceneLine : Component
{
    const int gridSize = 20;
    const float halfWidth = 0.5f, halfDepth = 0.5f;

    /// <summary>Metres; placing and the gizmo snap to it.</summary>
    public static float _cellSizeX { get; set => Set(ref field, value); } = 0.3f;
    public static float _cellSizeZ { get; set => Set(ref field, value); } = 0.3f;

    readonly Mesh meshX = Quad(Vector3.UnitZ * halfDepth, Vector3.UnitX * halfWidth, Vector3.UnitY);
    readonly Mesh meshY = Quad(Vector3.UnitY * halfDepth, Vector3.UnitX * halfWidth, -Vector3.UnitZ);
    readonly Mesh meshZ = Quad(Vector3.UnitY * halfWidth, Vector3.UnitZ * halfDepth, Vector3.UnitX);
    readonly Mesh meshSk = Quad(Vector3.UnitY * halfDepth, Vector3.UnitX * halfWidth, -Vector3.UnitZ);
    readonly Material matXYZ = new("tovix3/XZGrid_Plane", "grid");
    readonly Material matSk = new("Tovix/Gradient", "background");

    /// <summary>The ground, the upright plane across and the one along the view of the first camera.</summary>
    [Template] public bool showX { get; set => Set(ref field, value); }
    [Template] public bool showY { get; set => Set(ref field, value); }
    [Template] public bool showZ { get; set => Set(ref field, value); }
    /// <summary>The background.</summary>
    [Template] public bool showSk { get; set => Set(ref field, value); }
    /// <summary>Off hides all three planes.</summary>
    [Template] public bool showXYZLine { get; set => Set(ref field, value); } = true;

    [Template] public Vector4 xColor { get; set => Set(ref field, value); } = new Vector4(255, 0, 0, 102) / 255;
    [Template] public Vector4 yColor { get; set => Set(ref field, value); } = new Vector4(255, 184, 0, 102) / 255;
    [Template] public Vector4 zColor { get; set => Set(ref field, value); } = new Vector4(0, 0, 255, 102) / 255;
    [Template] public Vector4 skStartColor { get; set => Set(ref field, value); } = new Vector4(71, 71, 71, 255) / 255;
    [Template] public Vector4 skEndColor { get; set => Set(ref field, value); } = new Vector4(30, 30, 30, 255) / 255;

    /// <summary>What stands in every scene before anything is loaded into it: the ground grid, in a white that is calm on any floor.</summary>
    internal static void BuildScene()
    {
        var item = new SceneObject("SceneLine");
        item.Add<SceneLine>(static lines => (lines.showX, lines.xColor) = (true, new(1, 1, 1, 0.33f)));
        item.Add<AddToRing>();
    }

    protected override void Created() => Transform.LocalScale = new(gridSize);

    /// <summary>The gradient fills the picture of a perspective camera just before its far plane.</summary>
    public void RenderSkyboxObject(CameraFrame frame)
    {
        if (!showSk) return;
        var camera = frame.Camera;
        var size = camera.SizePx;
        var height = 2 * camera.Far * MathF.Tan(camera.FieldOfView / 2 * Maths.Radians);
        var width = height * size.X / size.Y;
        var place = camera.Transform.Position + Vector3.Transform(Vector3.UnitZ, camera.Transform.Rotation) * (camera.Far * 0.98f);

        matSk.Set("_FirstColor", skStartColor);
        matSk.Set("_SecondColor", skEndColor);
        matSk.Set("_GradientOffset", 0f);
        matSk.Set("_FarPlaneHeight", height + 0.01f);
        matSk.Set("_TexBlend", 0f);
        frame.Draw(meshSk, Maths.Compose(place, camera.Transform.Rotation, new(width + 0.01f, height + 0.01f, 1)), matSk);
    }

    public void RenderObject(CameraFrame frame)
    {
        if (!showXYZLine || !IsSeenBy(frame.Camera)) return;
        if (showZ) DrawPlane(frame, meshZ, zColor, Vector3.UnitZ, Vector3.UnitY);
        if (showY) DrawPlane(frame, meshY, yColor, Vector3.UnitX, Vector3.UnitY);
        if (showX) DrawPlane(frame, meshX, xColor, Vector3.UnitX, Vector3.UnitZ);
    }

    // Only the cameras of the view can switch the grid off by its layer: captures take it whenever the current camera shows it.
    static bool IsSeenBy(Camera camera)
    {
        var view = LayerCom.Get;
        var isOfView = camera == view.cameraMain || camera == view.cameraDeputy || camera == view.cameraMini;
        return CameraCom.Get.IsShowGrid && (!isOfView || (camera.Mask >> SceneLayers.Grid & 1) != 0);
    }

    /// <summary>The nearest crossing of two grid lines on the ground.</summary>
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
        frame.Draw(mesh, toWorld, matXYZ);
    }

    static Mesh Quad(Vector3 up, Vector3 right, Vector3 normal) => new("scene plane")
    {
        Positions = [-right - up, -right + up, right + up, right - up],
        Normals = [normal, normal, normal, normal],
        Uv = [new(0, 0), new(0, 1), new(1, 1), new(1, 0)],
        Parts = [new([0, 1, 2, 2, 3, 0])],
    };
}
