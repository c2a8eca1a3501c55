/*
 * Checks how Options.Read turns arguments into options or an error text, without starting the
 * program.
 */
using Xunit;

namespace Tovix.App.Tests;

public class OptionsTests
{
    /// <summary>
    /// Each line is split at its spaces, and the error has to contain the given reason. In "--size
    /// --offscreen" the second option must not be taken for the missing size.
    /// </summary>
    [Theory]
    [InlineData("--offscrean", "not an option")]
    [InlineData("--size", "like 1280x800")]
    [InlineData("--size 12", "not 12")]
    [InlineData("--size 0x800", "not 0x800")]
    [InlineData("--size 99999x800", "like")]
    [InlineData("--size --offscreen", "like 1280x800")]
    [InlineData("--host tcp", "stdio")]
    [InlineData("--data", "folder")]
    [InlineData("--lab nothing", "--lab list")]
    [InlineData("--script=1", "no value")]
    [InlineData("--script --host stdio", "exclude")]
    [InlineData("a.tovix3d b.tovix3d", "only one")]
    [InlineData("a.tovix3d --host stdio", "the host opens")]
    public void Invalid_arguments_are_explained(string line, string reason) =>
        Assert.Contains(reason, Options.Read(line.Split(' ')).Error);

    [Fact]
    public void The_lab_stays_out_of_the_usual_data_folder()
    {
        Assert.Null(Options.Read([]).Options.DataFolder);
        // An explicit folder wins over the one that --lab would choose.
        Assert.Equal("chosen", Options.Read(["--lab", "--data", "chosen"]).Options.DataFolder);
        Assert.False(Platform.Paths.IsWithin(Options.Read(["--lab"]).Options.DataFolder!, Platform.Paths.Data));
    }

    [Fact]
    public void A_value_follows_a_space_or_an_equals_sign()
    {
        // Only the equals sign after an option name separates a value: "a=b" stays whole, and
        // "x=1.tovix3d" is a scene file because it has no leading dashes.
        var (options, error) = Options.Read(["--size=640x480", "--data", "a=b", "--offscreen", "x=1.tovix3d"]);
        Assert.Null(error);
        Assert.Equal("x=1.tovix3d", options.SceneFile);
        Assert.Equal((640, 480, "a=b", true, false), (options.Width, options.Height, options.Data, options.Offscreen, options.ReadsLines));
    }
}
