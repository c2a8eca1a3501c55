using System.Runtime.InteropServices;

namespace Tovix.Platform;

/// <summary>The pipe that standard output may lead to. The console stream ignores it if that breaks, so this asks the system.</summary>
public static class OutputPipe
{
    /// <summary>Whether the reader has closed its end.</summary>
    public static bool IsBroken
    {
        get
        {
            const short Error = 8;
            if (OperatingSystem.IsWindows()) return false;
            var output = new Descriptor { Number = 1 };
            return poll(ref output, 1, 0) > 0 && (output.ReturnedEvents & Error) != 0;
        }
    }

    struct Descriptor
    {
        public int Number;
        public short RequestedEvents;
        public short ReturnedEvents;
    }

    [DllImport("libc")] static extern int poll(ref Descriptor descriptors, nuint count, int timeoutMs);
}
