namespace RuruzAdi;

/// <summary>The page reserved for animation layers. Scenes have none, so it has no rows and no switch leads to it.</summary>
public sealed class ChannelBoxAnimationLayerArea : ChannelBoxAreaBase
{
    public override void UpdateData() { }
    public override void OnBtnClick(string name, int index) { }
}
