namespace Tovix.Platform;

/// <summary>
/// A global version counter. Anything that affects rendering stores the next number as its version when it changes;
/// a render stage runs again only if one of its inputs is newer than its last run.
/// </summary>
public static class Changes
{
    static long latest = 1;

    public static long Latest => Volatile.Read(ref latest);

    /// <summary>Thread-safe, because meshes and textures are prepared on worker threads.</summary>
    public static long Next() => Interlocked.Increment(ref latest);

    /// <summary>Sets a field and bumps its version. Setting an equal value does nothing, so an idle scene is not redrawn.</summary>
    public static void Set<T>(ref T field, T value, ref long version)
    {
        if (EqualityComparer<T>.Default.Equals(field, value)) return;
        field = value;
        version = Next();
    }
}
