using System.Numerics;

namespace Tovix.Platform;

/// <summary>A virtualized list of equally sized rows: only the visible rows exist. It has the orientation of its scroll view.</summary>
public sealed class RecyclingList : Component, IAfterLayout
{
    readonly Dictionary<int, RectNode> shown = [];
    readonly System.Collections.Generic.Stack<RectNode> pool = [];
    readonly List<int> leaving = [];

    [Template] public ScrollView? View { get; set; }
    /// <summary>The hidden prototype that is copied for each visible row.</summary>
    [Template] public RectNode? Row { get; set; }
    /// <summary>The gap between rows, in canvas units.</summary>
    [Template] public float Spacing { get; set; }

    [Template]
    public int Count
    {
        get;
        set
        {
            field = Math.Max(0, value);
            Refresh();
        }
    }

    /// <summary>Binds a row to an item index. Called whenever a row is created or reused.</summary>
    public Action<RectNode, int>? Fill { get; set; }

    /// <summary>Rebinds all visible rows.</summary>
    public new void Refresh()
    {
        foreach (var row in shown.Values) Recycle(row);
        shown.Clear();
        if (IsOn) UpdateRows();
    }

    void Recycle(RectNode row)
    {
        row.Object.Active = false;
        pool.Push(row);
    }

    // The rows follow after the layout. They are turned on after the list, and nothing finds an inactive object's controls.
    protected override void TurnedOn()
    {
        if (Row.Alive()) Row.Object.Active = false;   // or an empty list would seem to have one
        Layout.Enter(this);
    }

    protected override void TurnedOff() => Layout.Leave(this);

    void IAfterLayout.AfterLayout() => UpdateRows();

    void UpdateRows()
    {
        if (!Row.Alive() || !View.Alive() || !View.Viewport.Alive() || !View.Content.Alive()) return;
        Row.Object.Active = false;
        var horizontal = View.Horizontal;
        var (rowLength, viewLength) = horizontal ? (Row.Size.X, View.Viewport.Size.X) : (Row.Size.Y, View.Viewport.Size.Y);
        var step = rowLength + Spacing;
        if (step <= 0) return;
        var all = Math.Max(0, Count * step - Spacing);
        View.Content.Size = horizontal ? View.Content.Size with { X = all } : View.Content.Size with { Y = all };
        var first = Math.Max(0, (int)(View.Offset / step));
        var end = Math.Min(Count, (int)MathF.Ceiling((View.Offset + viewLength) / step));
        foreach (var (index, row) in shown)
            if (index < first || index >= end)
            {
                Recycle(row);
                leaving.Add(index);
            }
        foreach (var index in leaving) shown.Remove(index);
        leaving.Clear();
        for (var i = first; i < end; i++)
            if (!shown.ContainsKey(i)) Show(i, horizontal, i * step, View.Content);
    }

    void Show(int index, bool horizontal, float at, RectNode content)
    {
        var row = pool.Count > 0 ? pool.Pop() : (RectNode)Row!.Object.Copy(content).Transform;
        shown[index] = row;
        row.AnchorMin = row.AnchorMax = row.Pivot = horizontal ? Vector2.Zero : Vector2.UnitY;
        row.Anchored = horizontal ? new(at, 0) : new(0, -at);
        row.Object.Active = true;
        try { Fill?.Invoke(row, index); }
        catch (Exception e) { Log.Error($"Row {index} of {this} could not be filled", e); }
    }
}
