using System.Runtime.InteropServices;

namespace Tovix.Platform;

/// <summary>The D-Bus of the user's session, through which SDL reaches input methods and settings of the desktop.</summary>
public static class SessionBus
{
    const string AddressName = "DBUS_SESSION_BUS_ADDRESS";

    [DllImport("libc")] static extern int setenv(string name, string value, int overwrite);

    /// <summary>
    /// Keeps D-Bus from starting a bus in a session that has none. It would fork this process, after which each page that is written
    /// costs another page fault, a twentieth of the start. Call this before other threads could read the environment.
    /// </summary>
    public static void DisableAutolaunch()
    {
        if (!OperatingSystem.IsLinux() || Environment.GetEnvironmentVariable(AddressName) != null) return;
        if (Environment.GetEnvironmentVariable("XDG_RUNTIME_DIR") is { } folder && File.Exists(Path.Combine(folder, "bus"))) return;
        _ = setenv(AddressName, "disabled:", 0);
    }
}
