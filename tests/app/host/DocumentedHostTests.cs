/*
 * Extracts the example host from the documentation, runs it with "dotnet run" in a temporary
 * folder and checks its exit code and the two pictures it writes. The example starts the program
 * through a generated "run" script, which leads to the copy beside the tests.
 */
using System.Diagnostics;
using System.Runtime.CompilerServices;
using System.Text.RegularExpressions;
using Tovix.Platform;
using Xunit;

namespace Tovix.App.Tests;

public sealed partial class DocumentedHostTests
{
    /// <summary>
    /// The lazy match ends at the first closing fence, and the test uses only the first match, so
    /// the host must stay the first cs block of the document.
    /// </summary>
    [GeneratedRegex("```cs\n(.*?)```", RegexOptions.Singleline)] private static partial Regex Code();

    [Fact]
    public async Task The_small_host_in_the_documentation_gets_its_page_and_its_normal_map()
    {
        var folder = Directory.CreateTempSubdirectory("tovix-host-").FullName;
        try
        {
            File.WriteAllText(Path.Combine(folder, "host.cs"), Code().Match(File.ReadAllText(Document())).Groups[1].Value);
            var run = Path.Combine(folder, "run");
            // With exec the program replaces the shell, so the host talks to it directly; "$@"
            // passes on the host's own arguments.
            File.WriteAllText(run, $"#!/bin/sh\nexec {ProgramProcess.ShellCommand} --data '{folder}/data' \"$@\"\n");
            if (!OperatingSystem.IsWindows()) File.SetUnixFileMode(run, UnixFileMode.UserRead | UnixFileMode.UserExecute);
            using var host = Process.Start(new ProcessStartInfo("dotnet", ["run", "host.cs"])
            {
                WorkingDirectory = folder,
                RedirectStandardError = true,
            })!;
            // Reads to the end before waiting for the exit, because a full error pipe would block
            // the host.
            var log = await host.StandardError.ReadToEndAsync().WaitAsync(TimeSpan.FromMinutes(5));
            await host.WaitForExitAsync();
            Assert.True(host.ExitCode == 0, log);

            var page = Pixels.Decode(File.ReadAllBytes(Path.Combine(folder, "page.png")))!;
            var normals = Pixels.Decode(File.ReadAllBytes(Path.Combine(folder, "normals.png")))!;
            Assert.Equal((600, 800), (page.Width, page.Height));
            Assert.True(CountColors(page) > 100);   // paper, sky and stripes have less than ten
            Assert.True(CountColors(normals) > 100);
            Assert.False(Directory.Exists(Path.Combine(folder, "data", "scenes")));   // where the work of crashed hosts is kept
        }
        finally { Directory.Delete(folder, recursive: true); }
    }

    static int CountColors(Pixels picture)
    {
        var colors = new HashSet<System.Numerics.Vector4>();
        for (var y = 0; y < picture.Height; y++)
            for (var x = 0; x < picture.Width; x++) colors.Add(picture[x, y]);
        return colors.Count;
    }

    /// <summary>
    /// The compiler supplies this source file's path. The four steps up remove the file name, host,
    /// app and tests, so moving the file breaks the path.
    /// </summary>
    static string Document([CallerFilePath] string thisFile = "") => Path.GetFullPath($"{thisFile}/../../../../docs/hosts.md");
}
