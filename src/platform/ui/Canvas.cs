using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// The root of a UI tree. Its world space is window pixels, with the origin at the lower left and Y up. Nodes are measured in
/// canvas units of <see cref="Scale"/> pixels each.
/// </summary>
public sealed class Canvas : Component
{
    static readonly List<Canvas> all = [];
    static Vector2 windowPx;

    static Canvas() => Drawing.Sheets = new SheetPainter();

    readonly List<Graphic> graphics = [];
    long graphicsVersion;
    long placementVersion;

    /// <summary>The portrait resolution, in units, that the UI is designed for. If null, one unit is one pixel.</summary>
    [Template]
    public Vector2? Reference
    {
        get;
        set
        {
            field = value;
            Fit();
        }
    }

    /// <summary>The UI camera that draws this canvas. If null, it is drawn directly to the window, over all cameras.</summary>
    [Template]
    public Camera? Camera
    {
        get;
        set
        {
            field = value;
            InvalidatePlacement();
        }
    }

    /// <summary>Canvases with a higher order are drawn on top.</summary>
    [Template]
    public int Order
    {
        get;
        set
        {
            field = value;
            Sort();
        }
    }

    /// <summary>Window pixels per canvas unit.</summary>
    public float Scale { get; private set; } = 1;

    /// <summary>Raised after the window is resized. The argument is true for portrait orientation.</summary>
    public event Action<bool>? Resized;

    /// <summary>The version of the latest change to the position, order or active state of an object on this canvas.</summary>
    internal long PlacementVersion => Math.Max(placementVersion, Transform.Version);

    /// <summary>The same for all UI objects, including those without a canvas.</summary>
    internal static long LatestPlacementVersion { get; private set; }

    /// <summary>The enabled canvases, back to front.</summary>
    internal static List<Canvas> All => all;
    internal static Vector2 WindowPx => windowPx;

    internal Sheets Sheets { get; } = new();

    /// <summary>Creates an object with an empty canvas.</summary>
    public static Canvas Make(string name, Action<Canvas>? set = null) => RectNode.Make(name).Add(set);

    protected override void TurnedOn()
    {
        ((RectNode)Transform).Canvas = this;
        InvalidatePlacement();
        all.Add(this);
        Sort();
        Fit();
    }

    protected override void TurnedOff()
    {
        all.Remove(this);
        ((RectNode)Transform).Canvas = null;
        InvalidatePlacement();
        Sheets.Clear();
    }

    /// <summary>Records that the node has moved, appeared or vanished. Only the canvases that contain it are walked again.</summary>
    internal static void InvalidatePlacement(Transform? node)
    {
        LatestPlacementVersion = Changes.Next();
        for (; node != null; node = node.Parent)
            if (node is RectNode { Canvas: { } canvas }) canvas.placementVersion = LatestPlacementVersion;
    }

    void InvalidatePlacement() => placementVersion = LatestPlacementVersion = Changes.Next();

    /// <summary>Refits all canvases if the window size has changed. Called before UI events are delivered.</summary>
    internal static void Follow(Vector2 windowPx)
    {
        if (Canvas.windowPx == windowPx) return;
        Canvas.windowPx = windowPx;
        foreach (var canvas in all.ToArray())
        {
            canvas.Fit();
            Guard.Raise(canvas.Resized, windowPx.Y > windowPx.X);
        }
    }

    /// <summary>
    /// Pixels per unit for a portrait reference resolution, which is rotated for a landscape window. The reference's short side
    /// always fits into the window, so that nothing is cut off in a very wide or very narrow one.
    /// </summary>
    public static float ScaleFor(Vector2 reference, Vector2 windowPx)
    {
        var largest = Math.Min(windowPx.X, windowPx.Y) / reference.X;
        if (windowPx.Y <= windowPx.X) reference = new(reference.Y, reference.X);
        return Math.Min(0.65f * windowPx.X / reference.X + 0.35f * windowPx.Y / reference.Y, largest);
    }

    void Fit()
    {
        if (Object == null || windowPx.X <= 0 || windowPx.Y <= 0) return;
        Scale = Reference is { } reference ? ScaleFor(reference, windowPx) : 1;
        var root = (RectNode)Transform;
        root.LocalScale = new(Scale, Scale, 1);
        root.Size = windowPx / Scale;
        root.Anchored = windowPx / 2;
    }

    static void Sort() => all.Sort(static (a, b) => a.Order != b.Order ? a.Order.CompareTo(b.Order) : b.Id.CompareTo(a.Id));

    /// <summary>All active graphics in painting order, with up-to-date placements.</summary>
    internal List<Graphic> Graphics
    {
        get
        {
            if (graphicsVersion == PlacementVersion) return graphics;
            graphics.Clear();
            Walk(Transform, new(Vector2.Zero, windowPx), default);
            graphicsVersion = PlacementVersion;
            return graphics;
        }
    }

    void Walk(Transform at, Rect clip, Snap snap)
    {
        if (!at.Object.ActiveInScene) return;
        if (at is RectNode node)
        {
            var box = node.WorldBox;
            snap = snap.For(node);
            var whole = false;
            foreach (var component in at.Object.Components)
            {
                if (component is not Graphic { IsOn: true } graphic) continue;
                if (!whole && !graphic.Blank)
                {
                    snap = snap.RoundToPixels(node, box);
                    whole = true;
                }
                graphic.Placement.Move(snap.Apply(box), clip, graphic.Bleed);
                graphics.Add(graphic);
            }
            if (node.Clips) clip = clip.Intersect(snap.Apply(box));
        }
        foreach (var child in at.Children) Walk(child, clip, snap);
    }
}
