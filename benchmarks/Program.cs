/*
 * Runs the benchmarks whose titles match the first argument, or all without arguments. It opens an
 * offscreen window over a temporary data directory, prints the tables of cases first and then the
 * measurements that print themselves, and cleans up in Close. With "shoot" as the first argument
 * it takes pictures instead and ends.
 */
using Tovix.Benchmarks;
using Tovix.Platform;
using static Tovix3.OpenPainting.Types;

// The tables hold functions and not cases, because no window is open yet when this array is
// filled.
Table[] tables =
[
    new("Start to the first picture, in a window", Startup.Cases) { WarmUpRuns = 0, TimedRuns = 1 },
    new("A frame while the view turns, 1280 x 800", DragFrame.InSmallWindow) { RatioName = "passes" },
    new("A frame while the view turns, 1920 x 1080", DragFrame.InFullHd) { RatioName = "passes" },
    new("A frame while the view turns around a prop", DragFrame.AroundProps),
    new("A frame while the hand of a figure is dragged, and while the same view turns", DragFrame.OfHand),
    new("Blending ten layers of 1080 x 1920, in ten blend modes", () => LayerBlending.Cases(modeCount: 10, goal: 0.2)),
    new("Blending ten layers of 1080 x 1920, all normal", () => LayerBlending.Cases(modeCount: 1, goal: 0.4)),
    new("A live manga frame", () => PageFrame.Cases(PaintingType.Manga, "1")),
    new("A live illustration frame", () => PageFrame.Cases(PaintingType.Normal, "2")),
];

const int Width = 1280;
const int Height = 800;

CHeap.Keep();
var data = Directory.CreateTempSubdirectory("tovix-bench-");
Paths.Data = data.FullName;
// Open returns null when it succeeds, and otherwise the reason why it failed.
if (Window.Open("Benchmarks", Width, Height, offscreen: true) is { } reason)
{
    Console.Error.WriteLine($"bench: cannot render offscreen: {reason}");
    return 1;
}
AppDomain.CurrentDomain.UnhandledException += static (_, _) => Startup.End();   // or its programs would go on
Quality.Fixed = Quality.Moving;
BenchHost.Start();
Console.WriteLine($"{Gpu.Renderer}, {Environment.ProcessorCount} processors");
if (args is ["shoot", ..])
{
    // Exactly two more arguments, both whole numbers, choose a part. Any other number of them
    // takes the complete shoot.
    if (args is [_, var part, var count]) PracticeShoot.Take(int.Parse(part), int.Parse(count));
    else Shoot.Take(isComplete: true);
    Close();
    return 0;
}
foreach (var table in tables)
{
    if (!Matches(table.Title, argument: 0)) continue;
    // A table may leave another size behind, as the one in 1920 x 1080 does.
    Screen.Resize(Width, Height);
    table.Print(row => Matches(row, argument: 1));
}
Screen.Resize(Width, Height);
if (Matches(CaptureAccuracy.Title, argument: 0)) CaptureAccuracy.Print(isComplete: args.Contains("all"));
if (Matches(Allocations.Title, argument: 0)) Allocations.Print();
if (Matches(UndoSteps.Title, argument: 0)) UndoSteps.Print();
if (Matches(ClothFolding.Title, argument: 0)) ClothFolding.Print();
if (Matches(ManyProps.Title, argument: 0)) ManyProps.Print();
if (Matches(Export.Title, argument: 0)) Export.Print();
if (Matches(RestMemory.Title, argument: 0)) RestMemory.Print();
Close();
return 0;

void Close()
{
    // The started programs keep their data below this directory, so they have to end before it is
    // deleted.
    Startup.End();
    Window.Close();
    data.Delete(recursive: true);
}

// A missing argument matches everything. With "turns" and "figure", only tables with "turns" in
// the title run, and of those only the rows that contain "figure".
bool Matches(string name, int argument) => argument >= args.Length || name.Contains(args[argument], StringComparison.OrdinalIgnoreCase);
