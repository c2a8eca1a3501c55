using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Several buttons without a title. Its toggles form their own radio group.</summary>
public sealed class ManyButton : BaseButtonCombine
{
    const string Template = "Prefab/UIPrefabs/ManyButton";

    static ManyButton() => Templates.Add(Template, static root =>
    {
        root.Fix(0, Grid.Cell);
        root.Add<Stack>(s =>
        {
            s.Spacing = Grid.Gap;
            s.FitContent = true;
        });
        var group = root.Add<ToggleGroup>(g => g.AllowNone = true);
        root.Add<ManyButton>(m => m.group = group);
    });

    [Template] ToggleGroup group = null!;
    CommonButton[] buttons = [];

    public static ManyButton Create(ButtonParams[] parms, int curRow = 0, IWidgetKey[]? events = null, object[]? parameters = null)
    {
        var cell = Templates.Make(Template, null)!.Get<ManyButton>()!;
        cell.SetRow(curRow);
        if (parms.Any(static p => p.type == ButtonType.GroupToggle2)) cell.group.AllowNone = false;
        cell.buttons = [.. parms.Select(p => CommonButton.Create(cell.Transform, p, events, parameters))];
        return cell;
    }

    public override float GetWidth() => Grid.Wide(buttons.Length);
    public override void Clear() => Array.ForEach(buttons, static b => b.Clear());
    public override void RefeshButton(string btnName, ButtonParams parms) => Refesh(buttons, btnName, parms);
    public CommonButton? GetButton(int index) => buttons.ElementAtOrDefault(index);

    /// <inheritdoc cref="ButtonGroup.GetCurSeletedButtonIndex"/>
    public int GetCurSeletedButtonIndex() => Array.FindIndex(buttons, static b => b.IsSelected());
}
