using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// The transform of every interface object: a rectangle, placed by anchors in that of its parent. Only anchors, pivot,
/// <see cref="Anchored"/> and <see cref="SizeDelta"/> are stored; all else is derived and right at once after a write.
/// </summary>
public sealed class RectNode : Transform
{
    static readonly Vector2 Half = new(0.5f);
    Vector2 anchorMin = Half, anchorMax = Half, pivot = Half, anchored, sizeDelta;
    bool clips;

    // Derived, valid while boxAt equals Version.
    Rect box;
    long boxAt;

    /// <summary>A tree of its own, or a child.</summary>
    public static RectNode Make(string name, Transform? parent = null, bool active = true)
    {
        var node = new RectNode();
        _ = new SceneObject(name, node, parent, active);
        return node;
    }

    [Template] public Vector2 AnchorMin { get => anchorMin; set => Write(ref anchorMin, value, resizes: true); }
    [Template] public Vector2 AnchorMax { get => anchorMax; set => Write(ref anchorMax, value, resizes: true); }
    [Template] public Vector2 Pivot { get => pivot; set => Write(ref pivot, value); }
    /// <summary>The pivot's way from its anchor, in units.</summary>
    [Template] public Vector2 Anchored { get => anchored; set => Write(ref anchored, value); }
    /// <summary>The size beyond what the anchors span.</summary>
    [Template] public Vector2 SizeDelta { get => sizeDelta; set => Write(ref sizeDelta, value, resizes: true); }

    /// <summary>Whatever stands below it is seen and hit only inside its box.</summary>
    [Template]
    public bool Clips
    {
        get => clips;
        set { if (clips != value) { clips = value; Touch(); } }
    }

    /// <summary>From the lower left anchor to the lower left corner; writing it leaves the other corner.</summary>
    public Vector2 InsetLow
    {
        get => anchored - sizeDelta * pivot;
        set => Span(value, InsetHigh);
    }

    /// <summary>From the upper right anchor to the upper right corner; writing it leaves the other corner.</summary>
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

    /// <summary>The own rectangle, seen from the own pivot.</summary>
    public Rect Box
    {
        get
        {
            var now = Version;
            if (boxAt == now) return box;
            boxAt = now;
            var size = (anchorMax - anchorMin) * ParentBox.Size + sizeDelta;
            return box = new(-pivot * size, size);
        }
    }

    /// <summary>The middle of the box, in the world.</summary>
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

    /// <summary>A size of its own, with anchors and pivot at the lower left.</summary>
    public RectNode Fix(float width, float height)
    {
        AnchorMin = AnchorMax = Pivot = Vector2.Zero;
        SizeDelta = new(width, height);
        return this;
    }

    /// <summary>As large as the parent, but for an edge.</summary>
    public RectNode Fill(float inset = 0)
    {
        (AnchorMin, AnchorMax) = (Vector2.Zero, Vector2.One);
        Span(new(inset), new(-inset));
        return this;
    }

    public void ToFirst() => Index = 0;
    public void ToLast() => Index = int.MaxValue;

    /// <summary>The rectangle round the box in the world, which is pixels of the window.</summary>
    internal Rect WorldBox
    {
        get
        {
            var (own, toWorld) = (Box, LocalToWorld);
            var a = Vector2.Transform(own.Min, toWorld);
            var b = Vector2.Transform(own.Max, toWorld);
            if (toWorld is { M12: 0, M21: 0 }) return Rect.Between(a, b);
            var c = Vector2.Transform(new Vector2(own.Min.X, own.Max.Y), toWorld);
            var d = Vector2.Transform(new Vector2(own.Max.X, own.Min.Y), toWorld);
            return Rect.Between(Vector2.Min(Vector2.Min(a, b), Vector2.Min(c, d)), Vector2.Max(Vector2.Max(a, b), Vector2.Max(c, d)));
        }
    }

    /// <summary>Whether a pixel of the window lies in the box, turned or not.</summary>
    internal bool Holds(Vector2 pixel)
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

    /// <summary>The stack that places this node's children, if any; it sets this itself.</summary>
    internal Stack? Stack { get; set; }

    // A stack aligns by its own size, and what is stretched changes with its parent.
    void Resized()
    {
        Layout.Mark(Stack);
        foreach (var child in Children)
            if (child is RectNode node && node.anchorMin != node.anchorMax) node.Resized();
    }

    protected override void Touch()
    {
        base.Touch();
        Canvas.PlacesVersion = Changes.Latest;
        Layout.Mark((Parent as RectNode)?.Stack);
    }

    protected override void ChildrenChanged()
    {
        Canvas.PlacesVersion = Changes.Next();
        Layout.Mark(Stack);
    }

    protected override void TurnedOn() => Layout.Mark((Parent as RectNode)?.Stack);
    protected override void TurnedOff() => Layout.Mark((Parent as RectNode)?.Stack);
}
