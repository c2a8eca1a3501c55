using RuruzAdi;
using Tovix.Platform;
using VuVOD;

namespace Tovix3.Native;

/// <summary>
/// Tells menus, panels and the undo history that the scene or the view may have changed. All changes of a frame cause one
/// <see cref="UIEvent.ENGINE_CHANGED"/>, posted when the poses have been solved. Nothing is posted while nothing happens.
/// </summary>
public sealed class EngineChangeCom : ComSingleton<EngineChangeCom>, ISettle
{
    /// <summary>Whether something has changed in this frame that has not been posted yet.</summary>
    public bool IsPending { get; private set; }

    /// <summary>Call this after a change that no command made, such as the end of a drag. The dispatcher reports commands.</summary>
    public void Report() => IsPending = true;

    void ISettle.Settle(in Tick frame)
    {
        if (!IsPending) return;
        IsPending = false;
        EventManager.Post(UIEvent.ENGINE_CHANGED);
    }
}
