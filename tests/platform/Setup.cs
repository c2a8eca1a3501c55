using System.Runtime.CompilerServices;

// The frame loop, the scene and the log are global, so tests cannot run in parallel.
[assembly: Xunit.CollectionBehavior(DisableTestParallelization = true)]
[assembly: Tovix.LoggedErrors.FailTest]

namespace Tovix.Platform.Tests;

static class Setup
{
    /// <summary>The tests' own data folder, so that nobody's real one is touched.</summary>
    [ModuleInitializer]
    internal static void UseOwnFolder()
    {
        var folder = Directory.CreateTempSubdirectory("tovix-tests-").FullName;
        Paths.Data = Path.Combine(folder, "files");
        AppDomain.CurrentDomain.ProcessExit += (_, _) =>
        {
            try { Directory.Delete(folder, recursive: true); } catch (IOException) { }
        };
    }
}
