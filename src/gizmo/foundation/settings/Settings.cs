namespace Zarn;

/// <summary>The base of all settings, look-and-feel and hotkey sets. Its own properties describe a collapsible editor section.</summary>
public abstract class Settings
{
    public bool CanBeDisplayed { get; set; } = true;
    public bool IsExpanded { get; set; } = true;
    public string FoldoutLabel { get; set => field = value ?? field; } = "Settings";
    public bool UsesFoldout { get; set; }

    /// <summary>Takes over every writable property from a set of the same type, except those of the editor section.</summary>
    internal virtual void CopyFrom(Settings source)
    {
        foreach (var property in GetType().GetProperties())
            if (property.CanWrite && property.DeclaringType != typeof(Settings)) property.SetValue(this, property.GetValue(source));
    }

    /// <summary>Stores a value that affects what is drawn. Overlays are redrawn only on request, so a change has to ask for it.</summary>
    protected internal static void Set<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value)) return;
        field = value;
        Drawing.InvalidateOverlays();
    }

    protected internal static void Set<T>(ref T field, T value, T least) where T : INumber<T> => Set(ref field, T.Max(value, least));

    protected internal static void Set<T>(ref T field, T value, T least, T most) where T : INumber<T> =>
        Set(ref field, T.Clamp(value, least, most));
}
