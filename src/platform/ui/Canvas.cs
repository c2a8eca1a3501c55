using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// The root of an interface. World units below it are pixels of the window, from its lower left corner, y up; the nodes
/// themselves count in units, <see cref="Scale"/> pixels each.
/// </summary>
public sealed class Canvas : Component
{
    static readonly List<Canvas> all = [];
    static Vector2 windowPx;

    static Canvas() => Drawing.Sheets = new SheetPainter();

    readonly List<Graphic> graphics = [];
    long walkedAt;

    /// <summary>The size in units that the interface is drawn for, upright; null: one unit is one pixel.</summary>
    [Template] public Vector2? Reference { get; set { field = value; Fit(); } }
    /// <summary>Shown in this interface camera's target; null: in the window, above all cameras.</summary>
    [Template] public Camera? Camera { get; set { field = value; PlacesVersion = Changes.Next(); } }
    /// <summary>Higher ones lie above.</summary>
    [Template] public int Order { get; set { field = value; Sort(); } }

    /// <summary>Pixels of the window to a unit.</summary>
    public float Scale { get; private set; } = 1;

    /// <summary>After every change of the window's size; true when it is higher than wide.</summary>
    public event Action<bool>? Resized;

    /// <summary>The change number of the last write that altered where any interface object stands, its order or its activity.</summary>
    internal static long PlacesVersion { get; set; }

    /// <summary>Those switched on, lowest first.</summary>
    internal static IReadOnlyList<Canvas> All => all;
    internal static Vector2 WindowPx => windowPx;

    internal Sheets Sheets { get; } = new();

    /// <summary>An object that holds a canvas and nothing else yet.</summary>
    public static Canvas Make(string name, Action<Canvas>? set = null) => RectNode.Make(name).Add(set);

    protected override void TurnedOn()
    {
        all.Add(this);
        Sort();
        Fit();
    }

    protected override void TurnedOff()
    {
        all.Remove(this);
        PlacesVersion = Changes.Next();
        Sheets.Clear();
    }

    /// <summary>At the start of the interface step.</summary>
    internal static void Follow(Vector2 windowPx)
    {
        if (Canvas.windowPx == windowPx) return;
        Canvas.windowPx = windowPx;
        foreach (var canvas in all.ToArray())
        {
            canvas.Fit();
            Listeners.Call(canvas.Resized, windowPx.Y > windowPx.X);
        }
    }

    /// <summary>How many pixels a unit has, for an interface drawn for an upright reference.</summary>
    public static float ScaleFor(Vector2 reference, Vector2 windowPx)
    {
        if (windowPx.Y <= windowPx.X) reference = new(reference.Y, reference.X);
        return 0.65f * windowPx.X / reference.X + 0.35f * windowPx.Y / reference.Y;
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

    /// <summary>All active graphics in painting order, with their places up to date.</summary>
    internal List<Graphic> Graphics
    {
        get
        {
            if (walkedAt == PlacesVersion) return graphics;
            graphics.Clear();
            Walk(Transform, new(Vector2.Zero, windowPx), default);
            walkedAt = PlacesVersion;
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
                if (!whole && !graphic.Blank) (snap, whole) = (snap.Whole(node, box), true);
                graphic.Showing.Move(snap.Apply(box), clip);
                graphics.Add(graphic);
            }
            if (node.Clips) clip = clip.Intersect(snap.Apply(box));
        }
        foreach (var child in at.Children) Walk(child, clip, snap);
    }
}
