using System.Runtime.InteropServices;
using Microsoft.Win32.SafeHandles;

namespace Tovix.Platform;

/// <summary>Opens a file to which several programs append at the same time.</summary>
static class SharedFile
{
    const int WriteOnly = 0x1;
    const int Append = 0x400;
    const int CloseOnExec = 0x80000;

    /// <summary>
    /// On Linux the system moves every write to the end of the file. FileMode.Append only seeks to where the end was when the file was
    /// opened, so elsewhere seek again before each write; lines of two programs can then still collide.
    /// </summary>
    public static FileStream OpenForAppending(string path)
    {
        var file = new FileStream(path, FileMode.Append, FileAccess.Write, FileShare.ReadWrite | FileShare.Delete, bufferSize: 0);
        if (!OperatingSystem.IsLinux()) return file;
        file.Dispose();
        var handle = new SafeFileHandle(open(path, WriteOnly | Append | CloseOnExec), ownsHandle: true);
        if (handle.IsInvalid) throw new IOException($"{path} cannot be opened for appending: {Marshal.GetLastPInvokeErrorMessage()}");
        return new(handle, FileAccess.Write, bufferSize: 0);
    }

    [DllImport("libc", SetLastError = true)] static extern int open([MarshalAs(UnmanagedType.LPUTF8Str)] string path, int flags);
}
