using System.Runtime.InteropServices;

namespace Tovix.Platform;

/// <summary>The folder in which Mesa, the OpenGL library of Linux, keeps compiled shaders for the next start.</summary>
public static unsafe class ShaderCache
{
    const int IndexBytes = 8 + (1 << 16) * 20;   // the size that Mesa gives it
    const int WorkingFolder = -100;
    const int ReadWrite = 0x2;
    const int Create = 0x40;
    const int CloseOnExec = 0x80000;
    const int FolderMode = 0b111_101_101;
    const int FileMode = 0b110_100_100;

    [StructLayout(LayoutKind.Sequential)]
    struct UserRecord
    {
        public byte* Name;
        public byte* Password;
        public uint User;
        public uint Group;
        public byte* Comment;
        public byte* Home;
    }

    // Not the strings and files of .NET: loading what they need takes 10 ms here, and other threads do that while the window opens.
    [DllImport("libc")] static extern byte* getenv(byte* name);
    [DllImport("libc")] static extern int setenv(byte* name, byte* value, int overwrite);
    [DllImport("libc")] static extern uint getuid();
    [DllImport("libc")] static extern UserRecord* getpwuid(uint user);
    [DllImport("libc")] static extern int mkdirat(int parent, byte* name, int mode);
    [DllImport("libc")] static extern int openat(int parent, byte* name, int flags, int mode);
    [DllImport("libc")] static extern int posix_fallocate(int file, nint offset, nint length);
    [DllImport("libc")] static extern int close(int file);

    /// <summary>
    /// Reserves the disk space of the cache's index, or turns the cache off if there is none. Mesa maps the index into memory as a sparse
    /// file, so the system would end this process when a shader is added while the disk is full. Call this before the window opens and
    /// before other threads could read the environment.
    /// </summary>
    public static void Reserve()
    {
        if (!OperatingSystem.IsLinux() || ReserveIndex()) return;
        fixed (byte* name = "MESA_SHADER_CACHE_DISABLE"u8, value = "true"u8) _ = setenv(name, value, 1);
    }

    static bool ReserveIndex()
    {
        fixed (byte* ownVariable = "MESA_SHADER_CACHE_DIR"u8, commonVariable = "XDG_CACHE_HOME"u8, common = ".cache"u8,
            own = "mesa_shader_cache"u8, name = "index"u8)
        {
            var chosen = getenv(ownVariable);
            if (chosen == null) chosen = getenv(commonVariable);
            var home = chosen == null ? OpenHome() : WorkingFolder;
            var parent = OpenFolder(home, chosen == null ? common : chosen);
            var folder = OpenFolder(parent, own);
            var index = openat(folder, name, ReadWrite | Create | CloseOnExec, FileMode);
            var isReserved = posix_fallocate(index, 0, IndexBytes) == 0;   // fails, too, if one of them could not be opened
            foreach (var opened in (ReadOnlySpan<int>)[home, parent, folder, index])
                if (opened >= 0) close(opened);
            return isReserved;
        }
    }

    // Mesa ignores HOME.
    static int OpenHome() => getpwuid(getuid()) is var user && user == null ? -1 : openat(WorkingFolder, user->Home, CloseOnExec, 0);

    static int OpenFolder(int parent, byte* name)
    {
        _ = mkdirat(parent, name, FolderMode);
        return openat(parent, name, CloseOnExec, 0);
    }
}
