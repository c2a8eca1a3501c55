/*
 * Checks the Utils helpers for text, configuration and image files against real input and a real
 * temporary folder. The first two tests only pass values through; the image test writes, lists and
 * reads files in sequence, so its later steps depend on the files made by the earlier ones.
 */
using Tovix.Platform;
using Tovix3.Tools;
using Xunit;

namespace Tovix.Tests;

public sealed class UtilsTests
{
    [Theory]
    [InlineData(@"\u4e2d", "中")]
    [InlineData(@"a \u4E2D\u6587 b", "a 中文 b")]
    [InlineData(@"C:\users \u12 \u12g4", @"C:\users \u12 \u12g4")]
    [InlineData("", "")]
    [InlineData(null, "")]
    public void Unicode_escapes_are_decoded(string? text, string expected) => Assert.Equal(expected, Utils.ConvertUnicodeToUtf8(text));

    [Theory]
    [InlineData("[]", null)]
    [InlineData("[3, {}]", null)]
    [InlineData("""[{"a": 5}, {"a": 6}]""", 5)]
    public void A_configuration_is_the_first_object_of_its_array(string json, int? a) =>
        Assert.Equal(a, (int?)Utils.DecodeConfigJson(json)?["a"]);

    [Fact]
    public void An_image_round_trips_through_a_file()
    {
        var folder = Directory.CreateTempSubdirectory("tovix-utils-").FullName;
        try
        {
            var picture = new Pixels(2, 3);
            picture[1, 2] = new(1, 0, 0, 0.2f);
            var path = Path.Combine(folder, "inner", "a.png");
            // The expected error must be announced before the call that logs it.
            LoggedErrors.Expect("there is no folder");
            Assert.False(Utils.TexOutput(picture, path));
            Directory.CreateDirectory(Path.GetDirectoryName(path)!);
            // An empty path counts as success, unlike a missing folder.
            Assert.True(Utils.TexOutput(picture, ""));
            Assert.True(Utils.TexOutput(picture, path));
            Assert.Equal(picture.Bytes, Pixels.Decode(Utils.LoadBytes(path))!.Bytes);

            File.WriteAllText(Path.Combine(folder, "b.txt"), "no picture");
            var files = new List<string>();
            Utils.ForeachFile(folder, files.Add);
            // Files of the folder come before those of folders inside it, which makes files[0] the
            // text file used below.
            Assert.Equal([Path.Combine(folder, "b.txt"), path], files);
            Assert.Throws<InvalidDataException>(() => Utils.CreateTex(files[0]));
            Assert.ThrowsAny<IOException>(() => Utils.CreateTex(path + ".missing"));
        }
        finally { Directory.Delete(folder, recursive: true); }
    }
}
