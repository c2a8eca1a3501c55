using System.Runtime.InteropServices;

namespace Tovix.Platform;

/// <summary>
/// Tunes glibc's allocator to keep freed memory. The software rasterizer frees its buffers after every frame and would page-fault
/// them in again. Both heaps also get huge pages, because page faults are a quarter of the start: the C heap through GLIBC_TUNABLES, which
/// .ci/prepare sets, and the managed one here.
/// </summary>
public static unsafe class CHeap
{
    const int MB = 1 << 20;
    const int AdviseHugePages = 14;

    [DllImport("libc")] static extern int mallopt(int setting, int value);
    [DllImport("libc")] static extern int malloc_trim(nuint keptBytes);
    [DllImport("libc")] static extern int madvise(nint start, nint length, int advice);

    public static void Keep()
    {
        if (!OperatingSystem.IsLinux()) return;
        try { Tune(); }
        catch (EntryPointNotFoundException) { }   // Not glibc; the tuning is optional.
    }

    /// <summary>
    /// Returns all freed memory to the system, and that of the managed heap too. For use after rare work that needs far more than a frame.
    /// </summary>
    public static void Trim()
    {
        GC.Collect(GC.MaxGeneration, GCCollectionMode.Aggressive);
        GC.WaitForPendingFinalizers();
        Gpu.DeleteFreedObjects();
        if (!OperatingSystem.IsLinux()) return;
        try { malloc_trim(0); }
        catch (EntryPointNotFoundException) { }
    }

    static void Tune()
    {
        const int TrimThreshold = -1;
        const int TopPad = -2;
        const int MmapThreshold = -3;
        mallopt(TrimThreshold, 1024 * MB);
        mallopt(TopPad, 16 * MB);
        mallopt(MmapThreshold, 32 * MB);
        // The managed heap grows upward within a range that is already reserved.
        fixed (byte* managed = new byte[1]) madvise((nint)managed & -2 * MB, 512 * MB, AdviseHugePages);
    }
}
