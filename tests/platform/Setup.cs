using System.Runtime.CompilerServices;
using Tovix.Platform;

// The frame, the scene and the log are one each for the whole process.
[assembly: Xunit.CollectionBehavior(DisableTestParallelization = true)]

namespace Tovix.Tests;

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
