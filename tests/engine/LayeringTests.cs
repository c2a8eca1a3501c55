using System.Runtime.CompilerServices;
using System.Text.RegularExpressions;
using Xunit;

namespace Tovix.Tests;

/// <summary>
/// Neither the engine's nor the platform's namespaces follow the folders, so the compiler cannot keep the folders layered. These tests read
/// the sources instead.
/// </summary>
public sealed class LayeringTests
{
    // Queue<T> and Stack<T> are collections; the platform has types of the same names.
    const string NoTypeUse = @"//.*|(?<!\$)""(?:\\.|[^""\\\n])*""|\b(?:Queue|Stack)<";
    const string TopLevelType = @"^(?:\w+ )*(?:class|struct|enum|interface|record) (\w+)";
    // A name after a dot is a member, and so is one before a parenthesis unless it is a constructor call.
    const string TypeUse = @"(?<=\bnew )\w+|(?<![\w.])\w+\b(?!\()";

    /// <summary>
    /// The asset library adds what it has fetched to the scene, between two edits, and finds packages that the scene has loaded.
    /// </summary>
    static readonly string[] engineExceptions =
    [
        "assets/library/LabAssetsTools.cs uses AssetsCom",
        "assets/library/LabAssetsTools.cs uses PendingEdit",
        "assets/catalogue/ResModel.cs uses AssetsCom",
    ];

    static readonly string[] platformExceptions =
    [
        "log/Log.cs uses Paths",
        "log/LogLine.cs uses Text",
    ];

    // The domain folders are all that are not listed.
    static int EngineLayer(string path) => Folder(path) switch
    {
        "core" => 0,
        "rendering" or "assets" => 1,
        "ui" or "devtools" or "startup" => 3,
        _ => 2,
    };

    static int PlatformLayer(string path) => Folder(path) switch
    {
        "space" or "objects" or "log" => 0,
        "loop" => path == "loop/Loop.cs" ? 0 : 2,   // scene objects register with the loop, but know none of its steps
        _ => 1,
    };

    static string Folder(string path) => path.Split('/')[0];

    [Fact]
    public void The_engine_uses_only_types_of_its_own_layer_and_of_lower_ones() =>
        Check("engine", EngineLayer, "ui/", "BaseView", engineExceptions);

    [Fact]
    public void The_platform_uses_only_types_of_its_own_layer_and_of_lower_ones() =>
        Check("platform", PlatformLayer, "loop/", "Pace", platformExceptions);

    static void Check(string project, Func<string, int> layerOf, string knownFolder, string knownType, string[] allowed)
    {
        var root = Path.Combine(SourceFolder(), project);
        var sources = Directory.EnumerateFiles(root, "*.cs", SearchOption.AllDirectories)
            .Select(file => Path.GetRelativePath(root, file).Replace('\\', '/'))
            .Where(static path => !path.StartsWith("obj/") && !path.StartsWith("bin/"))
            .ToDictionary(static path => path, path => Regex.Replace(File.ReadAllText($"{root}/{path}"), NoTypeUse, ""));
        // A partial type belongs to the lowest layer that declares a part of it.
        var declaredIn = sources
            .SelectMany(static s => Regex.Matches(s.Value, TopLevelType, RegexOptions.Multiline), static (s, type) => (s.Key, type))
            .GroupBy(static d => d.type.Groups[1].Value, static d => d.Key)
            .ToDictionary(static paths => paths.Key, paths => paths.MinBy(layerOf)!);
        Assert.StartsWith(knownFolder, declaredIn[knownType]);

        var violations =
            from source in sources
            from name in Regex.Matches(source.Value, TypeUse).Select(static m => m.Value).Distinct()
            where declaredIn.TryGetValue(name, out var path) && layerOf(path) > layerOf(source.Key)
            where !allowed.Contains($"{source.Key} uses {name}")
            select $"{source.Key} uses {name} of {declaredIn[name]}";
        Assert.True(!violations.Any(), string.Join("\n", violations));
    }

    static string SourceFolder([CallerFilePath] string thisFile = "") => Path.GetFullPath($"{thisFile}/../../../src");
}
