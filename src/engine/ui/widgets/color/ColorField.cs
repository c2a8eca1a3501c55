using System.Numerics;
using Tovix.Platform;

namespace ColorUiTools;

/// <summary>An area of colours with a ring at the chosen one.</summary>
public sealed class ColorField : Component, IPointerDown, IDrag
{
    const float RingSize = 28, RimWidth = 2;

    ColoredTape[] layers = [];
    RectNode ring = null!;
    Image chosen = null!;
    bool keepsFollowing;   // a pointer that leaves the area, along its edge

    /// <summary>The user has moved the ring.</summary>
    public event Action<Vector4>? Picked;

    /// <summary>From the lower left corner, 0 to 1.</summary>
    public Vector2 Spot
    {
        get;
        set
        {
            field = Vector2.Clamp(value, Vector2.Zero, Vector2.One);
            (ring.AnchorMin, ring.AnchorMax) = (field, field);
            Refresh();
        }
    }

    /// <summary>What the layers, the lowest first, show together at the ring.</summary>
    public Vector4 Color { get; private set; }

    /// <summary>A layer has changed.</summary>
    public void Refresh()
    {
        var point = (Spot - new Vector2(0.5f)) * ((RectNode)Transform).Size;
        var mixed = Vector4.Zero;
        foreach (var layer in layers)
            if (layer.Enabled && layer.GetColor(point) is var over) mixed = Vector4.Lerp(mixed, over, over.W);
        chosen.Color = Color = mixed with { W = 1 };
    }

    public static ColorField Make(RectNode node, bool keepsFollowing, params ColoredTape[] layers)
    {
        node.Add<Image>(i => (i.Color, i.HitTarget) = (default, true));
        var (ring, chosen) = Ring(node, RingSize);
        return node.Add<ColorField>(f => (f.layers, f.ring, f.chosen, f.keepsFollowing) = (layers, ring, chosen, keepsFollowing));
    }

    /// <summary>White between dark rims is seen on every colour.</summary>
    internal static (RectNode Ring, Image Inside) Ring(RectNode parent, float size)
    {
        var ring = parent.New("ColorNonius");
        ring.Size = new(size, size);
        ring.Add<Image>(i => (i.Color, i.Corner) = (Look.Black, size / 2));
        ring.New("rim").Fill(RimWidth).Add<Image>(i => i.Corner = size / 2 - RimWidth);
        return (ring, ring.New("inside").Fill(3 * RimWidth).Add<Image>(i => i.Corner = size / 2 - 3 * RimWidth));
    }

    void IPointerDown.PointerDown(PointerEvent e)
    {
        e.DragAtOnce();
        e.KeepDrag();
        Follow(e);
    }

    void IDrag.Drag(PointerEvent e) => Follow(e);

    void Follow(PointerEvent e)
    {
        var node = (RectNode)Transform;
        var local = node.ToLocal(new(e.Position, 0));
        var spot = (new Vector2(local.X, local.Y) - node.Box.Min) / node.Size;
        if (!keepsFollowing && (spot.X is <= 0 or >= 1 || spot.Y is <= 0 or >= 1)) return;
        Spot = spot;
        Picked?.Invoke(Color);
    }
}
