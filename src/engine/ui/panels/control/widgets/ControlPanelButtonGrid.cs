using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A column of buttons that grows from a corner of a view toward its middle.</summary>
sealed class ControlPanelButtonGrid
{
    const float buttonSpace = 2.71f;

    public static readonly Vector2 ButtonSize = new(104, 64);

    readonly List<ControlPanelButton> buttons = [];
    ButtonParams[] shown = [];   // without their states
    readonly RectNode node;
    readonly Vector2 corner;

    /// <param name="corner">(0, 0) is the lower left corner of the frame, and (1, 1) the upper right one.</param>
    public ControlPanelButtonGrid(RectNode frame, string name, Vector2 corner)
    {
        node = frame.New(name).Fill();
        this.corner = corner;
    }

    /// <summary>Shows these buttons. The first one lies in the corner. Those that only change their state keep their objects.</summary>
    public void Set(params ButtonParams[] records)
    {
        var wanted = Array.ConvertAll(records, static record => record with { beginState = ButtonState.None });
        if (!wanted.AsSpan().SequenceEqual(shown)) Replace(records);
        shown = wanted;
        foreach (var (button, record) in buttons.Zip(records)) button.SwitchState(record.beginState);
    }

    void Replace(ButtonParams[] records)
    {
        foreach (var button in buttons) button.Object.Destroy();
        buttons.Clear();
        var direction = corner.Y == 0 ? 1 : -1;
        foreach (var record in records)
        {
            var button = ControlPanelButton.Create(node, record, ButtonSize);
            button.Node.AnchorMin = button.Node.AnchorMax = button.Node.Pivot = corner;
            button.Node.Anchored = new(0, direction * (buttonSpace + buttons.Count * (ButtonSize.Y + buttonSpace)));
            buttons.Add(button);
        }
    }
}
