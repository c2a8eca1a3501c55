using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>One row of a menu: buttons from records, or combined cells. Long rows of buttons scroll.</summary>
public sealed class ButtonGroup : Component
{
    const string Template = "Prefab/UIPrefabs/ButtonGroup";
    const int MostWithoutScrolling = 12;

    static ButtonGroup() => Templates.Add(Template, static root =>
    {
        root.Size = new(Grid.Bar, Grid.Cell);
        var content = root.New("content").Fix(0, Grid.Cell);
        root.Add<Image>(i => i.Color = default);   // takes the drags between the buttons once the row scrolls
        var scroll = root.Add<ScrollView>(s => (s.Enabled, s.Content, s.Horizontal) = (false, content, true));
        var group = root.Add<ToggleGroup>(g => g.AllowNone = true);
        var grid = root.Add<ButtonGrid>();
        root.Add<ButtonGroup>(g => (g.scrollRect, g.grid, g.content, g.group) = (scroll, grid, content, group));
    });

    [Template] ScrollView scrollRect = null!;
    [Template] ButtonGrid grid = null!;
    [Template] RectNode content = null!;
    [Template] ToggleGroup group = null!;
    readonly List<CommonButton> buttonList = [];
    readonly List<BaseButtonCombine> combinesList = [];
    float totalLength;

    public int curRow { get; private set; }

    public IReadOnlyList<CommonButton> Buttons => buttonList;
    public IReadOnlyList<BaseButtonCombine> Combines => combinesList;

    /// <summary>Every button posts the events, with their parameters, before its own.</summary>
    public static ButtonGroup Create(Transform parent, ButtonParams[] parms, int curRow, IWidgetKey[]? events = null, object[]? parameters = null)
    {
        var row = Make(parent, curRow);
        row.Fill(parms, events, parameters);
        return row;
    }

    public static ButtonGroup Create(Transform parent, BaseButtonCombine[] bttonCombines, int curRow)
    {
        var row = Make(parent, curRow);
        row.Fill(bttonCombines);
        return row;
    }

    static ButtonGroup Make(Transform parent, int curRow)
    {
        var row = Templates.Make(Template, parent)!.Get<ButtonGroup>()!;
        row.curRow = curRow;
        return row;
    }

    void Fill(ButtonParams[] parms, IWidgetKey[]? events, object[]? parameters)
    {
        for (var i = 0; i < parms.Length; i++) AddButton(i, parms[i], events, parameters);
        RefeshSelf();
    }

    void Fill(BaseButtonCombine[] combines)
    {
        for (var i = 0; i < combines.Length; i++) AddCombine(i, combines[i]);
        RefeshSelf();
    }

    public void AddButton(int index, ButtonParams parms, IWidgetKey[]? events = null, object[]? parameters = null)
    {
        if (parms.type == ButtonType.GroupToggle2) group.AllowNone = false;
        buttonList.Insert(index, CommonButton.Create(content, parms, events, parameters));
    }

    public void AddCombine(int index, BaseButtonCombine combine)
    {
        combine.Transform.SetParent(content, keepWorld: false);
        combine.Transform.LocalScale = Vector3.One;
        combine.SetRow(curRow);
        combinesList.Insert(index, combine);
    }

    public void RefeshSelf()
    {
        if (buttonList.Count > 0) totalLength = grid.Resize(buttonList);
        else if (combinesList.Count > 0) totalLength = grid.Resize(combinesList);
        content.Size = new(totalLength, Grid.Cell);
        if (buttonList.Count > MostWithoutScrolling) EnableScroll(new(Grid.Bar, Grid.Cell));
        // Combined cells may run on beside the bar, but not out of the window.
        else if (combinesList.Count > 0 && FreeWidth is var free && (totalLength > free || scrollRect.Enabled))
            EnableScroll(new(Math.Min(totalLength, free), Grid.Cell));
    }

    float FreeWidth
    {
        get
        {
            var bar = (RectNode)Transform.Parent!;
            return (Window.SizePx.X - bar.ToWorld(new(bar.Box.Min, 0)).X) / bar.WorldScale.X;
        }
    }

    public void RefeshButtons(ButtonParams[] parms)
    {
        Empty();
        Fill(parms, null, null);
    }

    public void RefeshButtons(BaseButtonCombine[] combines)
    {
        Empty();
        Fill(combines);
    }

    void Empty()
    {
        foreach (var button in buttonList) button.Object.Destroy();
        foreach (var combine in combinesList) combine.Object.Destroy();
        buttonList.Clear();
        combinesList.Clear();
    }

    /// <summary>By the whole name: the first such button, or all of them in combined cells.</summary>
    public void RefeshButton(string btnName, ButtonParams param)
    {
        if (buttonList.Find(b => b.Object.Name == btnName) is { } button) { button.Refesh(param); return; }
        foreach (var combine in combinesList) combine.RefeshButton(btnName, param);
        RefeshSelf();
    }

    public void EnableScroll(Vector2 viewSize)
    {
        var viewport = (RectNode)Transform;
        viewport.Size = viewSize;
        viewport.Get<Image>()!.HitTarget = true;
        (scrollRect.Viewport, scrollRect.Enabled) = (viewport, true);
    }

    /// <summary>The first button that says it is selected, or -1.</summary>
    public int GetCurSeletedButtonIndex() => buttonList.FindIndex(static b => b.IsSelected());

    public float GetWidth() => totalLength;
    public void Hide() => Object.Active = false;
    public void Show() => Object.Active = true;
}
