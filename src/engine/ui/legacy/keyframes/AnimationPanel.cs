using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A panel that contains the keyframe timeline, and shows and hides it with itself.</summary>
public sealed class AnimationPanel : BaseView
{
    TimelineView? timelineView;

    static AnimationPanel() => Templates.Add(TemplateOf<AnimationPanel>(), static root => root.Fill().Add<AnimationPanel>());

    public override void OnShow()
    {
        base.OnShow();
        if (!timelineView.Alive()) timelineView = CreateView<TimelineView>();
        timelineView?.rect.SetParent(rect, keepWorld: false);
        timelineView?.OnShow();
    }

    public override void OnHide()
    {
        if (timelineView.Alive()) timelineView.OnHide();
        base.OnHide();
    }
}
