using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The column at the left edge that holds the editing tools.</summary>
public sealed class LeftBar : BaseView
{
    static LeftBar() => Templates.Add("ui/leftbar/leftbar", static root =>
    {
        root.Size = new(Grid.Cell, 9 * Grid.Step);
        root.AnchorMin = root.AnchorMax = root.Pivot = new(0, 0.5f);
        root.Anchored = new(Grid.Gap, 0);
        root.Add<LeftBar>();
    });
}
