using Tovix.Platform;

namespace Tovix.Benchmarks;

/// <summary>Whole frames, interface included, while the view is dragged. The unit is one bare pass of the driver over all pixels.</summary>
static class OrbitFrame
{
    public static Case[] Cases()
    {
        var pass = new BarePass(Gpu.Gl, (int)Window.SizePx.X, (int)Window.SizePx.Y);
        Action? shown = null;
        return
        [
            new("bare pass", pass.Run),
            Row("empty scene", BenchScenes.Empty, goal: 6),
            Row("1 figure", static () => BenchScenes.Figures(1), goal: 10),
            Row("5 figures", static () => BenchScenes.Figures(5), goal: 13),
            Row("20 figures", static () => BenchScenes.Figures(20), goal: 18),
            Row("500 chairs", static () => BenchScenes.Chairs(500), goal: 25),
        ];

        Case Row(string name, Action build, double goal) => new(name, Orbit.Turn, () => Show(build), goal);

        void Show(Action build)
        {
            if (shown == build) return;
            shown = build;
            build();
            Orbit.Begin();
        }
    }
}
