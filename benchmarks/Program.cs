using Tovix.Benchmarks;
using Tovix.Platform;

// The first case of a table is its baseline.
(string Title, Func<Case[]> Cases)[] tables =
[
    ("Blending ten layers of 1080 x 1920, in ten blend modes", () => LayerBlending.Cases(modeCount: 10)),
    ("Blending ten layers of 1080 x 1920, all normal", () => LayerBlending.Cases(modeCount: 1)),
    ("A live manga frame while the view turns (goal: at most 1.5 times the baseline)", MangaFrame.Cases),
];

var data = Directory.CreateTempSubdirectory("tovix-bench-");
Paths.Data = data.FullName;
if (Window.Open("Benchmarks", 1280, 800, offscreen: true) is { } reason)
{
    Console.Error.WriteLine($"bench: cannot render offscreen: {reason}");
    return 1;
}
BenchHost.Start();
Console.WriteLine($"{Gpu.Renderer}, {Environment.ProcessorCount} processors");
foreach (var (title, cases) in tables)
    if (args.All(word => title.Contains(word, StringComparison.OrdinalIgnoreCase))) Table.Print(title, cases());
Window.Close();
data.Delete(recursive: true);
return 0;
