/*
 * Searches the Markdown files with regular expressions and looks up what they mention, either on
 * disk or among the words of the source files. The list of files and the root folder are found
 * once and shared by both tests. One test covers links and names in backticks, the other the table
 * of folders in the source's README.
 */
using System.Runtime.CompilerServices;
using System.Text.RegularExpressions;
using Xunit;

namespace Tovix.Tests;

/// <summary>Whatever the Markdown files link to or name in backticks has to exist, so that a change of the code reminds of them.</summary>
public sealed partial class DocumentationTests
{
    /// <summary>
    /// Has to stay above the list of files, because static fields are initialized in the order of
    /// the text.
    /// </summary>
    static readonly string root = Root();
    static readonly string[] files = [.. new[] { "src", "tests", "docs" }
        .SelectMany(static folder => Directory.EnumerateFiles($"{root}/{folder}", "*", SearchOption.AllDirectories))
        .Select(static path => path.Replace('\\', '/')).Where(static path => !BuildOutput().IsMatch(path))];

    [GeneratedRegex("/(?:bin|obj)/")] private static partial Regex BuildOutput();
    [GeneratedRegex(@"^```.*?^```", RegexOptions.Multiline | RegexOptions.Singleline)] private static partial Regex CodeBlock();
    /// <summary>
    /// Stops at a # and rejects a colon, so a heading after a path is cut off, and web addresses
    /// and links within a page are skipped.
    /// </summary>
    [GeneratedRegex(@"\]\(([^)#:]+)[)#]")] private static partial Regex Link();
    // A name, a member of a type, or a path. An ellipsis stands for the rest of a name.
    [GeneratedRegex(@"`(…?\w+…?(?:[./]\w+)*)`")] private static partial Regex Reference();
    [GeneratedRegex(@"^\| (?<project>\*\*)?(?<folders>`[^|]*`)", RegexOptions.Multiline)] private static partial Regex MapRow();
    [GeneratedRegex(@"\w+")] private static partial Regex Word();

    [Fact]
    public void Documents_name_only_what_exists()
    {
        // Comments are removed first, so a name that survives only in a comment counts as missing.
        var names = files.Where(static path => Path.GetExtension(path) is ".cs" or ".proto" or ".glsl" or ".json")
            .SelectMany(static path => Word().Matches(Regex.Replace(File.ReadAllText(path), "//.*", "")).Select(static word => word.Value))
            .ToHashSet();
        // Links are resolved from the folder of their document, names in backticks from the root.
        var missing =
            from document in files.Where(static path => path.EndsWith(".md")).Concat([$"{root}/README.md", $"{root}/CONTRIBUTING.md"])
            let text = CodeBlock().Replace(File.ReadAllText(document), "")
            from name in Link().Matches(text).Select(static link => link.Groups[1].Value)
                .Where(link => !Path.Exists(Path.Combine(Path.GetDirectoryName(document)!, link)))
                .Concat(Reference().Matches(text).Select(static reference => reference.Groups[1].Value).Where(name => !Exists(name, names)))
            select $"{Path.GetRelativePath(root, document)} names {name}";
        Assert.Equal([], missing);
    }

    [Fact]
    public void The_map_of_the_source_lists_folders_that_exist()
    {
        // Ends before the dependencies, whose rows could be taken for folders.
        var map = File.ReadAllText($"{root}/src/README.md").Split("\nDependencies")[0];
        var project = "";
        var folders = new List<string>();
        foreach (Match row in MapRow().Matches(map))
        {
            var names = Word().Matches(row.Groups["folders"].Value).Select(static name => name.Value).ToArray();
            // A bold row begins a project, and the plain rows after it list its folders: scene
            // below engine becomes engine/scene. The order of the rows therefore matters.
            if (row.Groups["project"].Success) project = names[0];
            folders.AddRange(row.Groups["project"].Success ? names : names.Select(name => $"{project}/{name}"));
        }
        // Without this, a table that the pattern no longer matches would give an empty list and
        // pass.
        Assert.Contains("engine/scene", folders);
        Assert.Equal([], folders.Where(static folder => !Directory.Exists($"{root}/src/{folder}")));
    }

    // Words in lower case are often no names of the code, so only source files and capitalized names are looked up.
    static bool Exists(string reference, HashSet<string> names) =>
        Path.GetExtension(reference) is ".cs" or ".proto" or ".glsl"
            ? Array.Exists(files, path => path.EndsWith($"/{reference}"))
            : File.Exists($"{root}/{reference}") || reference.Split('.', '/').Where(static part => char.IsUpper(part.TrimStart('…')[0]))
                .All(part => names.Contains(part) || part.Contains('…') && names.Any(Pattern(part).IsMatch));

    /// <summary>
    /// An ellipsis stands for at least one character: Lay…Com becomes ^Lay\w+Com$ and finds
    /// LayerCom.
    /// </summary>
    static Regex Pattern(string shortened) => new($"^{shortened.Replace("…", @"\w+")}$");

    /// <summary>
    /// The compiler fills in the path of this source file. The three steps up remove the file name,
    /// engine and tests, so the count has to change if the file moves to another depth.
    /// </summary>
    static string Root([CallerFilePath] string thisFile = "") => Path.GetFullPath($"{thisFile}/../../..");
}
