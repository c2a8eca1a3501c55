/*
 * Tests that Files.Write replaces a file without disturbing what surrounds it: links, file modes,
 * protected files, special files and the temporary files of other processes. xUnit creates a new
 * instance for each test case, so each one works in its own temporary folder, which Dispose
 * removes. Tests that provoke an error announce its text to LoggedErrors before the call.
 */
using System.Diagnostics;
using System.Runtime.Versioning;
using Xunit;

namespace Tovix.Platform.Tests;

/// <summary>
/// This only informs the platform analyzer, which would otherwise warn about the Unix file modes;
/// it does not skip the tests at run time.
/// </summary>
[UnsupportedOSPlatform("windows")]
public sealed class FilesTests : IDisposable
{
    const UnixFileMode OwnerOnly = UnixFileMode.UserRead | UnixFileMode.UserWrite;

    readonly string folder = Directory.CreateTempSubdirectory("tovix-files-").FullName;

    public void Dispose() => Directory.Delete(folder, recursive: true);

    string PathOf(string name) => Path.Combine(folder, name);

    string CreateFile(string name)
    {
        File.WriteAllText(PathOf(name), "old");
        return PathOf(name);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Writing_follows_a_chain_of_symbolic_links(bool targetExists)
    {
        if (targetExists) CreateFile("scene");
        Directory.CreateDirectory(PathOf("links"));
        // The target is relative to the folder of the link, so links/inner leads to scene beside
        // that folder. Without the target the chain dangles, and the write has to create scene at
        // its end.
        File.CreateSymbolicLink(PathOf("links/inner"), "../scene");
        File.CreateSymbolicLink(PathOf("outer"), "links/inner");

        Assert.True(Files.Write(PathOf("outer"), "new"));

        Assert.Equal("new", File.ReadAllText(PathOf("scene")));
        Assert.Equal("links/inner", new FileInfo(PathOf("outer")).LinkTarget);
    }

    [Theory]
    [InlineData(OwnerOnly)]
    [InlineData(OwnerOnly | UnixFileMode.GroupWrite | UnixFileMode.OtherWrite)]   // The usual umask would remove these.
    public void Writing_keeps_the_file_mode(UnixFileMode mode)
    {
        var path = CreateFile("scene");
        // Changing the mode of an existing file is not subject to the umask, so the wide mode
        // really is in place before the write.
        File.SetUnixFileMode(path, mode);

        Assert.True(Files.Write(path, "new"));

        Assert.Equal(mode, File.GetUnixFileMode(path));
        Assert.Equal("new", File.ReadAllText(path));
    }

    [Fact]
    public void A_write_protected_file_is_not_replaced()
    {
        var path = CreateFile("scene");
        // Renaming over a file needs permission for the folder only, so the write has to check the
        // mode of the file itself.
        File.SetUnixFileMode(path, UnixFileMode.UserRead);
        LoggedErrors.Expect("write-protected");

        Assert.False(Files.Write(path, "new"));

        Assert.Equal("old", File.ReadAllText(path));
        Assert.Single(Directory.GetFiles(folder));
    }

    [Fact]
    public void A_name_may_be_as_long_as_the_file_system_allows()
    {
        // The character takes three bytes in UTF-8, so 85 of them fill the usual limit of 255
        // bytes. A temporary name made by appending to this one would be too long.
        var path = PathOf(new('长', 255 / 3));
        Assert.True(Files.Write(path, "new"));
        Assert.True(Files.Write(path, "newer"));
        Assert.Equal([path], Directory.GetFiles(folder));
        Assert.Equal("newer", File.ReadAllText(path));
    }

    [Fact]
    public void A_link_loop_and_a_pipe_are_neither_replaced_nor_read()
    {
        File.CreateSymbolicLink(PathOf("loop"), "loop");
        using (var mkfifo = Process.Start("mkfifo", PathOf("pipe"))) mkfifo.WaitForExit();
        LoggedErrors.Expect("could not be written");
        LoggedErrors.Expect("could not be read");

        Assert.All(["loop", "pipe"], name =>
        {
            Assert.False(Files.Write(PathOf(name), "new"));
            Assert.Null(Files.Read(PathOf(name)));   // Reading a pipe without a writer would never return.
        });
    }

    [Fact]
    public void Writing_deletes_only_the_temporary_files_of_processes_that_have_ended()
    {
        // No running process has this number, so both files are leftovers, even the one that
        // belongs to another target. The kept ones lack the pattern or carry the number of this
        // living process.
        CreateFile($"scene.tovix-{int.MaxValue}.new");
        CreateFile($"other.tovix-{int.MaxValue}.new");
        string[] kept = [CreateFile("scene"), CreateFile("scene.2026.new"), CreateFile($"busy.tovix-{Environment.ProcessId}.new")];

        Assert.True(Files.Write(PathOf("scene"), "new"));

        Assert.Equal(kept.Order(), Directory.GetFiles(folder).Order());
    }
}
