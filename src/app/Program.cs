using System.Runtime;
using Tovix.App;
using Tovix.Platform;
using Tovix3;
using Tovix3.Skies;

CHeap.Keep();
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
if (options.DataFolder is { } data) Paths.Data = data;
// Warm up on background threads while the window opens. The profile lists the methods that the last start had to compile.
ProfileOptimization.SetProfileRoot(Paths.Data);
ProfileOptimization.StartProfile("startup.profile");
PaintedSkies.Preload();
_ = Task.Run(TextPainter.LoadFonts);
_ = Task.Run(CommandJson.Prepare);
if (Window.Open("Tovix", options.Width, options.Height, options.Offscreen) is { } reason)
    return Fail(options.Offscreen
        ? $"cannot render offscreen: {reason}"
        : $"cannot open a window: {reason}; use --offscreen to run without one", status: 1);

var output = options.ReadsLines ? new StandardOutput() : null;
var script = output == null ? null : new Script(output.Print);
var isInteractive = !options.Script && options.LabEntry == null;
var needsEngine = Lab.Find(options.LabEntry ?? "")?.NeedsEngine ?? true;
var localHost = needsEngine && !options.ExternalHost
    ? new LocalHost(options.SceneFile, options.LabEntry) { IsInteractive = isInteractive }
    : null;
var session = new Session(localHost, script, needsEngine);
if (needsEngine) Engine.Start(session);
else Lab.Open(options.LabEntry!);
if (script != null) StandardInput.Feed(script);
while (!session.Ended && output is not { Closed: true })
{
    session.Frame();
    output?.Flush();
}
Window.Close();
return 0;

static int Fail(string reason, int status)
{
    Console.Error.WriteLine($"tovix: {reason}");
    return status;
}
