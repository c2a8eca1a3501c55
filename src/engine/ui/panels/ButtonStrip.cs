using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A fixed row or column of menu buttons in a panel, whose states can be updated without rebuilding it.</summary>
public sealed class ButtonStrip(RectNode parent, Vector2 origin, Vector2 direction)
{
    readonly List<CommonButton> buttons = [];

    /// <summary>The row along the upper edge of a panel.</summary>
    public static ButtonStrip Top(RectNode panel) => new(panel, new(Grid.Gap, panel.Size.Y - Grid.Step), Vector2.UnitX);

    /// <summary>The column along the left edge of a panel, with the first button lowest.</summary>
    public static ButtonStrip Left(RectNode panel) => new(panel, new(Grid.Gap), Vector2.UnitY);

    /// <summary>The first call creates the buttons. Later calls must list the same ones, and only change their states.</summary>
    public void Show(params ButtonParams[] records)
    {
        foreach (var (i, record) in records.Index())
        {
            if (i == buttons.Count) Create(record);
            var state = buttons[i].CurrentState();
            if (state != record.beginState && state != ButtonState.Pressing) buttons[i].SwitchState(record.beginState);
        }
    }

    void Create(ButtonParams record)
    {
        var button = CommonButton.Create(parent, record.Styled(ButtonDefines.mainUIToggleColor));
        ((RectNode)button.Transform).Anchored = origin + buttons.Count * Grid.Step * direction;
        buttons.Add(button);
    }
}
