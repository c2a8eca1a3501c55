using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The places of the floating panels. On each side of the window, earlier ones lie nearer to the edge.</summary>
public enum PanelSlot { Outliner, Statistics, Debug, ChannelBox, ControlPanel, AIPicture }

/// <summary>
/// The window of a floating panel: a plate that docks beside the other open panels and can be dragged away from there. The docked panels
/// of one side shrink together if they would otherwise cover the menus or the middle of the view.
/// </summary>
public sealed class PanelFrame : Component, ISettle
{
    /// <summary>The height of a panel with a top row and a column of nine buttons.</summary>
    public const float FullHeight = 10 * Grid.Step + Grid.Gap;

    // The space that panels leave free, in canvas units.
    const float ToolbarWidth = Grid.Step + Grid.Gap;
    const float LandscapeMiddle = 300;
    const float PortraitMiddle = 200;
    const float LandscapeBar = NewRuruzAdiView.LandscapeRowY + Grid.Cell / 2 + Grid.Gap;
    const float PortraitBar = NewRuruzAdiView.PortraitRowY + Grid.Cell / 2 + Grid.Gap;
    const float UsualMenuHeight = 3 * Grid.Step;   // Panels make way only for more.
    const float ViewCubeHeight = 160;

    static readonly List<PanelFrame> open = [];
    static (float Top, float Bottom) arrangedFor;

    PanelSlot slot;
    bool isDraggedAway;

    /// <summary>The open panel that rides on the bottom menu instead of docking, if any.</summary>
    public static RectNode? BottomBar { get; set; }

    /// <summary>Raised after the panel may have moved.</summary>
    public event Action? Placed;

    /// <summary>The distances to the toolbar and to the right edge of the window, in the panel's units.</summary>
    public (float Left, float Right) RoomBeside =>
        ((Area.Min.X - ToolbarWidth) / Node.LocalScale.X, (((RectNode)Node.Parent!).Size.X - Area.Max.X) / Node.LocalScale.X);

    /// <summary>The open panels.</summary>
    public static IEnumerable<RectNode> Open
    {
        get
        {
            foreach (var frame in open) yield return frame.Node;
            if (BottomBar.Alive()) yield return BottomBar;
        }
    }

    RectNode Node => (RectNode)Transform;
    bool IsOnLeft => slot < PanelSlot.ChannelBox;

    /// <summary>Turns the root of a panel's template into a window of that size, in canvas units.</summary>
    public static void AddTo(RectNode root, PanelSlot slot, float width, float height = FullHeight)
    {
        root.Fix(width, height);
        var frame = root.Add<PanelFrame>(added => added.slot = slot);
        // The plate is a sibling of the controls, so that a drag which starts on one of them does not move the window.
        var plate = root.New("plate").Fill();
        plate.AddImage(Look.Plate, Look.PlateCorner, hitTarget: true);
        var handle = plate.Add<DragHandle>(added => added.Target = root);
        handle.Moved += _ => frame.OnDragged();
        handle.Dropped += Arrange;
    }

    /// <summary>Changes the size of an open window and makes room for it.</summary>
    public void Resize(float width, float height = FullHeight)
    {
        Node.Size = new(width, height);
        if (isDraggedAway) Node.Anchored = KeepInWindow(Node.Anchored);
        Arrange();
    }

    /// <summary>Whether an open panel overlaps the area, given in canvas units from the lower left corner of the window.</summary>
    public static bool Covers(Rect area)
    {
        foreach (var frame in open)
            if (Overlap(area, frame.Node)) return true;
        return BottomBar.Alive() && Overlap(area, BottomBar);
    }

    /// <summary>How far to the right an area is clear of the open panels and menu rows; 0 if the window ends before that.</summary>
    public static float DistancePast(Rect area, float windowWidth)
    {
        var clear = area;
        while (EndOver(clear) is { } end && end > clear.Min.X) clear = clear with { Min = new(end, area.Min.Y) };
        return clear.Max.X <= windowWidth ? clear.Min.X - area.Min.X : 0;
    }

    /// <summary>Where an open panel or menu row that overlaps the area ends at the right.</summary>
    static float? EndOver(Rect area)
    {
        foreach (var frame in open)
            if (Overlap(area, frame.Node)) return frame.Area.Max.X;
        var scale = LayerModel.Canvas.Scale;
        return NewRuruzAdiView.EndOfRowOver(new(area.Min * scale, area.Size * scale)) / scale;
    }

    /// <summary>Whether the area lies in one of the two parts of the window that panels use: beside the toolbar, off the middle.</summary>
    public static bool IsAtSide(Rect area, Vector2 window) =>
        area.Min.X >= window.X / 2 + HalfMiddle(window) || area.Min.X >= ToolbarWidth && area.Max.X <= window.X / 2 - HalfMiddle(window);

    Rect Area => new(Node.Anchored, Node.Size * Node.LocalScale.X);

    static bool Overlap(Rect area, RectNode panel) =>
        area.Intersect(new(panel.Anchored, panel.Size * panel.LocalScale.X)).Size is { X: > 0, Y: > 0 };

    static float HalfMiddle(Vector2 window) => (window.Y > window.X ? PortraitMiddle : LandscapeMiddle) / 2;

    protected override void Created()
    {
        Node.ToFirst();   // Menus and their rows stay in front of the panels.
        this.Listen(MODEL_EVENT.CHANGE_ORIENTATION, _ =>
        {
            isDraggedAway = false;
            if (IsOn) Arrange();
        });
    }

    protected override void TurnedOn()
    {
        open.Add(this);
        Arrange();
    }

    protected override void TurnedOff()
    {
        open.Remove(this);
        Arrange();
    }

    void OnDragged()
    {
        isDraggedAway = true;
        Node.Anchored = KeepInWindow(Node.Anchored);
        Guard.Raise(Placed);
        foreach (var other in open)
            if (other != this && other.Node.Index > Node.Index) other.Node.ToFirst();
    }

    /// <summary>Keeps a dragged panel off the toolbar and the first rows of the menus.</summary>
    Vector2 KeepInWindow(Vector2 place)
    {
        var window = ((RectNode)Node.Parent!).Size;
        var lowest = new Vector2(ToolbarWidth, window.Y > window.X ? PortraitBar : LandscapeBar);
        var highest = window - new Vector2(Grid.Gap, lowest.Y) - Node.Size * Node.LocalScale.X;
        return Vector2.Clamp(place, lowest, Vector2.Max(highest, lowest));
    }

    // The rows of the menus open and close without an event.
    void ISettle.Settle(in Tick frame)
    {
        if (MenuHeights != arrangedFor) Arrange();
    }

    /// <summary>The heights of the open rows beyond the first ones, including the panel that rides on the bottom menu.</summary>
    static (float Top, float Bottom) MenuHeights
    {
        get
        {
            var (top, bottom) = NewRuruzAdiView.OpenRows;
            return ((top - 1) * Grid.Step, (bottom - 1) * Grid.Step + (BottomBar.Alive() ? BottomBar.Size.Y + Grid.Gap : 0));
        }
    }

    static void Arrange()
    {
        arrangedFor = MenuHeights;
        if (open.Count == 0) return;
        var window = ((RectNode)open[0].Node.Parent!).Size;
        var docked = open.Where(static frame => !frame.isDraggedAway).OrderBy(static frame => frame.slot);
        foreach (var side in docked.GroupBy(static frame => frame.IsOnLeft))
        {
            Dock([.. side.Select(static frame => frame.Node)], FreeArea(window, side.Key), side.Key, isColumn: window.Y > window.X);
        }
        foreach (var frame in open)
            if (frame.isDraggedAway) frame.MoveClear();
        foreach (var frame in open) Guard.Raise(frame.Placed);
    }

    /// <summary>Moves a panel that was dragged away by the shortest way off the others, if the window has room for that.</summary>
    void MoveClear()
    {
        if (!IsCovering(Node.Anchored)) return;
        var size = Area.Size + new Vector2(Grid.Gap);
        var places =
            from other in open
            where other != this
            let low = other.Area.Min - size
            let high = other.Area.Max + new Vector2(Grid.Gap)
            from place in new Vector2[] { new(low.X, Area.Min.Y), new(high.X, Area.Min.Y), new(Area.Min.X, low.Y), new(Area.Min.X, high.Y) }
            let reachable = KeepInWindow(place)
            where !IsCovering(reachable)
            orderby Vector2.DistanceSquared(reachable, Node.Anchored)
            select reachable;
        foreach (var nearest in places.Take(1)) Node.Anchored = nearest;
    }

    bool IsCovering(Vector2 place) => open.Exists(other => other != this && Overlap(Area with { Min = place }, other.Node));

    static Rect FreeArea(Vector2 window, bool isLeft)
    {
        var isPortrait = window.Y > window.X;
        var halfMiddle = HalfMiddle(window);
        var bar = isPortrait ? PortraitBar : LandscapeBar;
        var top = window.Y - bar - arrangedFor.Top;
        var bottom = bar + Math.Max(arrangedFor.Bottom, UsualMenuHeight);
        if (isLeft) return Rect.Between(new(ToolbarWidth, bottom), new(window.X / 2 - halfMiddle, top));
        // In landscape the bars end near the middle of the window, and the view cube is at the upper right.
        if (!isPortrait)
        {
            bottom = bar;
            top = window.Y - ViewCubeHeight;
        }
        return Rect.Between(new(window.X / 2 + halfMiddle, bottom), new(window.X - Grid.Gap, top));
    }

    /// <summary>Lines the panels up from the area's upper outer corner, at the largest common scale at which they fit.</summary>
    static void Dock(RectNode[] panels, Rect area, bool isLeft, bool isColumn)
    {
        var scale = ScaleIn(area, panels, isColumn);
        var offset = Vector2.Zero;
        foreach (var panel in panels)
        {
            var size = panel.Size * scale;
            panel.LocalScale = new(scale, scale, 1);
            panel.Anchored = new(isLeft ? area.Min.X + offset.X : area.Max.X - offset.X - size.X, area.Max.Y - offset.Y - size.Y);
            offset += (size + new Vector2(Grid.Gap * scale)) * (isColumn ? Vector2.UnitY : Vector2.UnitX);
        }
    }

    static float ScaleIn(Rect area, RectNode[] panels, bool isColumn)
    {
        var gaps = (panels.Length - 1) * Grid.Gap;
        var width = isColumn ? panels.Max(static panel => panel.Size.X) : panels.Sum(static panel => panel.Size.X) + gaps;
        var height = isColumn ? panels.Sum(static panel => panel.Size.Y) + gaps : panels.Max(static panel => panel.Size.Y);
        return Math.Min(1, Math.Min(area.Size.X / width, area.Size.Y / height));
    }
}
