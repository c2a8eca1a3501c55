using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A modal notice for a wait of unknown length. It takes every press while it is shown.</summary>
public sealed class LoadingView2 : BaseView
{
    static LoadingView2() => Templates.Add(TemplateOf<LoadingView2>(), static root =>
    {
        root.Fill().AddImage(Look.Black with { W = 0.5f }, hitTarget: true);
        root.Plate().Text("加载中…", cells: 4);
        root.Add<LoadingView2>();
    });

    public override void OnShow()
    {
        base.OnShow();
        rect.ToLast();   // above the windows that were opened since it was created
    }
}
