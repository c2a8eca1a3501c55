/*
 * Describes an infinite plane by a rotation and an offset along its normal, and draws the part
 * near the camera. Plane, axes and matrix are derived from Settings on each read, so a changed
 * setting takes effect at once and nothing has to be refreshed. Rendering stretches one quad under
 * the camera's view and leaves the lines to the material, in one pass or in two that fade into
 * each other.
 */
namespace Zarn;

/// <summary>The toolkit's ground grid. It can be tilted, raised and lowered. Its owner calls the three system calls.</summary>
public sealed partial class ZarnSceneGrid : Backdrop<ZarnSceneGrid>, IXZGrid
{
    public SceneGridHotkeys Hotkeys { get; } = new();
    public XZGridSettings Settings { get; } = new();
    public XZGridLookAndFeel LookAndFeel { get; } = new();

    public Quaternion Rotation => Maths.FromEuler(Settings.RotationAngles);
    public Vector3 Right => Vector3.UnitX.Rotated(Rotation);
    public Vector3 Look => Vector3.UnitZ.Rotated(Rotation);
    public Vector3 Normal => Vector3.UnitY.Rotated(Rotation);
    public float YOffset { get => Settings.YOffset; set => Settings.YOffset = value; }
    /// <summary>
    /// The plane equation is normal · p + D = 0, so D is the negated offset.
    /// </summary>
    public Plane WorldPlane => new(Normal, -YOffset);
    /// <summary>
    /// Has no scale: cell sizes are applied in grid space by XZGridCell.
    /// </summary>
    public Matrix4x4 WorldMatrix => Maths.Compose(Normal * YOffset, Rotation, Vector3.One);

    public XZGridCell CellFromWorldPoint(Vector3 point) => XZGridCell.FromPoint(point, Settings.CellSizeX, Settings.CellSizeZ, this);
    public bool Raycast(Ray ray, out float t) => WorldPlane.Raycast(ray, out t);
    public void MoveUp() => YOffset += Settings.UpDownStep;
    public void MoveDown() => YOffset -= Settings.UpDownStep;

    private protected override void Render(Camera camera)
    {
        if (!Settings.IsVisible) return;
        var volume = camera.CalculateVolumeAABB();
        // Centers the quad below the view volume and makes it twice the volume's size. It follows
        // the camera, while the grid origin sent below keeps the lines fixed in the world.
        var quadToWorld = Maths.Compose(WorldPlane.ProjectPoint(volume.Center), Rotation, new(2 * volume.Size.X, 1, 2 * volume.Size.Z));
        var material = MaterialPool.Get.XZGrid_Plane;
        material.Set("_CamFarPlaneDist", camera.Far);
        material.Set("_CamWorldPos", new Vector4(camera.Transform.Position, 0));
        material.Set("_GridOrigin", new Vector4(Normal * YOffset, 0));
        material.Set("_GridRight", new Vector4(Right, 0));
        material.Set("_GridLook", new Vector4(Look, 0));
        material.Set("_TransformMatrix", quadToWorld);
        if (!LookAndFeel.UseCellFading)
        {
            DrawLines(cellScale: 1, alpha: 1);
            return;
        }
        var distance = WorldPlane.GetAbsDistanceToPoint(camera.Transform.Position);
        // At distance 50, which has two digits, coarse is 100 and fine is 10. Fine alpha is (100 -
        // 50) / 90, about 0.56, and coarse gets 0.44. Near 100 the fine lines vanish and the
        // hundreds are opaque; at 100 the hundreds become the fine level, still opaque, so the
        // switch does not show.
        var coarse = MathF.Pow(10, MathEx.GetNumDigits((int)distance));
        var fine = coarse / 10;
        var fineAlpha = Math.Clamp((coarse - distance) / (coarse - fine), 0, 1);
        DrawLines(fine, fineAlpha);
        DrawLines(coarse, 1 - fineAlpha);

        void DrawLines(float cellScale, float alpha)
        {
            // At either end of a fade one level is invisible, and its draw is skipped.
            if (alpha == 0) return;
            // Both passes share one material, so size and color are set anew before each draw.
            material.Set("_CellSizeX", Settings.CellSizeX * cellScale);
            material.Set("_CellSizeZ", Settings.CellSizeZ * cellScale);
            material.Set("_LineColor", LookAndFeel.LineColor * new Vector4(1, 1, 1, alpha));
            Immediate.Use(material);
            Immediate.Draw(MeshPool.Get.UnitQuadXZ, quadToWorld);
        }
    }
}
