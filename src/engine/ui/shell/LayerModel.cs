using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>The editor canvas, which is drawn over all cameras, and its layers. It is created on first use.</summary>
public static class LayerModel
{
    static Canvas? canvas;

    public static Canvas Canvas => canvas.Alive() ? canvas : canvas = Build();

    /// <summary>Null for a value that is no layer.</summary>
    public static RectNode GetLayer(TXUILayer layer) => (RectNode)Canvas.Transform.Children.ElementAtOrDefault((int)layer)!;

    static Canvas Build()
    {
        var root = new SceneObject("UiLayer") { Persistent = true };
        var node = RectNode.Make("Canvas", new SceneObject("UIRender", root.Transform).Transform);
        foreach (var name in new[] { "UILayer", "TouchLayer", "TipsLayer" }) node.New(name).Fill();
        var canvas = node.Add<Canvas>(static created =>
        {
            created.Reference = new(TovixUtils.UIWidth, TovixUtils.UIHeight);
            created.Order = 1;
        });
        var wasPortrait = Window.SizePx.Y > Window.SizePx.X;
        canvas.Resized += isPortrait =>
        {
            if (isPortrait != wasPortrait) Log.Info("屏幕切换了，广播");
            wasPortrait = isPortrait;
            EventManager.Post(MODEL_EVENT.CHANGE_ORIENTATION, isPortrait);
        };
        return canvas;
    }
}
