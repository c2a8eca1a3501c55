using System.Runtime.CompilerServices;

// The frame loop, the scene and the log are global, so tests cannot run in parallel. One collection also makes their order the
// same in every run, so a failure can be reproduced.
[assembly: Xunit.CollectionBehavior(Xunit.CollectionBehavior.CollectionPerAssembly)]
[assembly: Tovix.LoggedErrors.FailTest]

namespace Tovix.Platform.Tests;

static class Setup
{
    /// <summary>Redirects the data folder to a temporary one, so that tests never touch the user's files.</summary>
    [ModuleInitializer]
    internal static void UseOwnFolder()
    {
        var folder = Directory.CreateTempSubdirectory("tovix-tests-").FullName;
        Paths.Data = Path.Combine(folder, "files");
        Paths.Pictures = Path.Combine(folder, "pictures");
        AppDomain.CurrentDomain.ProcessExit += (_, _) =>
        {
            try { Directory.Delete(folder, recursive: true); } catch (IOException) { }
        };
    }
}
