using System.Runtime.InteropServices;
using Tovix.Platform;

namespace Tovix.App;

/// <summary>Saves before Ctrl+C, a closed terminal or logging out ends the program.</summary>
static class EndSignals
{
    const int PatienceMs = 3000;   // systems wait about five seconds before they kill a program
    const double ArrivalSeconds = 2;

    static readonly List<PosixSignalRegistration> registrations = [];

    /// <summary>Whether the frame should end early, so that the changes can be saved.</summary>
    public static bool IsWaiting { get; private set; }

    /// <summary>Whether a signal has been refused and nothing has been saved since. The next one ends the program.</summary>
    public static bool HasRefused { private get; set; }

    /// <param name="save">
    /// Runs between the steps of a frame or, if that takes too long, on another thread. If it returns false, the program goes on, so that
    /// the user can make room and save. If he does not, the next signal tries again, and ends the program anyway.
    /// </param>
    /// <param name="isExpecting">
    /// Whether something that has been asked for is still on its way. It gets a moment to arrive, and is saved with the rest.
    /// </param>
    public static void Handle(Func<bool> save, Func<bool> isExpecting)
    {
        HasRefused = false;
        foreach (var signal in new[] { PosixSignal.SIGHUP, PosixSignal.SIGINT, PosixSignal.SIGQUIT, PosixSignal.SIGTERM })
            registrations.Add(PosixSignalRegistration.Create(signal, OnSignal));
        // Whoever writes a file that is larger than allowed gets an error, too, as on a full disk.
        if (!OperatingSystem.IsWindows())
            registrations.Add(PosixSignalRegistration.Create((PosixSignal)25, static context => context.Cancel = true));

        void OnSignal(PosixSignalContext context)
        {
            var mayRefuse = !HasRefused;
            HasRefused = true;
            var hasSaved = new ManualResetEventSlim();
            var isLate = false;
            var arrivalEnd = Clock.Now + ArrivalSeconds;
            IsWaiting = true;
            Loop.Post(End);
            isLate = !hasSaved.Wait(PatienceMs);
            if (isLate) Save();
            else if (!context.Cancel) Environment.Exit(StatusOf(context.Signal));   // the runtime keeps its profile for the next start

            void End()
            {
                if (Clock.Now < arrivalEnd && isExpecting())
                {
                    Loop.Post(End);   // in the next frame
                    return;
                }
                IsWaiting = false;
                Save();   // also if it is late, because only this thread can tell the user that it has failed
                hasSaved.Set();
                if (isLate || context.Cancel) return;
                Thread.Sleep(Timeout.Infinite);   // the graphics driver may crash if it is used during the exit
            }

            void Save() => context.Cancel = !save() && mayRefuse;
        }
    }

    // What a shell reports for a program that the signal has ended.
    static int StatusOf(PosixSignal signal) => 128 + (signal == PosixSignal.SIGTERM ? 15 : -(int)signal);

    /// <summary>Gives the signals their usual effect again.</summary>
    public static void Release() => registrations.ForEach(static registration => registration.Dispose());
}
