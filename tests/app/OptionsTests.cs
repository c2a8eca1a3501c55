using Xunit;

namespace Tovix.App.Tests;

public class OptionsTests
{
    [Theory]
    [InlineData("--offscrean", "no option")]
    [InlineData("--size", "like 1280x800")]
    [InlineData("--size 12", "not 12")]
    [InlineData("--size 0x800", "not 0x800")]
    [InlineData("--size 99999x800", "like")]
    [InlineData("--size --offscreen", "like 1280x800")]
    [InlineData("--host tcp", "stdio")]
    [InlineData("--data", "folder")]
    [InlineData("--script=1", "no value")]
    [InlineData("--script --host stdio", "exclude")]
    public void Mistakes_are_named(string line, string reason) => Assert.Contains(reason, Options.Read(line.Split(' ')).Wrong);

    [Fact]
    public void Both_ways_to_give_a_value_work()
    {
        var (options, wrong) = Options.Read(["--size=640x480", "--data", "a=b", "--offscreen"]);
        Assert.Null(wrong);
        Assert.Equal((640, 480, "a=b", true, false), (options.Width, options.Height, options.Data, options.Offscreen, options.ReadsLines));
    }
}
