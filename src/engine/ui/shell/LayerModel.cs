using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

public enum TXUILayer { UI, TOUCH, TIPS }

/// <summary>The editor's own interface: one canvas over everything, with a layer for panels, one for touches, one for messages.</summary>
public static class LayerModel
{
    static Canvas? canvas;

    public static Canvas Canvas => canvas.Alive() ? canvas : canvas = Build();

    public static RectNode GetLayer(TXUILayer layer) => (RectNode)Canvas.Transform.Children[(int)layer];

    static Canvas Build()
    {
        var root = new SceneObject("UiLayer") { Persistent = true };
        var node = RectNode.Make("Canvas", new SceneObject("UIRender", root.Transform).Transform);
        foreach (var name in new[] { "UILayer", "TouchLayer", "TipsLayer" }) node.New(name).Fill();
        var canvas = node.Add<Canvas>(static c => (c.Reference, c.Order) = (new(TovixUtils.UIWidth, TovixUtils.UIHeight), 1));
        canvas.Resized += static isPortrait => EventManager.Post(MODEL_EVENT.CHANGE_ORIENTATION, isPortrait);
        return canvas;
    }
}
