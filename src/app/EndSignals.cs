using System.Runtime.InteropServices;

namespace Tovix.App;

/// <summary>Holds back the signals of Ctrl+C, a closed terminal and logging out until the frame loop has saved.</summary>
sealed class EndSignals : IDisposable
{
    const int PatienceMs = 5000;

    readonly ManualResetEventSlim noticed = new();
    readonly PosixSignalRegistration[] registrations;
    int exitStatus;

    public EndSignals() => registrations =
    [
        Register(PosixSignal.SIGHUP, 1),
        Register(PosixSignal.SIGINT, 2),
        Register(PosixSignal.SIGTERM, 15),
    ];

    PosixSignalRegistration Register(PosixSignal signal, int number) => PosixSignalRegistration.Create(signal, context =>
    {
        Volatile.Write(ref exitStatus, 128 + number);   // what a shell reports for a program that the signal has ended
        context.Cancel = noticed.Wait(PatienceMs);   // if the frame loop hangs, the signal has its usual effect
    });

    /// <summary>Returns the exit status for a signal that has arrived since the last call, or 0. Call between frames.</summary>
    public int Take()
    {
        if (Volatile.Read(ref exitStatus) == 0) return 0;
        noticed.Set();
        return Interlocked.Exchange(ref exitStatus, 0);
    }

    /// <summary>Gives the signals their usual effect again.</summary>
    public void Dispose()
    {
        foreach (var registration in registrations) registration.Dispose();
    }
}
