using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3;

namespace Tovix.App;

/// <summary>The host's buttons at the upper right: beside the top bar in a landscape window, and above it in a portrait one.</summary>
static class FileStrip
{
    const float RightEdge = 1 - CameraAxisCube.CornerShare;   // fraction of the window's width

    public static void Create(IEnumerable<HostAction> actions)
    {
        var row = LayerModel.GetLayer(TXUILayer.UI).Row();
        row.Object.Name = "fileStrip";
        row.AnchorMin = row.AnchorMax = new(RightEdge, 1);
        row.Pivot = Vector2.One;
        row.Anchored = new(0, -Grid.Gap);
        foreach (var action in actions)
        {
            if (action.Caption == null) continue;
            var button = row.Button(action.Caption);
            button.Face!.Color = Look.Black;
            button.Clicked += action.Run;
        }
        row.Listen(UIEvent.MAIN_UI_ON_SWITCH_CHANGE, isOn => row.Object.Active = isOn);
    }
}
