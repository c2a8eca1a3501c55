using Tovix.Platform;
using Tovix3.Native;

namespace RuruzAdi;

/// <summary>
/// A panel that shows the state of the scene. While it is open, it refreshes once at the end of every frame in which a command ran,
/// the selection changed or it was invalidated. It therefore need not predict what its own commands will do.
/// </summary>
public abstract class LivePanel : BaseView, ISettle
{
    bool isStale;

    /// <summary>The label of the toggle in the top bar that opens the panel, if there is one.</summary>
    protected virtual string? TopBarLabel => null;

    /// <summary>A node's name without the suffixes that loading and copying add.</summary>
    public static string DisplayName(string name) => name.Replace("_parent", "").Replace("(Clone)", "");

    protected override void BindEvent()
    {
        NativeBridgeCom.Get.Dispatching += Invalidate;
        this.Listen(MODEL_EVENT.SELECT_TYPE, _ => Invalidate());
    }

    protected override void Destroyed() => NativeBridgeCom.Get.Dispatching -= Invalidate;

    public override void OnShow()
    {
        base.OnShow();
        Invalidate();
        if (TopBarLabel is { } label) Menu.Top.SetToggle(0, label, true);
    }

    public override void OnHide()
    {
        base.OnHide();
        if (TopBarLabel is { } label) Menu.Top.SetToggle(0, label, false);
    }

    protected void Invalidate() => isStale = true;

    /// <summary>Runs in every frame before the refresh, to notice changes that no event announces. Must not allocate.</summary>
    protected virtual void Watch() { }

    /// <summary>Shows the current state of the scene.</summary>
    protected abstract void UpdateView();

    void ISettle.Settle(in Tick frame)
    {
        Watch();
        if (!isStale) return;
        isStale = false;
        UpdateView();
    }
}
