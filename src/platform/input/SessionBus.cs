using System.Runtime.InteropServices;

namespace Tovix.Platform;

/// <summary>The D-Bus of the user's session, through which SDL reaches input methods and settings of the desktop.</summary>
public static unsafe class SessionBus
{
    // Strings would have to be converted by code that the runtime generates, which takes 3 ms.
    [DllImport("libc")] static extern int setenv(byte* name, byte* value, int overwrite);

    /// <summary>
    /// Keeps D-Bus from starting a bus in a session that has none. It would fork this process, after which each page that is written
    /// costs another page fault, a twentieth of the start. Call this before other threads could read the environment.
    /// </summary>
    public static void DisableAutolaunch()
    {
        if (!OperatingSystem.IsLinux() || Environment.GetEnvironmentVariable("DBUS_SESSION_BUS_ADDRESS") != null) return;
        if (Environment.GetEnvironmentVariable("XDG_RUNTIME_DIR") is { } folder && File.Exists(Path.Combine(folder, "bus"))) return;
        fixed (byte* name = "DBUS_SESSION_BUS_ADDRESS"u8, address = "disabled:"u8) _ = setenv(name, address, 0);
    }
}
