using Tovix.Platform;
using Tovix3;
using Tovix3.Native;
using VuVOD;

namespace RuruzAdi;

/// <summary>
/// A panel that shows the state of the scene. While it is open, it refreshes once at the end of every frame in which a command ran,
/// the selection or the set of nodes changed, or it was invalidated. It therefore need not predict what its own commands will do.
/// </summary>
public abstract class LivePanel : BaseView, ISettle
{
    bool isStale;
    (int Count, GoEntity? Newest) knownNodes;

    /// <summary>The label of the toggle in the top bar that opens the panel, if there is one.</summary>
    protected virtual string? TopBarLabel => null;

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

    /// <summary>While the panel is open, the key is written to the log and refreshes it. Not for keys that a drag posts.</summary>
    protected void RefreshOn(EventKey key) => this.Listen(key, () =>
    {
        if (isShowing) Log.Info(key.Name);
        Invalidate();
    });

    /// <summary>Runs in every frame before the refresh, to notice changes that no event announces. Must not allocate.</summary>
    protected virtual void Watch() { }

    /// <summary>Shows the current state of the scene.</summary>
    protected abstract void UpdateView();

    void ISettle.Settle(in Tick frame)
    {
        WatchNodes();
        Watch();
        if (!isStale) return;
        isStale = false;
        UpdateView();
    }

    // Nodes can appear frames after the command that asked for them. A loaded scene may have as many as the previous one.
    void WatchNodes()
    {
        var nodes = Ring.Get.GetGoEntities<ArchiveBase>();
        var current = (nodes.Count, nodes is [.., var last] ? last : null);
        if (current != knownNodes) Invalidate();
        knownNodes = current;
    }
}
