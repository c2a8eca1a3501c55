using Tovix.Platform;

namespace RuruzAdi;

/// <summary>
/// A part of the user interface that lives as long as the program. Managers start in batches: all of a batch bind their events
/// before any is initialized, so that none misses an event that another posts during its initialization.
/// </summary>
public abstract class BaseManager : Component
{
    /// <summary>Registers the manager's event listeners.</summary>
    public virtual void BindEvent() { }
    public virtual void Init() { }
}
