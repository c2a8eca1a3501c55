using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>One row of a menu, holding either buttons or composite cells. It scrolls if it is too long.</summary>
public sealed partial class ButtonGroup : Component
{
    const string Template = "Prefab/UIPrefabs/ButtonGroup";
    const int MaxButtonsWithoutScrolling = 12;

    static ButtonGroup() => Templates.Add(Template, static root =>
    {
        root.Size = new(Grid.Bar, Grid.Cell);
        var content = root.New("content").Fix(0, Grid.Cell);
        root.Add<Image>(i => i.Color = default);   // Once the row scrolls, this receives the drags that start between buttons.
        var scroll = root.Add<ScrollView>(s =>
        {
            s.Enabled = false;
            s.Content = content;
            s.Horizontal = true;
        });
        var group = root.Add<ToggleGroup>(g => g.AllowNone = true);
        var grid = root.Add<ButtonGrid>();
        root.Add<ButtonGroup>(g =>
        {
            g.scrollRect = scroll;
            g.grid = grid;
            g.content = content;
            g.group = group;
        });
    });

    [Template] ScrollView scrollRect = null!;
    [Template] ButtonGrid grid = null!;
    [Template] RectNode content = null!;
    [Template] ToggleGroup group = null!;
    readonly List<CommonButton> buttonList = [];
    readonly List<BaseButtonCombine> combinesList = [];
    float totalLength;
    CommonButton? selected;

    public int curRow { get; private set; }

    public IReadOnlyList<CommonButton> Buttons => buttonList;
    public IReadOnlyList<BaseButtonCombine> Combines => combinesList;

    /// <summary>Creates a row of buttons. Each posts the given events, with their parameters, before its own.</summary>
    public static ButtonGroup Create(
        Transform parent, ButtonParams[] parms, int curRow, IWidgetKey[]? events = null, object[]? parameters = null)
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

    public CommonButton? GetButton(int index) => buttonList.ElementAtOrDefault(index);

    /// <summary>Takes a button out of the layout and closes the gap. The button is not destroyed.</summary>
    public void RemoveButton(int index)
    {
        if (GetButton(index) == null) return;
        buttonList.RemoveAt(index);
        RefeshSelf();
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
        totalLength = grid.Resize(combinesList.Count > 0 ? combinesList : buttonList);
        content.Size = new(totalLength, Grid.Cell);
        if (buttonList.Count > MaxButtonsWithoutScrolling) EnableScroll(new(Grid.Bar, Grid.Cell));
        // Composite cells may extend past the bar, so they scroll only at the window's edge.
        else if (combinesList.Count > 0 && FreeWidth is var free && (totalLength > free || scrollRect.Enabled))
            EnableScroll(new(Math.Min(totalLength, free), Grid.Cell));
        RevealSelected();
    }

    /// <summary>Scrolls to the selected button, unless the user may have scrolled away from it.</summary>
    void RevealSelected()
    {
        var before = selected;
        selected = buttonList.FindLast(static button => button.CurrentState() == ButtonState.Selected);   // the first may be an open branch
        if (selected != null && selected != before) scrollRect.Reveal((RectNode)selected.Transform);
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

    /// <summary>Refreshes the first button with that full name, or else all such buttons in the composite cells.</summary>
    public void RefeshButton(string btnName, ButtonParams param)
    {
        if (buttonList.Find(b => b.Object.Name == btnName) is { } button)
        {
            button.Refesh(param);
            return;
        }
        foreach (var combine in combinesList) combine.RefeshButton(btnName, param);
        RefeshSelf();
    }

    public void EnableScroll(Vector2 viewSize)
    {
        var viewport = (RectNode)Transform;
        viewport.Size = viewSize;
        viewport.Get<Image>()!.HitTarget = true;
        scrollRect.Viewport = viewport;
        scrollRect.Enabled = true;
    }

    /// <summary>The index of the first button whose <see cref="CommonButton.IsSelected"/> is true, or -1.</summary>
    public int GetCurSeletedButtonIndex() => buttonList.FindIndex(static b => b.IsSelected());

    public float GetWidth() => totalLength;
    public void Hide() => Object.Active = false;
    public void Show() => Object.Active = true;
}
