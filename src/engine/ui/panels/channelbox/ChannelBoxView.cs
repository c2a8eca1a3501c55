using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>The channel box window. It shows either the channels of the last selected object or the display layers.</summary>
public sealed class ChannelBoxView : LivePanel
{
    internal static readonly ClickKey<string> changeAreaKey = new(UIEvent.CHANNEL_BOX_CHANGE_AREA);

    ChannelBoxMainArea mainArea = null!;
    ChannelBoxDisplayLayerArea displayLayerArea = null!;
    ChannelBoxAreaBase curArea = null!;
    Transform? target;
    long targetVersion;
    bool isSelectionStale;

    static ChannelBoxView() => Templates.Add("ui/channelboxview/channelboxview", static root =>
    {
        PanelFrame.AddTo(root, PanelSlot.ChannelBox, Grid.Wide(5) + 2 * Grid.Gap);
        root.Add<ChannelBoxView>();
    });

    protected override string TopBarLabel => "通道盒";

    protected override void BindEvent()
    {
        base.BindEvent();
        RefreshOn(UIEvent.CHANNEL_BOX_UPDATE_SELECT);
        this.Listen(UIEvent.CHANNEL_BOX_UPDATE_DATA, Invalidate);
        this.Listen(UIEvent.DISPLAY_LAYER_UPDATE_SELECT, Invalidate);
        Own(changeAreaKey.AddListener(OnChangeArea));
    }

    protected override void Init()
    {
        mainArea = ChannelBoxAreaBase.Create<ChannelBoxMainArea>(rect);
        displayLayerArea = ChannelBoxAreaBase.Create<ChannelBoxDisplayLayerArea>(rect);
        ChannelBoxAreaBase.Create<ChannelBoxAnimationLayerArea>(rect);
        curArea = mainArea;
        curArea.Show();
    }

    // The transform is watched, because a drag in the viewport, a constraint or the IK solver moves it without a command.
    protected override void Watch()
    {
        var selected = ObjSelectCom.Get.GetLastTranInfo()?.transform is { } last && last.Alive() ? last : null;
        var version = selected?.Version ?? 0;
        if (selected == target && version == targetVersion) return;
        isSelectionStale |= selected != target;
        target = selected;
        targetVersion = version;
        Invalidate();
    }

    protected override void UpdateView()
    {
        if (isSelectionStale) curArea.UpdateSelect();
        else curArea.UpdateData();
        isSelectionStale = false;
    }

    // The switch of each area carries that area's own name and leads to the other one.
    void OnChangeArea(bool isOn, string label)
    {
        Log.Info("CHANNEL_BOX_CHANGE_DATA");
        switch (label)
        {
            case "通道盒": SwitchTo(displayLayerArea); break;
            case "显示层": SwitchTo(mainArea); break;
            case "关闭": EventManager.Post(UIEvent.SHOW_CHANNEL_BOX, false); break;
        }
    }

    void SwitchTo(ChannelBoxAreaBase area)
    {
        curArea.Hide();
        curArea = area;
        curArea.Show();
    }
}
