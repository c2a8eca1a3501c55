using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The column at the left edge that holds the editing tools.</summary>
public sealed class LeftBar : BaseView
{
    static LeftBar() => Templates.Add("ui/leftbar/leftbar", static root =>
    {
        root.Fill();
        var panel = LeftPanel.AddTo(root);
        root.Add<LeftBar>(b => b.leftPanel = panel);
    });

    [Template] public LeftPanel leftPanel { get; private set; } = null!;
}
