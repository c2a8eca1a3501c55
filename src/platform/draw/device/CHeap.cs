using System.Runtime.InteropServices;

namespace Tovix.Platform;

/// <summary>
/// Tunes glibc's allocator to keep freed memory. The software rasterizer frees its buffers after every frame and would page-fault
/// them in again. Both heaps also get huge pages, because page faults are a quarter of the start.
/// </summary>
public static unsafe class CHeap
{
    const int MB = 1 << 20;
    const int AdviseHugePages = 14;
    const int TrimThreshold = -1;
    const int KeptBytes = 1024 * MB;

    [DllImport("libc")] static extern int mallopt(int setting, int value);
    [DllImport("libc")] static extern int malloc_trim(nuint keptBytes);
    [DllImport("libc")] static extern nint sbrk(nint increment);
    [DllImport("libc")] static extern int madvise(nint start, nint length, int advice);

    public static void Keep()
    {
        if (!OperatingSystem.IsLinux()) return;
        try { Grow(); }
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
        try
        {
            malloc_trim(0);
            Reserve();
        }
        catch (EntryPointNotFoundException) { }
    }

    static void Grow()
    {
        const int MmapThreshold = -3;
        mallopt(TrimThreshold, KeptBytes);
        mallopt(MmapThreshold, 32 * MB);
        Reserve();
        // The managed heap grows upward within a range that is already reserved.
        fixed (byte* managed = new byte[1]) madvise((nint)managed & -2 * MB, 512 * MB, AdviseHugePages);
    }

    static void Reserve()
    {
        const int TopPad = -2;
        mallopt(TopPad, 128 * MB);
        var start = sbrk(0) + 2 * MB & -2 * MB;            // Rounded up to a huge page boundary.
        NativeMemory.Free(NativeMemory.Alloc(MB / 4));     // Grows the heap. A larger block would touch a page after its start.
        madvise(start, sbrk(0) - start, AdviseHugePages);
        mallopt(TopPad, 16 * MB);
    }
}
