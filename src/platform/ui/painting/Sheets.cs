using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// The layers of one canvas, back to front. A run of plain graphics is painted into one <see cref="Sheet"/>; a picture that
/// a camera or a page keeps on the graphics card is a layer of its own and is only laid, never painted.
/// </summary>
sealed class Sheets
{
    readonly List<Layer> layers = [];
    readonly List<Sheet> spare = [];
    List<Graphic> shown = [], before = [];
    long arrangedAt, walk;
    Rect changed;

    /// <summary>One of the two is set.</summary>
    public readonly record struct Layer(Sheet? Sheet, Image? Picture);

    public IReadOnlyList<Layer> Layers => layers;

    /// <summary>The change number of the last change in the canvas's picture.</summary>
    public long Version { get; private set; }

    /// <summary>Paints what has changed; answers where, in pixels of the window.</summary>
    public Rect Paint(Canvas canvas)
    {
        changed = default;
        var graphics = canvas.Graphics;
        if (arrangedAt != Canvas.PlacesVersion)
        {
            Arrange(graphics);
            arrangedAt = Canvas.PlacesVersion;
        }
        foreach (var graphic in shown)
        {
            var place = graphic.Showing;
            var version = graphic.Version;
            if (place.PaintedVersion == version) continue;
            place.PaintedVersion = version;
            Mark(place.Sheet, place.Seen);
        }
        if (changed.Size != Vector2.Zero) Version = Changes.Latest;
        foreach (var layer in layers) layer.Sheet?.Paint();
        return changed;
    }

    public void Clear()
    {
        foreach (var layer in layers) layer.Sheet?.Dispose();
        foreach (var sheet in spare) sheet.Dispose();
        foreach (var graphic in shown) graphic.Showing.Forget();
        layers.Clear();
        spare.Clear();
        shown.Clear();
        arrangedAt = 0;
    }

    void Arrange(List<Graphic> graphics)
    {
        walk++;
        (before, shown) = (shown, before);
        shown.Clear();
        foreach (var layer in layers)
            if (layer.Sheet != null) spare.Add(layer.Sheet);
        layers.Clear();
        Sheet? sheet = null;
        foreach (var graphic in graphics)
        {
            if (graphic.Blank || graphic.Showing.Seen.Size is { X: <= 0 } or { Y: <= 0 }) continue;
            if (graphic is Image { Texture: RenderTexture } picture)
            {
                layers.Add(new(null, picture));
                sheet = null;
            }
            else if (sheet == null) layers.Add(new(sheet = TakeSheet(), null));
            sheet?.Graphics.Add(graphic);
            graphic.Showing.Next(walk, sheet);
            shown.Add(graphic);
        }
        foreach (var layer in layers) layer.Sheet?.Fit();
        MarkMoves();
        before.Clear();
    }

    Sheet TakeSheet()
    {
        if (spare.Count == 0) return new();
        var sheet = spare[0];   // the first of the last time: most likely the one that holds the same graphics
        spare.RemoveAt(0);
        sheet.Graphics.Clear();
        return sheet;
    }

    void MarkMoves()
    {
        foreach (var graphic in before)
            if (graphic.Showing.Walk != walk)
            {
                Mark(graphic.Showing.PaintedSheet, graphic.Showing.PaintedSeen);
                graphic.Showing.Forget();
            }
        // Whoever comes after one that stood behind it before has changed its order.
        var highest = -1;
        for (var i = 0; i < shown.Count; i++)
        {
            var place = shown[i].Showing;
            var was = place.PaintedOrder;
            if (was < 0 || was < highest || place.Sheet != place.PaintedSheet || place.Seen != place.PaintedSeen || place.Box != place.PaintedBox)
            {
                if (was >= 0) Mark(place.PaintedSheet, place.PaintedSeen);
                Mark(place.Sheet, place.Seen);
            }
            highest = Math.Max(highest, was);
            place.Painted(i);
        }
    }

    void Mark(Sheet? sheet, Rect pixels)
    {
        sheet?.Mark(pixels);
        changed = Sheet.Join(changed, pixels);
    }
}
