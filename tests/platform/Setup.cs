using System.Runtime.CompilerServices;

// The frame loop, the scene and the log are global, so tests cannot run in parallel. One collection also makes their order the
// same in every run, so a failure can be reproduced.
[assembly: Xunit.CollectionBehavior(Xunit.CollectionBehavior.CollectionPerAssembly)]
[assembly: Tovix.LoggedErrors.FailTest]

namespace Tovix.Platform.Tests;

public static class Setup
{
    /// <summary>
    /// Whether the tests draw as on a computer with a graphics card. <c>./test</c> runs some of them a second time like that, because tests
    /// are usually drawn by the processor, but most users have a card.
    /// </summary>
    public static bool HasCard { get; } = Environment.GetEnvironmentVariable("TOVIX_TEST_CARD") == "1";

    /// <summary>Redirects the data folder to a temporary one, so that tests never touch the user's files.</summary>
    [ModuleInitializer]
    internal static void UseOwnFolder()
    {
        var folder = Directory.CreateTempSubdirectory("tovix-tests-").FullName;
        Paths.Data = Path.Combine(folder, "files");
        Paths.Pictures = Path.Combine(folder, "pictures");
        if (HasCard) Prefs.Set("quality", "card");
        AppDomain.CurrentDomain.ProcessExit += (_, _) =>
        {
            try { Directory.Delete(folder, recursive: true); } catch (IOException) { }
        };
    }
}
