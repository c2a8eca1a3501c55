using System.Runtime.CompilerServices;
using System.Text.RegularExpressions;
using Xunit;

namespace Tovix.Tests;

/// <summary>
/// The engine is one assembly and its namespaces do not follow its folders, so the compiler cannot keep the folders layered.
/// This test reads the sources instead.
/// </summary>
public sealed class LayeringTests
{
    const string CommentsAndPlainStrings = @"//.*|(?<!\$)""(?:\\.|[^""\\\n])*""";
    const string TopLevelType = @"^(?:\w+ )*(?:class|struct|enum|interface|record) (\w+)";
    // A name after a dot is a member, and so is one before a parenthesis unless it is a constructor call.
    const string TypeUse = @"(?<=\bnew )\w+|(?<![\w.])\w+\b(?!\()";

    /// <summary>A folder may use the types of its own layer and of lower ones. The domain folders are all that are not listed.</summary>
    static int LayerOf(string path) => path.Split('/')[0] switch
    {
        "core" => 0,
        "ui" or "devtools" or "startup" => 2,
        _ => 1,
    };

    [Fact]
    public void The_core_uses_no_other_folder_and_the_domain_does_not_use_the_interface()
    {
        var root = EngineFolder();
        var sources = Directory.EnumerateFiles(root, "*.cs", SearchOption.AllDirectories)
            .Select(file => Path.GetRelativePath(root, file).Replace('\\', '/'))
            .Where(static path => !path.StartsWith("obj/") && !path.StartsWith("bin/"))
            .ToDictionary(static path => path, path => Regex.Replace(File.ReadAllText($"{root}/{path}"), CommentsAndPlainStrings, ""));
        // A partial type belongs to the lowest layer that declares a part of it.
        var declaredIn = sources
            .SelectMany(static s => Regex.Matches(s.Value, TopLevelType, RegexOptions.Multiline), static (s, type) => (s.Key, type))
            .GroupBy(static d => d.type.Groups[1].Value, static d => d.Key)
            .ToDictionary(static paths => paths.Key, static paths => paths.MinBy(LayerOf)!);
        Assert.StartsWith("ui/", declaredIn["BaseView"]);

        var violations =
            from source in sources
            from name in Regex.Matches(source.Value, TypeUse).Select(static m => m.Value).Distinct()
            where declaredIn.TryGetValue(name, out var path) && LayerOf(path) > LayerOf(source.Key)
            select $"{source.Key} uses {name} of {declaredIn[name]}";
        Assert.True(!violations.Any(), string.Join("\n", violations));
    }

    static string EngineFolder([CallerFilePath] string thisFile = "") => Path.GetFullPath($"{thisFile}/../../../src/engine");
}
