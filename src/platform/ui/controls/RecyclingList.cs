using System.Numerics;

namespace Tovix.Platform;

/// <summary>A long list of equal rows, of which only those in sight exist. Lies or stands as its scroll view does.</summary>
public sealed class RecyclingList : Component, IAfterLayout
{
    readonly Dictionary<int, RectNode> shown = [];
    readonly System.Collections.Generic.Stack<RectNode> spare = [];
    readonly List<int> leaving = [];

    [Template] public ScrollView? View { get; set; }
    /// <summary>Copied for each row in sight; hidden itself.</summary>
    [Template] public RectNode? Row { get; set; }
    /// <summary>Units between rows.</summary>
    [Template] public float Spacing { get; set; }
    [Template] public int Count { get; set { field = Math.Max(0, value); Refresh(); } }

    /// <summary>Writes what the row shows at an index; called anew whenever a row is given another one.</summary>
    public Action<RectNode, int>? Fill { get; set; }

    /// <summary>The rows in sight are filled again.</summary>
    public new void Refresh()
    {
        foreach (var row in shown.Values) Rest(row);
        shown.Clear();
        if (IsOn) Follow();
    }

    void Rest(RectNode row)
    {
        row.Object.Active = false;
        spare.Push(row);
    }

    protected override void TurnedOn()
    {
        Layout.Enter(this);
        Follow();
    }

    protected override void TurnedOff() => Layout.Leave(this);

    void IAfterLayout.AfterLayout() => Follow();

    void Follow()
    {
        if (!Row.Alive() || !View.Alive() || !View.Viewport.Alive() || !View.Content.Alive()) return;
        Row.Object.Active = false;
        var lying = View.Horizontal;
        var (rowLength, viewLength) = lying ? (Row.Size.X, View.Viewport.Size.X) : (Row.Size.Y, View.Viewport.Size.Y);
        var step = rowLength + Spacing;
        if (step <= 0) return;
        var all = Math.Max(0, Count * step - Spacing);
        View.Content.Size = lying ? View.Content.Size with { X = all } : View.Content.Size with { Y = all };
        var first = Math.Max(0, (int)(View.Offset / step));
        var end = Math.Min(Count, (int)MathF.Ceiling((View.Offset + viewLength) / step));
        foreach (var (index, row) in shown)
            if (index < first || index >= end) { Rest(row); leaving.Add(index); }
        foreach (var index in leaving) shown.Remove(index);
        leaving.Clear();
        for (var i = first; i < end; i++)
            if (!shown.ContainsKey(i)) Show(i, lying, i * step, View.Content);
    }

    void Show(int index, bool lying, float at, RectNode content)
    {
        var row = spare.Count > 0 ? spare.Pop() : (RectNode)Row!.Object.Copy(content).Transform;
        shown[index] = row;
        row.AnchorMin = row.AnchorMax = row.Pivot = lying ? Vector2.Zero : Vector2.UnitY;
        row.Anchored = lying ? new(at, 0) : new(0, -at);
        row.Object.Active = true;
        try { Fill?.Invoke(row, index); }
        catch (Exception e) { Log.Error($"Row {index} of {this} could not be filled", e); }
    }
}
