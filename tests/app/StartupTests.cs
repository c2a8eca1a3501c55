using System.Diagnostics;
using Xunit;

namespace Tovix.App.Tests;

public class StartupTests
{
    // In a process of its own, because other tests may have started a capture in this one.
    [Fact]
    public async Task A_start_without_motion_capture_does_not_load_its_runtime()
    {
        using var program = new ProgramProcess("--script");
        program.Send("""{"frames":2}""");
        program.Send("""{"tree":"ui"}""");
        await program.ReadUntil(static answer => answer["tree"] != null);

        var modules = program.Process.Modules.Cast<ProcessModule>().Select(static module => module.ModuleName).ToArray();
        Assert.Contains(modules, static name => name.Contains("SkiaSharp"));
        Assert.DoesNotContain(modules, static name => name.Contains("onnx", StringComparison.OrdinalIgnoreCase));
    }

    [Fact]
    public async Task Once_the_first_picture_is_refined_nothing_draws_it_again()
    {
        using var program = new ProgramProcess("--script");
        program.Send("""{"frames":60}""");
        var before = await CountPictures();
        program.Send("""{"frames":180}""");
        Assert.Equal(before, await CountPictures());

        async Task<int> CountPictures()
        {
            program.Send("""{"stats":true}""");
            var answers = await program.ReadUntil(static answer => answer["stats"] != null);
            return (int)answers[^1]!["stats"]!["stages"]!["scene"]!["runs"]!;
        }
    }
}
