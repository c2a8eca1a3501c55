using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// The layers of one canvas, back to front. Consecutive ordinary graphics are painted into one <see cref="Sheet"/>.
/// An image of a render texture is a separate layer, which is composited on the GPU without being painted.
/// </summary>
sealed class Sheets
{
    readonly List<Layer> layers = [];
    readonly List<Sheet> spare = [];
    List<Graphic> shown = [];
    List<Graphic> before = [];
    long arrangedVersion;
    long pass;
    Rect changed;

    /// <summary>Exactly one of the two members is set.</summary>
    public readonly record struct Layer(Sheet? Sheet, Image? Picture);

    public List<Layer> Layers => layers;

    /// <summary>The version of the latest change to the canvas's appearance.</summary>
    public long Version { get; private set; }

    /// <summary>Repaints what has changed and returns its bounds in window pixels.</summary>
    public Rect Paint(Canvas canvas)
    {
        changed = default;
        var graphics = canvas.Graphics;
        if (arrangedVersion != canvas.PlacementVersion)
        {
            Arrange(graphics);
            arrangedVersion = canvas.PlacementVersion;
        }
        foreach (var graphic in shown)
        {
            var placement = graphic.Placement;
            var version = graphic.Version;
            if (placement.PaintedVersion == version) continue;
            Invalidate(placement.Sheet, graphic.ChangeSince(placement.PaintedVersion));
            placement.PaintedVersion = version;
        }
        if (changed.Size != Vector2.Zero) Version = Changes.Latest;
        foreach (var layer in layers) layer.Sheet?.Paint();
        return changed;
    }

    public void Clear()
    {
        foreach (var layer in layers) layer.Sheet?.Dispose();
        foreach (var sheet in spare) sheet.Dispose();
        foreach (var graphic in shown) graphic.Placement.Reset();
        layers.Clear();
        spare.Clear();
        shown.Clear();
        arrangedVersion = 0;
    }

    void Arrange(List<Graphic> graphics)
    {
        pass++;
        (before, shown) = (shown, before);
        shown.Clear();
        foreach (var layer in layers)
            if (layer.Sheet != null) spare.Add(layer.Sheet);
        layers.Clear();
        Sheet? sheet = null;
        foreach (var graphic in graphics)
        {
            if (graphic.Blank || graphic.Placement.Visible.Size is { X: <= 0 } or { Y: <= 0 }) continue;
            if (graphic is Image { Texture: RenderTexture } picture)
            {
                layers.Add(new(null, picture));
                sheet = null;
            }
            else if (sheet == null) layers.Add(new(sheet = TakeSheet(), null));
            sheet?.Graphics.Add(graphic);
            graphic.Placement.Next(pass, sheet);
            shown.Add(graphic);
        }
        foreach (var layer in layers) layer.Sheet?.Fit();
        MarkMoves();
        before.Clear();
    }

    Sheet TakeSheet()
    {
        if (spare.Count == 0) return new();
        var sheet = spare[0];   // Reused in the same order as last time, so it probably holds the same graphics.
        spare.RemoveAt(0);
        sheet.Graphics.Clear();
        return sheet;
    }

    void MarkMoves()
    {
        foreach (var graphic in before)
            if (graphic.Placement.Pass != pass)
            {
                Invalidate(graphic.Placement.PaintedSheet, graphic.Placement.PaintedVisible);
                graphic.Placement.Reset();
            }
        // A graphic has been reordered if it now follows one that used to be painted after it.
        var highest = -1;
        for (var i = 0; i < shown.Count; i++)
        {
            var placement = shown[i].Placement;
            var previousOrder = placement.PaintedOrder;
            if (previousOrder < 0 || previousOrder < highest || placement.Sheet != placement.PaintedSheet
                || placement.Visible != placement.PaintedVisible || placement.Box != placement.PaintedBox)
            {
                if (previousOrder >= 0) Invalidate(placement.PaintedSheet, placement.PaintedVisible);
                Invalidate(placement.Sheet, placement.Visible);
            }
            highest = Math.Max(highest, previousOrder);
            placement.MarkPainted(i);
        }
    }

    void Invalidate(Sheet? sheet, Rect pixels)
    {
        sheet?.Invalidate(pixels);
        changed = changed.Join(pixels);
    }
}
