using System.Diagnostics;
using Tovix.Platform;
using Xunit;

namespace Tovix.App.Tests;

public class StartupTests
{
    // In a process of its own, because other tests may have started a capture in this one.
    [Fact]
    public async Task A_start_without_motion_capture_does_not_load_its_runtime()
    {
        var data = Path.Combine(Paths.Data, "startup", "files");
        string[] arguments =
        [
            // The program's own dependency list does not know where the native libraries are in this folder.
            "exec", "--depsfile", Path.Combine(Paths.Program, "Tovix.App.Tests.deps.json"),
            Path.Combine(Paths.Program, "tovix.dll"), "--offscreen", "--script", "--data", data,
        ];
        using var program = Process.Start(new ProcessStartInfo("dotnet", arguments)
        {
            RedirectStandardInput = true,
            RedirectStandardOutput = true,
            RedirectStandardError = true,
        })!;
        try
        {
            using var timeout = new CancellationTokenSource(TimeSpan.FromMinutes(2));
            program.BeginErrorReadLine();
            program.StandardInput.WriteLine("""{"frames":2}""");
            program.StandardInput.WriteLine("""{"tree":"ui"}""");
            while (await program.StandardOutput.ReadLineAsync(timeout.Token) is { } line && !line.StartsWith("{\"tree\"")) { }

            var modules = program.Modules.Cast<ProcessModule>().Select(static module => module.ModuleName).ToArray();
            Assert.Contains(modules, static name => name.Contains("SkiaSharp"));
            Assert.DoesNotContain(modules, static name => name.Contains("onnx", StringComparison.OrdinalIgnoreCase));
        }
        finally
        {
            program.Kill();
        }
    }
}
