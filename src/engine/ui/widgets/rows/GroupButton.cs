using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A title followed by buttons. Its toggles form their own radio group.</summary>
public sealed class GroupButton : BaseButtonCombine
{
    const string Template = "Prefab/UIPrefabs/GroupButton";

    static GroupButton() => Templates.Add(Template, static root =>
    {
        var strip = Strip(root, Grid.Cell);
        var title = Title(root, 0);
        var group = root.Add<ToggleGroup>(g => g.AllowNone = true);
        root.Add<GroupButton>(g =>
        {
            g.bgRect = strip;
            g.text = title;
            g.group = group;
        });
    });

    [Template] RectNode bgRect = null!;
    [Template] Label text = null!;
    [Template] ToggleGroup group = null!;
    CommonButton[] buttons = [];

    public static GroupButton Create(
        string title, ButtonParams[] parms, bool isHor = true, IWidgetKey[]? events = null, object[]? parameters = null)
    {
        var cell = Templates.Make(Template, null)!.Get<GroupButton>()!;
        cell.text.Text = title;
        cell.buttons = [.. parms.Select(cell.Add)];
        cell.bgRect.Size = new(cell.GetWidth(), Grid.Cell);
        return cell;
    }

    CommonButton Add(ButtonParams parms, int index)
    {
        var button = CommonButton.Bare(bgRect);
        button.Refesh(parms);
        if (parms.type == ButtonType.GroupToggle2) group.AllowNone = false;
        var node = (RectNode)button.Transform;
        node.AnchorMin = new(0, 0.5f);
        node.AnchorMax = new(0, 0.5f);
        node.Pivot = new(0.5f);
        node.Anchored = new((index + 1.5f) * Grid.Step - 5, 0);
        return button;
    }

    public override float GetWidth() => Grid.Wide(buttons.Length + 1);
    public override void Clear() => Array.ForEach(buttons, static b => b.Clear());
    public override void RefeshButton(string btnName, ButtonParams parms) => Refesh(buttons, btnName, parms);
    public CommonButton? GetButton(int index) => buttons.ElementAtOrDefault(index);

    /// <inheritdoc cref="ButtonGroup.GetCurSeletedButtonIndex"/>
    public int GetCurSeletedButtonIndex() => Array.FindIndex(buttons, static b => b.IsSelected());
}
