namespace Zarn;

/// <summary>The workbench scene that shows every shape and every form of every part, each filled and below that in outline.</summary>
public sealed class ShapeGallery : Component, ILateUpdate
{
    // The wall lies in the XY plane, in metres. A band is a heading, two rows of cells, and their names.
    const int Columns = 14;
    const float RowHeight = 0.95f;
    const float BandHeight = 2.72f;
    const float FullTextPixelsPerMetre = 85;   // in smaller cells the names shrink, or they would overlap
    static readonly Vector2 WallSize = new(Columns + 0.8f, 3 * BandHeight + 1.1f);

    static readonly Quaternion Tilt = Maths.AngleAxis(-28, Vector3.UnitX) * Maths.AngleAxis(32, Vector3.UnitY);

    // Without yellow, which is the colour under the pointer.
    static readonly Vector4[] Palette =
        [new(0.3f, 0.85f, 0.75f, 1), new(0.38f, 0.62f, 1, 1), new(0.75f, 0.52f, 1, 1), new(1, 0.48f, 0.45f, 1)];

    readonly List<(Label Label, Vector3 Position, float SizePx)> labels = [];
    Workbench bench = null!;
    RectNode canvas = null!;
    Vector2 fittedWindowSize;

    internal List<Exhibit> Exhibits { get; } = [];

    public static void Build(Workbench bench)
    {
        bench.HasSceneGizmo = false;   // it would cover a cell
        bench.Add<ShapeGallery>(gallery => gallery.bench = bench);
        bench.Add<Hand>();
    }

    protected override void Created()
    {
        ZarnSceneGrid.Get!.Settings.IsVisible = false;
        ZarnCameraBackground.Get!.Settings.FirstColor = new(0.16f, 0.17f, 0.2f, 1);
        canvas = (RectNode)RectNode.Make("names", Transform).Add<Canvas>().Transform;

        // A long lens, so that the outer cells are seen from nearly the same side as the inner ones.
        bench.Camera.FieldOfView = 15;
    }

    // Not earlier: parts size themselves by the focus camera, which the toolkit chooses when it starts.
    protected override void Started()
    {
        AddGroup("Shapes in the world", ShapeExhibits.InWorld, band: 0);
        AddGroup("Shapes on the screen", ShapeExhibits.OnScreen, band: 1);
        AddGroup("Parts on the screen", PartExhibits.OnScreen, band: 1, firstColumn: ShapeExhibits.OnScreen.Length);
        AddGroup("Parts in the world", PartExhibits.InWorld, band: 2);
    }

    void ILateUpdate.LateUpdate(in Frame frame)
    {
        if (fittedWindowSize != Screen.Size) FitToWindow();
        foreach (var (label, position, _) in labels)
        {
            var pixel = bench.Camera.ToPixel(position);
            label.Object.Active = pixel.Z > 0;
            label.Node.AnchorMin = label.Node.AnchorMax = Vector2.Round(pixel.AsVector2()) / Screen.Size;
        }
    }

    static Vector4 ColorOf(int column)
    {
        var place = column * (Palette.Length - 1f) / Columns;
        return Vector4.Lerp(Palette[(int)place], Palette[(int)place + 1], place % 1);
    }

    void FitToWindow()
    {
        fittedWindowSize = Screen.Size;
        var pixelsPerMetre = Math.Min(Screen.Size.X / WallSize.X, Screen.Size.Y / WallSize.Y);
        var middle = new Vector3((Columns - 1) / 2f, 0.6f - 1.5f * BandHeight, 0);
        bench.LookFrom(middle - Vector3.UnitZ * bench.Camera.GetFrustumDistanceFromHeight(Screen.Size.Y / pixelsPerMetre), middle);
        foreach (var (label, _, sizePx) in labels) label.Size = sizePx * Math.Min(pixelsPerMetre / FullTextPixelsPerMetre, 1);
    }

    void AddGroup(string heading, (string Name, Action<Exhibit> Build)[] kinds, int band, int firstColumn = 0)
    {
        var top = -band * BandHeight;
        AddLabel(heading, new(firstColumn - 0.38f, top + 0.62f, 0), isHeading: true);
        for (var i = 0; i < kinds.Length; i++)
        {
            var column = firstColumn + i;
            AddLabel(kinds[i].Name, new(column, top - RowHeight - 0.56f, 0), isHeading: false);
            for (var row = 0; row < 2; row++)
            {
                var exhibit = new Exhibit { Group = heading, Name = kinds[i].Name, IsWire = row == 1, Color = ColorOf(column) };
                var gizmo = ZarnGizmosEngine.Get!.CreateGizmo();
                gizmo.Transform.Position3D = new(column, top - row * RowHeight, 0);
                gizmo.Transform.Rotation3D = Tilt;
                gizmo.AddBehaviour(exhibit);
                kinds[i].Build(exhibit);
                Exhibits.Add(exhibit);
            }
        }
    }

    void AddLabel(string text, Vector3 position, bool isHeading)
    {
        var node = canvas.New(text).Fix(200, 22);
        node.Pivot = new(isHeading ? 0 : 0.5f, 0.5f);
        var label = node.Add<Label>();
        label.Text = text;
        label.Align = isHeading ? Align.Left : Align.Middle;
        label.Color = new(1, 1, 1, isHeading ? 0.9f : 0.55f);
        labels.Add((label, position, SizePx: isHeading ? 15 : 12));
    }
}
