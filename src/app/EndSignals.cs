using System.Runtime.InteropServices;

namespace Tovix.App;

/// <summary>
/// Holds back the signals of Ctrl+C, a closed terminal and logging out until the frame loop has saved. If a frame takes too long for that,
/// they save on their own thread and have their usual effect.
/// </summary>
sealed class EndSignals : IDisposable
{
    const int PatienceMs = 3000;   // systems wait about five seconds before they kill a program

    // Whoever writes a file that is larger than allowed gets an error, too, as on a full disk.
    static readonly PosixSignalRegistration? fileTooLarge =
        OperatingSystem.IsWindows() ? null : PosixSignalRegistration.Create((PosixSignal)25, static context => context.Cancel = true);

    readonly Action saveDuringFrame;
    readonly ManualResetEventSlim noticed = new();
    readonly PosixSignalRegistration[] registrations;
    int exitStatus;

    public EndSignals(Action saveDuringFrame)
    {
        this.saveDuringFrame = saveDuringFrame;
        registrations =
        [
            Register(PosixSignal.SIGHUP, 1),
            Register(PosixSignal.SIGINT, 2),
            Register(PosixSignal.SIGQUIT, 3),
            Register(PosixSignal.SIGTERM, 15),
        ];
    }

    PosixSignalRegistration Register(PosixSignal signal, int number) => PosixSignalRegistration.Create(signal, context =>
    {
        Volatile.Write(ref exitStatus, 128 + number);   // what a shell reports for a program that the signal has ended
        context.Cancel = noticed.Wait(PatienceMs) || Interlocked.Exchange(ref exitStatus, 0) == 0;
        if (!context.Cancel) saveDuringFrame();
    });

    /// <summary>Whether a signal has arrived that the next <see cref="Take"/> returns.</summary>
    public bool IsWaiting => Volatile.Read(ref exitStatus) != 0;

    /// <summary>Returns the exit status for a signal that has arrived since the last call, or 0. Call between frames.</summary>
    public int Take()
    {
        var status = Interlocked.Exchange(ref exitStatus, 0);
        if (status != 0) noticed.Set();
        return status;
    }

    /// <summary>Gives the signals their usual effect again.</summary>
    public void Dispose()
    {
        foreach (var registration in registrations) registration.Dispose();
    }
}
