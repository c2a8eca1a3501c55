using System.Runtime;
using Tovix.App;
using Tovix.Platform;
using Tovix3;
using Tovix3.Painting;
using Tovix3.Skies;
using Tovix3.Tools;
using VuVOD;

const int ReaderPatienceMs = 2000;

CHeap.Keep();
SessionBus.DisableAutolaunch();
var (options, error) = Options.Read(args);
if (error != null) return Fail(error, status: 2);
if (options.ShowHelp)
{
    Console.Write(Options.Help);
    return 0;
}
if (options.ListsLab)
{
    foreach (var entry in Lab.Entries) Console.WriteLine($"{entry.Name,-16} {entry.Description}");
    return 0;
}
ShaderCache.Reserve();
if (options.DataFolder is { } data) Paths.Data = data;
// The profile lists the methods that the last start had to compile. A background thread now compiles them in that order.
ProfileOptimization.SetProfileRoot(Paths.Data);
ProfileOptimization.StartProfile("startup.profile");
// The start allocates 20 MB, and would wait for two garbage collections of 10 ms each. They return once 64 MB are allocated, or at rest.
// The share of large arrays has to be given, because their memory is otherwise committed in pieces, which get no huge pages.
GC.TryStartNoGCRegion(64 << 20, lohSize: 24 << 20);
var warmUp = Task.Run(() => WarmUp(options));   // while the window opens
// Loading the graphics driver locks out threads that use a system function for the first time, and shared buffers need this one.
_ = Thread.GetCurrentProcessorId();
var problem = Window.Open("Tovix", options.Width, options.Height, options.Offscreen);
warmUp.Wait();   // Also before a failure ends the process: a thread that is still in the font library could crash it.
if (problem != null)
    return Fail(options.Offscreen
        ? $"cannot render offscreen: {problem}"
        : $"cannot open a window: {problem}; use --offscreen to run without one", status: 1);

if (options.LabEntry != null && SourceFolder() is { } source) Shader.ReadFrom(source);
var output = options.ReadsLines ? new StandardOutput() : null;
var script = output == null ? null : new Script(output.Print);
var isLab = options.LabEntry != null;
var needsEngine = !isLab || (Lab.Find(options.LabEntry!)?.NeedsEngine ?? true);
var host = options.ExternalHost ? new ExternalHost(script!, isGone: () => output!.Closed)
    : needsEngine ? new LocalHost(options, script) : new Host(script) { IsReady = true };
if (needsEngine) Engine.Start(host);
else Lab.Open(options.LabEntry!);
script?.Follow(Console.OpenStandardInput());
EndSignals.Handle(Save, static () => World.Com<OperStackCom>()?.IsExpecting == true);
host.Project.UnsavedFile.Released = static () => EndSignals.HasRefused = false;
Window.DisplayLost = () => Save();
Drawing.IsCancelled = static () => EndSignals.IsWaiting;
try
{
    while (host.ExitStatus == null)
    {
        // After the last line, the replies can be read at leisure.
        script?.IsPaused = host.IsPersonBusy || output!.IsCongested && !script.IsClosed;
        host.Frame();
    }
}
catch (Exception e)
{
    Log.Error("The frame loop failed", e);
    Save();
    return Fail($"stopped by an error, which is described in {Path.Combine(Paths.Data, "log.txt")}", status: 1);
}
FinishPicture();
Window.DisplayLost = null;
Window.Close();
EndSignals.Release();
// A host may be waiting for the end instead of reading. Others may want to read all answers at their leisure, as in a pager.
output?.Finish(options.Script ? Timeout.Infinite : ReaderPatienceMs);
return host.ExitStatus.Value;

// Has to be done before the process is ended from outside. Returns false if unsaved work could not be written.
bool Save()
{
    var isSafe = host.Rescue();
    if (Window.IsDrawingThread) FinishPicture();
    output?.Finish(ReaderPatienceMs);
    Log.Flush();
    return isSafe;
}

static void FinishPicture() => World.Com<PaintingCom>()?.GetShotcut.FinishWriting();

// The source tree that this program was built in; null for a published program.
static string? SourceFolder()
{
    for (var folder = Paths.Program; folder != null; folder = Path.GetDirectoryName(folder))
        if (File.Exists(Path.Combine(folder, "Tovix.slnx"))) return Path.Combine(folder, "src");
    return null;
}

static void WarmUp(Options options)
{
    if (options is { IsWelcoming: true, SceneFile: null }) WelcomeScene.Preload();
    _ = Task.Run(options.ReadsLines ? CommandJson.Prepare : MessageTypes.Load);
    PaintedSkies.Preload();
    TextPainter.LoadFonts();
}

static int Fail(string reason, int status)
{
    Log.Print($"tovix: {reason}");
    return status;
}
