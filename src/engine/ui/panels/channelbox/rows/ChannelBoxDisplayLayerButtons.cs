/*
 * Lays out the row of one display layer and refreshes it from the layer's data. AddCells creates
 * the four cells and keeps the three on the right in fields, which UpdateData then restyles
 * through Show, so the cells must exist before UpdateData is called.
 */
using Tovix3;
using static Tovix3.DisplayLayerInfos.Types;

namespace RuruzAdi;

/// <summary>The row of one display layer: its name, and whether it is locked, shown and drawn with normals.</summary>
public sealed class ChannelBoxDisplayLayerButtons : ChannelBoxComponentBase
{
    public const int NameCell = 1;
    public const int LockCell = 2;
    public const int ShowCell = 3;
    public const int BorderCell = 4;

    const float SwitchWidth = Height + PanelParts.RowGap;

    ChannelBoxToggle lockToggle = null!;
    ChannelBoxToggle showToggle = null!;
    ChannelBoxText borderBtn = null!;

    protected override void AddCells()
    {
        // The three switches take the right end at SwitchWidth each and the name gets what is
        // left. Each cell starts where the one before it ends, so a change to one bound must be
        // repeated in its neighbour.
        const float Left = Width - 3 * SwitchWidth;
        AddCell<ChannelBoxToggle>(NameCell, 0, Left).Caption = "显示层" + Key;
        lockToggle = AddCell<ChannelBoxToggle>(LockCell, Left, Left + SwitchWidth);
        showToggle = AddCell<ChannelBoxToggle>(ShowCell, Left + SwitchWidth, Width - SwitchWidth);
        borderBtn = AddCell<ChannelBoxText>(BorderCell, Width - SwitchWidth, Width);
    }

    public void UpdateData(DisplayLayerInfos layer)
    {
        Show(lockToggle, layer.IsLock, "锁定", "解锁");
        Show(showToggle, layer.IsShow, "显示", "隐藏");
        Show(borderBtn, layer.Border == DispalyLayerBorderType.Line, "法线", "着色");
    }

    static void Show(ChannelBoxButtonBase cell, bool isOn, string onCaption, string offCaption)
    {
        cell.isSelected = isOn;
        cell.Caption = isOn ? onCaption : offCaption;
    }
}
