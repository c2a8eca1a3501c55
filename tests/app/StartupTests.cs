/*
 * Starts the program in script mode as a separate process and observes from outside what a start
 * loads, writes to disk and draws. The evidence is the process's module list, the size of the
 * shader cache on disk and the stats replies.
 */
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
        // The reply to the last line shows that both frames have run. The input stays open, so the
        // process still lives when its modules are listed.
        await program.ReadUntil(static answer => answer["tree"] != null);

        var modules = program.Process.Modules.Cast<ProcessModule>().Select(static module => module.ModuleName).ToArray();
        // Proves that the list does include loaded libraries; without it, the absence below would
        // mean little.
        Assert.Contains(modules, static name => name.Contains("SkiaSharp"));
        Assert.DoesNotContain(modules, static name => name.Contains("onnx", StringComparison.OrdinalIgnoreCase));
    }

    [Fact]
    public async Task The_shader_cache_reserves_its_disk_space_so_that_a_full_disk_does_not_end_the_program()
    {
        const string Variable = "MESA_SHADER_CACHE_DIR";
        var folder = Directory.CreateTempSubdirectory().FullName;
        // The child process inherits the variable, so it must be set before the start. The finally
        // block removes it again for other tests.
        Environment.SetEnvironmentVariable(Variable, folder);
        try
        {
            using var program = new ProgramProcess("--script");
            program.Process.StandardInput.Close();
            Assert.Equal(0, await program.WaitForExit());

            var index = Path.Combine(folder, "mesa_shader_cache", "index");
            // Asks for the allocated blocks, not the file length, which would look right for a
            // sparse file too. At 512 bytes each, 1,300,000 bytes take at least 2540 blocks.
            using var stat = Process.Start(new ProcessStartInfo("stat", ["-c", "%b", index]) { RedirectStandardOutput = true })!;
            const int BlockBytes = 512;
            Assert.InRange(BlockBytes * int.Parse(stat.StandardOutput.ReadToEnd()), 1_300_000, int.MaxValue);
        }
        finally
        {
            Environment.SetEnvironmentVariable(Variable, null);
            Directory.Delete(folder, recursive: true);
        }
    }

    [Fact]
    public async Task Once_the_first_picture_is_refined_nothing_draws_it_again()
    {
        using var program = new ProgramProcess("--script");
        program.Send("""{"frames":60}""");
        var before = await CountPictures();
        program.Send("""{"frames":180}""");
        // 180 further frames must not add a single run of the scene stage.
        Assert.Equal(before, await CountPictures());

        async Task<int> CountPictures()
        {
            program.Send("""{"stats":true}""");
            var answers = await program.ReadUntil(static answer => answer["stats"] != null);
            return (int)answers[^1]!["stats"]!["stages"]!["scene"]!["runs"]!;
        }
    }
}
