namespace Zarn;

/// <summary>An owner's settings, which a shared set replaces while there is one. The callback runs after each replacement.</summary>
public sealed class Shareable<T>(Action? changed = null) where T : class, new()
{
    public T? Shared
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            changed?.Invoke();
            Drawing.InvalidateOverlays();
        }
    }

    public T Own => field ??= new();
    public T Value => Shared ?? Own;
}
