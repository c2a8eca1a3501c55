using System.Runtime.InteropServices;

namespace Tovix.App;

/// <summary>
/// Lets the C library keep its heap. Software drawing gives its memory back after every frame and pays for it again,
/// page by page; kept, the first picture comes 80 ms earlier.
/// </summary>
static unsafe class CHeap
{
    [DllImport("libc")] static extern int mallopt(int setting, int value);
    [DllImport("libc")] static extern nint sbrk(nint by);
    [DllImport("libc")] static extern int madvise(nint start, nint length, int advice);

    public static void Keep()
    {
        if (!OperatingSystem.IsLinux()) return;
        try { Grow(); }
        catch (EntryPointNotFoundException) { }   // another C library than glibc: no harm done
    }

    static void Grow()
    {
        const int Trim = -1, Extra = -2, MapFrom = -3, HugePages = 14, MB = 1 << 20;
        mallopt(Trim, 1024 * MB);
        mallopt(MapFrom, 32 * MB);
        mallopt(Extra, 128 * MB);
        var start = sbrk(0) + 2 * MB & -2 * MB;           // up to a whole large page
        NativeMemory.Free(NativeMemory.Alloc(30 * MB));   // untouched pages cost nothing
        madvise(start, sbrk(0) - start, HugePages);
        mallopt(Extra, 16 * MB);
    }
}
