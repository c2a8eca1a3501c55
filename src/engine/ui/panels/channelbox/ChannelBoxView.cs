using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>The channel box window. It shows either the channels of the last selected object or the display layers.</summary>
public sealed class ChannelBoxView : BaseView, ISettle
{
    internal static readonly ClickKey<string> changeAreaKey = new(UIEvent.CHANNEL_BOX_CHANGE_AREA);

    ChannelBoxMainArea mainArea = null!;
    ChannelBoxDisplayLayerArea displayLayerArea = null!;
    ChannelBoxAreaBase curArea = null!;
    Transform? target;
    long targetVersion;

    static ChannelBoxView() => Templates.Add("ui/channelboxview/channelboxview", static root =>
    {
        PanelFrame.AddTo(root, PanelSlot.ChannelBox, Grid.Wide(5) + 2 * Grid.Gap);
        root.Add<ChannelBoxView>();
    });

    protected override void BindEvent() => Own(changeAreaKey.AddListener(OnChangeArea));

    protected override void Init()
    {
        mainArea = ChannelBoxAreaBase.Create<ChannelBoxMainArea>(rect);
        displayLayerArea = ChannelBoxAreaBase.Create<ChannelBoxDisplayLayerArea>(rect);
        ChannelBoxAreaBase.Create<ChannelBoxAnimationLayerArea>(rect);
        curArea = mainArea;
        curArea.Show();
    }

    public override void OnShow()
    {
        base.OnShow();
        curArea.Show();   // deselects the rows that were selected when it was closed
    }

    protected override void UpdateView()
    {
        var selected = ObjSelectCom.Get.GetLastTranInfo()?.transform is { } last && last.Alive() ? last : null;
        if (selected != target) curArea.UpdateSelect();
        else curArea.UpdateData();
        target = selected;
        targetVersion = selected?.Version ?? 0;
    }

    // A drag in the viewport, a constraint or an animation moves the object without a command.
    void ISettle.Settle(in Tick frame)
    {
        if (target.Alive() && target.Version != targetVersion) UpdateView();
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
