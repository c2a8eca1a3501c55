using System.Numerics;
using Tovix.Platform;

namespace ColorUiTools;

/// <summary>A two-dimensional colour area with a ring that marks the selected colour.</summary>
public sealed class ColorField : Component, IPointerDown, IDrag
{
    const float RingSize = 28;
    const float RimWidth = 2;

    ColoredTape[] layers = [];
    RectNode ring = null!;
    Image chosen = null!;
    bool followsOutside;   // Whether the ring follows along the edge when the pointer leaves the area.

    /// <summary>Raised when the user moves the ring.</summary>
    public event Action<Vector4>? Picked;

    /// <summary>The ring's position, from (0, 0) at the lower left to (1, 1).</summary>
    public Vector2 Spot
    {
        get;
        set
        {
            field = Vector2.Clamp(value, Vector2.Zero, Vector2.One);
            ring.AnchorMin = field;
            ring.AnchorMax = field;
            Refresh();
        }
    }

    /// <summary>The colour under the ring, with all layers blended from bottom to top.</summary>
    public Vector4 Color { get; private set; }

    /// <summary>Moves the ring to the most similar colour of the area, and shows the given one inside it.</summary>
    public void Mark(Vector4 color)
    {
        const int Steps = 200;
        var hsv = Hsv.Of(color);
        var x = hsv.Y > 0 ? hsv.X : 0.5f;   // greys have no hue
        Spot = Enumerable.Range(0, Steps + 1)
            .Select(step => new Vector2(x, (float)step / Steps))
            .MinBy(spot => Vector4.DistanceSquared(CaculateColor(spot), color with { W = 1 }));
        chosen.Color = color with { W = 1 };
    }

    /// <summary>Recomputes the colour. Call it after changing a layer.</summary>
    public void Refresh() => chosen.Color = Color = CaculateColor(Spot);

    Vector4 CaculateColor(Vector2 spot)
    {
        var point = (spot - new Vector2(0.5f)) * ((RectNode)Transform).Size;
        var mixed = Vector4.Zero;
        foreach (var layer in layers)
            if (layer.Enabled && layer.GetColor(point) is var over) mixed = Vector4.Lerp(mixed, over, over.W);
        return mixed with { W = 1 };
    }

    public static ColorField Make(RectNode node, bool followsOutside, params ColoredTape[] layers)
    {
        node.AddImage(Vector4.Zero, hitTarget: true);
        var (ring, chosen) = Ring(node, RingSize);
        return node.Add<ColorField>(f =>
        {
            f.layers = layers;
            f.ring = ring;
            f.chosen = chosen;
            f.followsOutside = followsOutside;
        });
    }

    /// <summary>Creates a white ring with a dark outline, which is visible on any colour.</summary>
    internal static (RectNode Ring, Image Inside) Ring(RectNode parent, float size)
    {
        var ring = parent.New("ColorNonius");
        ring.Size = new(size, size);
        ring.AddImage(Look.Black, size / 2);
        ring.New("rim").Fill(RimWidth).Add<Image>(i => i.Corner = size / 2 - RimWidth);
        return (ring, ring.New("inside").Fill(3 * RimWidth).Add<Image>(i => i.Corner = size / 2 - 3 * RimWidth));
    }

    void IPointerDown.PointerDown(PointerEvent e)
    {
        e.DragAtOnce();
        e.KeepDrag();
        MoveToPointer(e);
    }

    void IDrag.Drag(PointerEvent e) => MoveToPointer(e);

    void MoveToPointer(PointerEvent e)
    {
        var node = (RectNode)Transform;
        var local = node.ToLocal(new(e.Position, 0));
        var spot = (new Vector2(local.X, local.Y) - node.Box.Min) / node.Size;
        if (!followsOutside && !IsInsideArea(spot)) return;
        Spot = spot;
        Picked?.Invoke(Color);
    }

    static bool IsInsideArea(Vector2 spot) => spot is { X: > 0 and < 1, Y: > 0 and < 1 };
}
