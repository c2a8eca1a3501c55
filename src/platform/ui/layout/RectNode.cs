using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// The transform of a UI object: a rectangle anchored in its parent's rectangle. Only the anchors, the pivot,
/// <see cref="Anchored"/> and <see cref="SizeDelta"/> are stored; everything else is derived on demand and is never stale.
/// </summary>
public sealed class RectNode : Transform
{
    static readonly Vector2 half = new(0.5f);
    Vector2 anchorMin = half;
    Vector2 anchorMax = half;
    Vector2 pivot = half;
    Vector2 anchored;
    Vector2 sizeDelta;
    bool clips;

    // Cached; valid while boxVersion equals Version.
    Rect box;
    long boxVersion;

    /// <summary>Creates an object with a rect node, as a root or under a parent.</summary>
    public static RectNode Make(string name, Transform? parent = null, bool active = true)
    {
        var node = new RectNode();
        _ = new SceneObject(name, node, parent, active);
        return node;
    }

    [Template] public Vector2 AnchorMin { get => anchorMin; set => Write(ref anchorMin, value, resizes: true); }
    [Template] public Vector2 AnchorMax { get => anchorMax; set => Write(ref anchorMax, value, resizes: true); }
    [Template] public Vector2 Pivot { get => pivot; set => Write(ref pivot, value); }
    /// <summary>The pivot's offset from its anchor point, in canvas units.</summary>
    [Template] public Vector2 Anchored { get => anchored; set => Write(ref anchored, value); }
    /// <summary>The size minus the distance between the anchors.</summary>
    [Template] public Vector2 SizeDelta { get => sizeDelta; set => Write(ref sizeDelta, value, resizes: true); }

    /// <summary>Whether descendants are clipped to this rectangle, for both painting and hit testing.</summary>
    [Template]
    public bool Clips
    {
        get => clips;
        set
        {
            if (clips != value)
            {
                clips = value;
                Touch();
            }
        }
    }

    /// <summary>The lower left corner's offset from the lower left anchor. Setting it keeps the opposite corner in place.</summary>
    public Vector2 InsetLow
    {
        get => anchored - sizeDelta * pivot;
        set => Span(value, InsetHigh);
    }

    /// <summary>The upper right corner's offset from the upper right anchor. Setting it keeps the opposite corner in place.</summary>
    public Vector2 InsetHigh
    {
        get => anchored + sizeDelta * (Vector2.One - pivot);
        set => Span(InsetLow, value);
    }

    public Vector2 Size
    {
        get => Box.Size;
        set => SizeDelta = value - (anchorMax - anchorMin) * ParentBox.Size;
    }

    /// <summary>The rectangle in local space, whose origin is the pivot.</summary>
    public Rect Box
    {
        get
        {
            var now = Version;
            if (boxVersion == now) return box;
            boxVersion = now;
            var size = (anchorMax - anchorMin) * ParentBox.Size + sizeDelta;
            return box = new(-pivot * size, size);
        }
    }

    /// <summary>The centre of the rectangle in world space.</summary>
    public Vector3 Centre => ToWorld(new(Box.Center, 0));

    public override Vector3 LocalPosition
    {
        get => new(AnchorPoint + anchored, base.LocalPosition.Z);
        set
        {
            base.LocalPosition = new(0, 0, value.Z);
            Anchored = new Vector2(value.X, value.Y) - AnchorPoint;
        }
    }

    public RectNode New(string name) => Make(name, this);

    /// <summary>Sets a fixed size, with the anchors and the pivot at the lower left.</summary>
    public RectNode Fix(float width, float height)
    {
        AnchorMin = AnchorMax = Pivot = Vector2.Zero;
        SizeDelta = new(width, height);
        return this;
    }

    /// <summary>Stretches the node over its parent, leaving a margin.</summary>
    public RectNode Fill(float inset = 0)
    {
        AnchorMin = Vector2.Zero;
        AnchorMax = Vector2.One;
        Span(new(inset), new(-inset));
        return this;
    }

    public void ToFirst() => Index = 0;
    public void ToLast() => Index = int.MaxValue;

    /// <summary>The axis-aligned bounds in world space, which is window pixels.</summary>
    internal Rect WorldBox
    {
        get
        {
            var own = Box;
            var toWorld = LocalToWorld;
            var a = Vector2.Transform(own.Min, toWorld);
            var b = Vector2.Transform(own.Max, toWorld);
            if (toWorld is { M12: 0, M21: 0 }) return Rect.Between(a, b);
            var c = Vector2.Transform(new Vector2(own.Min.X, own.Max.Y), toWorld);
            var d = Vector2.Transform(new Vector2(own.Max.X, own.Min.Y), toWorld);
            return Rect.Between(Vector2.Min(Vector2.Min(a, b), Vector2.Min(c, d)), Vector2.Max(Vector2.Max(a, b), Vector2.Max(c, d)));
        }
    }

    /// <summary>Whether a window pixel is inside the rectangle, taking rotation into account.</summary>
    internal bool ContainsPixel(Vector2 pixel)
    {
        var local = ToLocal(new(pixel, 0));
        return Box.Contains(new(local.X, local.Y));
    }

    Rect ParentBox => Parent is RectNode parent ? parent.Box : default;

    Vector2 AnchorPoint
    {
        get
        {
            var parent = ParentBox;
            return parent.Min + parent.Size * (anchorMin + (anchorMax - anchorMin) * pivot);
        }
    }

    void Span(Vector2 low, Vector2 high)
    {
        SizeDelta = high - low;
        Anchored = low + sizeDelta * pivot;
    }

    void Write(ref Vector2 field, Vector2 value, bool resizes = false)
    {
        if (field == value) return;
        field = value;
        Touch();
        if (resizes) Resized();
    }

    /// <summary>The enabled stack that lays out this node's children, if any. Set by the stack.</summary>
    internal Stack? Stack { get; set; }

    /// <summary>The enabled canvas whose root this node is, if any. Set by the canvas.</summary>
    internal Canvas? Canvas { get; set; }

    // A stack's alignment depends on its size, and stretched children resize with their parent.
    void Resized()
    {
        Layout.Mark(Stack);
        foreach (var child in Children)
            if (child is RectNode node && node.anchorMin != node.anchorMax) node.Resized();
    }

    protected override void Touch()
    {
        base.Touch();
        Canvas.InvalidatePlacement(this);
        Layout.Mark((Parent as RectNode)?.Stack);
    }

    protected override void ChildrenChanged()
    {
        Canvas.InvalidatePlacement(this);
        Layout.Mark(Stack);
    }

    protected override void TurnedOn() => Layout.Mark((Parent as RectNode)?.Stack);
    protected override void TurnedOff() => Layout.Mark((Parent as RectNode)?.Stack);
}
