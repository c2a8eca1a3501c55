/*
 * Shows a scrollable strip of twelve placeholder expressions, and after a click on any of them a
 * stack of twelve sliders. A moved slider posts to valueKey, whose listener logs the value and
 * writes it back to that slider; nothing is sent to the figure.
 */
using Tovix.Platform;
using static RuruzAdi.Menu;

namespace RuruzAdi;

/// <summary>A row of sample expressions with a slider for each. The sliders only show their values. The lab opens this view.</summary>
sealed class ControlPanelFaceMixView() : ControlPanelBaseView("CONTROL_PANEL_FACE_MIX_VIEW_EVENT", "CONTROL_PANEL_FACE_MIX_VIEW_EVENT")
{
    /// <summary>
    /// Twelve titles, from "AAAAAA" to "LLLLLL", which also serve as the keys of the sliders.
    /// </summary>
    static readonly string[] TestTitle = [.. "ABCDEFGHIJKL".Select(static letter => new string(letter, 6))];

    readonly EventKey<float, object> valueKey = new("CONTROL_PANEL_FACE_MIX_VIEW_VALUE");
    readonly Dictionary<string, ControlPanelSlider> sliders = [];
    ButtonGroup driveButtons = null!;

    ButtonParams[] Expressions => Row(eventKey, TestTitle.Select(static title => Choice(title)));

    protected override void Created()
    {
        base.Created();
        driveButtons = ButtonGroup.Create(round, Expressions, 0);
        var row = ((RectNode)driveButtons.Transform).Fix(round.Size.X, Grid.Cell);
        row.Anchored = new(0, round.Size.Y - Grid.Cell);
        driveButtons.EnableScroll(row.Size);
        this.Listen(valueKey, (value, title) => OnValueChange(value, (string)title));
    }

    public override void Show()
    {
        base.Show();
        driveButtons.RefeshButtons(Expressions);
    }

    void OnValueChange(float value, string title)
    {
        Log.Info($"{value} {title}");
        sliders[title].SetValue(value);
    }

    public override void Refresh() { }

    protected override void OnBtnClick(bool isOn, string name)
    {
        // Each click replaces the whole stack, whichever expression was chosen. The same titles
        // come back, so no destroyed slider stays in the dictionary.
        foreach (var slider in sliders.Values) slider.Object.Destroy();
        // Row 0 goes to the last title, which puts "AAAAAA" in row 11.
        foreach (var (row, title) in Enumerable.Reverse(TestTitle).Index())
            sliders[title] = ControlPanelSlider.Create(round, title, row, valueKey);
    }
}
