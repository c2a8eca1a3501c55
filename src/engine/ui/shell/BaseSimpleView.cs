namespace RuruzAdi;

/// <summary>A view that is part of another template or a scene, and therefore initializes and shows itself.</summary>
public abstract class BaseSimpleView : BaseView
{
    protected override void Created() => InitializeOnce();
    protected override void Started() => OnShow();
}
