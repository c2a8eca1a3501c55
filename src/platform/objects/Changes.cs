namespace Tovix.Platform;

/// <summary>
/// One counter for the whole program. Whatever alters a picture takes the next number into its own Version;
/// a drawing stage runs again only when one of its inputs has a newer number than its last run.
/// </summary>
public static class Changes
{
    static long latest = 1;

    public static long Latest => Volatile.Read(ref latest);

    /// <summary>From any thread: meshes and pictures are prepared beside the frame.</summary>
    public static long Next() => Interlocked.Increment(ref latest);

    /// <summary>Writes a value that pictures depend on. An equal one is no change: otherwise nothing would ever rest.</summary>
    public static void Set<T>(ref T field, T value, ref long version)
    {
        if (EqualityComparer<T>.Default.Equals(field, value)) return;
        field = value;
        version = Next();
    }
}
