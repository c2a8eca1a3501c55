using Tovix.App;
using Tovix.Platform;
using Tovix3;
using Tovix3.Skies;

CHeap.Keep();
var (options, wrong) = Options.Read(args);
if (wrong != null) return Fail(wrong, status: 2);
if (options.WantsHelp)
{
    Console.Write(Options.Help);
    return 0;
}
if (options.Data is { } data) Paths.Data = data;
// On other threads, while the window opens.
PaintedSkies.Preload();
_ = Task.Run(TextPainter.LoadFonts);
if (options.ReadsLines) _ = Task.Run(CommandJson.Prepare);
if (Window.Open("Tovix", options.Width, options.Height, options.Offscreen) is { } reason)
    return Fail(options.Offscreen ? $"no drawing without a window: {reason}" : $"no window: {reason}; --offscreen runs without one", status: 1);

var output = options.ReadsLines ? new StandardOutput() : null;
var script = output == null ? null : new Script(output.Print);
var session = new Session(options.HostIsOutside ? null : new LocalHost(), script);
Engine.Start(session);
if (options.Gallery) Gallery.Open();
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
