namespace RuruzAdi;

/// <summary>The panel of tabs for figures, which also opens on request.</summary>
public sealed class ActorPanel : ScenePanel
{
    protected override void BindEvent() => this.Listen(UIEvent.OPEN_ACTOR_VIEW, OnShow);

    public override void OnShow()
    {
        base.OnShow();
        LogTools.Log("扫描本地资源");
    }
}
