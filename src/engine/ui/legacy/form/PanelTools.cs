using System.Numerics;
using ColorUiTools;
using Tovix.Platform;
using Tovix3;
using Tovix3.Native;

namespace RuruzAdi;

/// <summary>Adds one control to a row of a panel.</summary>
delegate void PanelTool(RectNode row);

/// <summary>An entry of the popup list.</summary>
sealed record ListChoice(string Label, Action Choose);

/// <summary>The vocabulary for panels that are rows of buttons, so that each of them reads as a table.</summary>
static class PanelTools
{
    /// <summary>Fills a window with a title and a row of controls.</summary>
    public static void Toolbar(this RectNode window, string title, params PanelTool[] tools)
    {
        window.Title(title, Math.Max(2, tools.Length), window);
        window.ToolRow(tools);
    }

    public static void ToolRow(this RectNode window, params PanelTool[] tools)
    {
        var row = window.Row();
        foreach (var tool in tools) tool(row);
    }

    /// <summary>A button whose action may change the scene without a command.</summary>
    public static PanelTool Button(string caption, Action click) => row => row.Button(caption).Clicked += () =>
    {
        click();
        EngineChangeCom.Get.Report();
    };

    /// <summary>A button that only shows its caption as a tip.</summary>
    public static PanelTool TipButton(string caption) => Button(caption, () => EventManager.Tips(caption));

    /// <summary>A toggle that only logs its caption when it is switched on.</summary>
    public static PanelTool LogToggle(string caption) => row => row.Toggle(caption).Changed += isOn =>
    {
        if (isOn) Log.Info(caption);
    };

    /// <summary>A button that opens the shared popup list, with entries that are read at every click.</summary>
    public static PanelTool ListButton(string caption, Func<IEnumerable<ListChoice>> choices, bool isBelow = false) => row =>
    {
        var button = row.Button(caption);
        button.Clicked += () => OpenList(button.Node, choices(), isBelow);
    };

    /// <summary>A button that shows its caption as a tip and opens a list above itself, whose entries are shown as tips too.</summary>
    public static PanelTool TipList(string caption, params string[] entries) => TipList(caption, () => entries.Select(TipChoice));

    /// <summary>A button that shows its caption as a tip and opens a list above itself.</summary>
    public static PanelTool TipList(string caption, Func<IEnumerable<ListChoice>> choices) => ListButton(caption, () =>
    {
        EventManager.Tips(caption);
        return choices();
    });

    public static ListChoice TipChoice(string label) => new(label, () => EventManager.Tips(label));

    public static void OpenList(RectNode button, IEnumerable<ListChoice> choices, bool isBelow)
    {
        var shown = choices.ToArray();
        var anchor = TovixUtils.GetRectWordPos(button);
        // A hanging list keeps its own distance. A rising one would cover the captions of the button and its neighbours.
        if (!isBelow) anchor.Y = button.ToWorld(new(button.Box.Max, 0)).Y;
        VerticalLayoutView.SetShow(anchor, isPivotUp: isBelow)
            .SetStrArr([.. shown.Select(static choice => choice.Label)])
            .SetAction(index => shown[index].Choose());
    }

    /// <summary>Adds a button whose face shows a colour.</summary>
    public static Image Swatch(this RectNode row, Vector4 color, Action click)
    {
        var button = row.Button("");
        button.Clicked += click;
        button.Face!.Color = color;
        return button.Face;
    }

    /// <summary>Opens the colour dialog on the swatch's colour. Each picked colour is shown in the swatch and passed on.</summary>
    public static void PickColor(Image swatch, Action<Vector4> picked)
    {
        var dialog = TovixColorPickerView.SetShow(static _ => { });
        dialog.SetColor(swatch.Color);
        dialog.SetAction(color =>
        {
            if (!swatch.Alive()) return;
            swatch.Color = color;
            picked(color);
        });
    }
}
