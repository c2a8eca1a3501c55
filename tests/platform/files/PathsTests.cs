/*
 * Tests that Paths.Inside joins a root and a relative name only if the result stays below the
 * root, and returns null otherwise. The constructor builds a root with links that stay inside,
 * lead out or loop; the names in the tests refer to this layout.
 */
using Xunit;

namespace Tovix.Platform.Tests;

public sealed class PathsTests : IDisposable
{
    readonly string folder = Directory.CreateTempSubdirectory("tovix-paths-").FullName;
    string Root => Path.Combine(folder, "root");

    public PathsTests()
    {
        Directory.CreateDirectory(Path.Combine(Root, "real"));
        // Its path begins with that of the root, so comparing text without a separator would take
        // it for a folder inside.
        Directory.CreateDirectory(Path.Combine(folder, "root-neighbour"));
        Directory.CreateSymbolicLink(Path.Combine(Root, "out"), folder);
        Directory.CreateSymbolicLink(Path.Combine(Root, "neighbour"), Path.Combine(folder, "root-neighbour"));
        // Relative to the root, this leads to the parent of the temporary folder.
        Directory.CreateSymbolicLink(Path.Combine(Root, "up"), "../..");
        Directory.CreateSymbolicLink(Path.Combine(Root, "second"), "out");
        Directory.CreateSymbolicLink(Path.Combine(Root, "loop"), "loop");
        Directory.CreateSymbolicLink(Path.Combine(Root, "real", "home"), "../real");
    }

    /// <summary>
    /// A recursive delete removes links without entering them, which matters because some lead to
    /// folders outside.
    /// </summary>
    public void Dispose() => Directory.Delete(folder, recursive: true);

    /// <summary>
    /// Dots are refused only as a whole segment, so "..a" passes. real/home is a link that stays
    /// inside; the result keeps the name as given instead of the link's target, and the file need
    /// not exist.
    /// </summary>
    [Theory]
    [InlineData("a")]
    [InlineData("ch/movable/a1.txb")]
    [InlineData("场景/第一页 (2).tovix")]
    [InlineData("..a/b..")]
    [InlineData("real/home/x")]
    public void Plain_relative_names_resolve_below_the_root(string name) =>
        Assert.Equal(Path.Combine(Root, name), Paths.Inside(Root, name));

    /// <summary>
    /// The form of the name counts, not just where it leads: "a/.." and "./a" would stay within the
    /// root and are refused all the same. Backslashes and drive letters are refused on Unix, too.
    /// </summary>
    [Theory]
    [InlineData(null)]
    [InlineData("")]
    [InlineData("/")]
    [InlineData("/etc/passwd")]
    [InlineData("..")]
    [InlineData("../x")]
    [InlineData("a/../../x")]
    [InlineData("a/..")]
    [InlineData("./a")]
    [InlineData("a//b")]
    [InlineData("a/")]
    [InlineData(@"a\b")]
    [InlineData(@"..\x")]
    [InlineData(@"\\server\share")]
    [InlineData("C:/x")]
    [InlineData("c:x")]
    [InlineData("a\0b")]
    [InlineData("a\nb")]
    [InlineData("out/x")]
    [InlineData("out")]
    [InlineData("neighbour/x")]
    [InlineData("up/x")]
    [InlineData("second/x")]
    [InlineData("loop/x")]
    public void Unsafe_names_are_refused(string? name) => Assert.Null(Paths.Inside(Root, name));

    [Fact]
    public void Very_long_names_are_refused() => Assert.Null(Paths.Inside(Root, new string('a', 100_000)));

    [Fact]
    public void A_root_that_is_itself_a_link_counts_as_the_folder_it_leads_to()
    {
        var link = Path.Combine(folder, "link");
        Directory.CreateSymbolicLink(link, Root);
        // The result starts with the link, although the check has to compare with the folder
        // behind it.
        Assert.Equal(Path.Combine(link, "real/x"), Paths.Inside(link, "real/x"));
        Assert.Null(Paths.Inside(link, "out/x"));
    }
}
