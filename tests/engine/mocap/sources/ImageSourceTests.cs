/*
 * Checks VideoDecoder and ImageSource on real files, which the tests make with ffmpeg or write
 * themselves in a temporary folder. xUnit creates a new instance for each test case, so no two
 * cases share a folder, and Dispose removes it afterwards. Playback tests get a source from Play
 * and drive it by hand: Step advances the clock and fetches a picture, and StepUntil repeats that
 * until a condition holds. The folder's path also marks the decoder's processes, which is how
 * ChildProcesses finds those still running.
 */
using System.Diagnostics;
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Xunit;

namespace Tovix.Tests;

public sealed class ImageSourceTests : IDisposable
{
    // Ten pictures of 64 x 32 pixels, red above and blue below.
    const string RedOverBlue = "color=red:s=64x32:r=30,drawbox=y=16:h=16:color=blue:t=fill,trim=end_frame=10";

    readonly string folder = Directory.CreateTempSubdirectory("tovix-sources-").FullName;

    public void Dispose() => Directory.Delete(folder, recursive: true);

    [FfmpegFact]
    public void Every_picture_of_a_video_is_read_upright_and_with_square_pixels()
    {
        // The name would be an option or a protocol if it reached ffmpeg unprotected.
        var plain = MakeVideo("-i concat:a b.mp4", "-f", "lavfi", "-i", RedOverBlue);
        // The stream is copied and just tagged with a rotation, so the stored pictures are still
        // 64 x 32. The decoder has to apply the tag to arrive at 32 x 64, with red at the side.
        var turned = MakeVideo("turned.mp4", "-i", plain, "-c", "copy", "-metadata:s:v", "rotate=90");
        // Pixels twice as wide as high make 1000 x 200 look like 2000 x 200. The expected size has
        // to keep that ratio of ten to one; ignoring the pixel shape would give five to one.
        var wide = MakeVideo("wide.mkv", "-i", plain, "-vf", "scale=1000:200,setsar=2");
        (string Path, int Width, int Height, Vector2 RedAt)[] cases =
        [
            (plain, 64, 32, new(0.5f, 0.9f)),
            (turned, 32, 64, new(0.1f, 0.5f)),
            (wide, ImageSource.MaxSide, 96, new(0.5f, 0.9f)),
        ];
        foreach (var (path, width, height, redAt) in cases)
        {
            using var decoder = new VideoDecoder(path);
            Pixels? picture = null;
            var count = 0;
            while (decoder.Read(ref picture)) count++;
            Assert.Equal((10, width, height), (count, picture!.Width, picture.Height));
            // Red is the upper half and is sampled at a height of 0.9, so the second coordinate
            // runs upwards. The point opposite has to be blue, which a flipped picture would fail.
            Assert.InRange(picture.Sample(redAt.X, redAt.Y).X, 0.9f, 1);
            Assert.InRange(picture.Sample(1 - redAt.X, 1 - redAt.Y).Z, 0.9f, 1);
        }
    }

    [FfmpegFact]
    public void A_video_follows_the_clock_pauses_loops_and_leaves_no_child_process() => Stage.Run(() =>
    {
        // The red value of picture n is 10 n. Large enough to keep the child waiting at its pipe.
        const string Counter = "color=s=320x240:r=30,format=gbrp,geq=r=10*N:g=0:b=0,trim=end_frame=8";
        // PNG is lossless, so the red value 10 n survives exactly and NextNumber can divide it by
        // 10.
        var source = Play(MakeVideo("counter.mkv", "-f", "lavfi", "-i", Counter, "-c:v", "png"));
        Assert.Equal(0, NextNumber());
        source.IsPaused = true;
        // The steps add up to one second, in which 30 pictures would have passed without the
        // pause.
        for (var frame = 0; frame < 10; frame++) Assert.Null(Step(source, 0.1));
        source.IsPaused = false;
        foreach (var number in new[] { 1, 2, 3, 4, 5, 6, 7, 0, 1 })
        {
            // The step is slightly longer than a picture, so that rounding can't leave the clock
            // just short of the next one. The excess over nine steps is 0.09 of a picture, too
            // little to skip any.
            Assert.Equal(number, NextNumber(seconds: 1.01 / 30));
            Assert.Equal(number == 0, source.StartsAgain);
        }
        Assert.Null(source.Notice);
        // Proves that the search finds a running child; otherwise the wait for an empty list below
        // would mean nothing.
        if (OperatingSystem.IsLinux()) Assert.NotEmpty(ChildProcesses());
        source.Object.DestroyNow();
        Stage.WaitUntil(() => !ChildProcesses().Any());

        int NextNumber(double seconds = 0)
        {
            var picture = Step(source, seconds);
            // Waits for the decoder without advancing the clock again, so a slow child can't make
            // the count jump.
            Stage.WaitUntil(() => (picture ??= source.NextPicture()) != null);
            return picture!.Bytes[0] / 10;
        }
    });

    [FfmpegFact]
    public void A_cut_video_plays_what_is_left_with_a_notice() => Stage.Run(() =>
    {
        var path = MakeVideo("cut.mkv", "-f", "lavfi", "-i", "testsrc=s=64x48:r=30:d=0.5", "-c:v", "png");
        // Each PNG picture is complete in itself, so those before the cut can still be decoded.
        // The source is expected to report the loss as a notice and not as an error.
        CutInHalf(path);
        var source = Play(path);
        StepUntil(source, () => source.Notice != null);
        Assert.True(source.IsPrepared);
        Assert.Null(source.Error);
        source.Stop();
        Stage.WaitUntil(() => !ChildProcesses().Any());
    });

    [FfmpegFact]
    public void A_file_without_pictures_ends_in_a_line_that_names_it() => Stage.Run(() =>
    {
        // By default ffmpeg writes the index of an mp4 file at its end, so cutting the file
        // removes it and no picture can be found.
        var withoutIndex = MakeVideo("cut.mp4", "-f", "lavfi", "-i", RedOverBlue);
        CutInHalf(withoutIndex);
        string[] paths =
        [
            withoutIndex,
            MakeVideo("sound.mkv", "-f", "lavfi", "-i", "sine=d=0.1"),
            WriteText("playlist.m3u8", "#EXTM3U\n#EXT-X-TARGETDURATION:1\n#EXTINF:1,\nhttp://127.0.0.1:9/a.ts\n#EXT-X-ENDLIST\n"),
            WriteText("junk.avi", "junk"),
            WriteText("junk.png", "junk"),
            Path.Combine(folder, "missing.jpg"),
        ];
        foreach (var path in paths)
        {
            var source = Play(path);
            StepUntil(source, () => source.Error != null);
            // The pattern is anchored at both ends, so the message has to be this one line with
            // the bare file name, without the folder or ffmpeg's own output.
            Assert.Matches($"^无法读取(视频|图片)：{Path.GetFileName(path)}$", source.Error);
            Assert.False(source.IsPrepared);
            // There is no waiting here, unlike after a stop: the child has to be gone by the time
            // the error is set.
            Assert.Empty(ChildProcesses());
        }
    });

    [Fact]
    public void Without_ffmpeg_the_user_is_told_to_install_it() => Stage.Run(() =>
    {
        var program = VideoDecoder.Program;
        // Nothing exists at this path, so the start of the program fails. The property is static,
        // hence the finally block: other tests would inherit the wrong path.
        VideoDecoder.Program = Path.Combine(folder, "ffmpeg");
        try
        {
            var source = Play(WriteText("video.mp4", ""));
            StepUntil(source, () => source.Error != null);
            Assert.Contains("ffmpeg", source.Error);
        }
        finally
        {
            VideoDecoder.Program = program;
        }
    });

    [Fact]
    public void A_large_transparent_photograph_is_scaled_down_flattened_and_repeated() => Stage.Run(() =>
    {
        // The capital extension checks that the file is recognised as a picture regardless of
        // case.
        var path = Path.Combine(folder, "cutout.PNG");
        File.WriteAllBytes(path, new Pixels(2 * ImageSource.MaxSide, 100).ToPng());
        var source = Play(path);
        StepUntil(source, () => source.IsPrepared);
        // StepUntil has already thrown away what it fetched, so a picture here shows that a still
        // image is delivered repeatedly. The untouched pixels are transparent and have to come out
        // as opaque white.
        var picture = Step(source, 0.01)!;
        Assert.Equal((ImageSource.MaxSide, 50, Vector4.One), (picture.Width, picture.Height, picture[0, 0]));
    });

    static ImageSource Play(string path)
    {
        var setup = new SceneObject("capture").Add<TovixBootStrap>();
        setup.UseFile(path);
        var source = setup.GetImageSource(setup._defaultImageSource);
        source.Play();
        return source;
    }

    static Pixels? Step(ImageSource source, double seconds)
    {
        if (seconds > 0) Loop.Step(seconds);
        return source.NextPicture();
    }

    /// <summary>
    /// Each poll moves the clock by 0.1 seconds and drops the picture it gets, so use it where
    /// single pictures don't matter.
    /// </summary>
    static void StepUntil(ImageSource source, Func<bool> condition) => Stage.WaitUntil(() =>
    {
        Step(source, 0.1);
        return condition();
    });

    /// <summary>The processes that have one of this test's files among their arguments. Always empty on systems without /proc.</summary>
    IEnumerable<string> ChildProcesses() => !OperatingSystem.IsLinux() ? [] : Directory.GetDirectories("/proc").Where(process =>
    {
        // A process can end between the listing and the reading, some may not be read, and some
        // folders in /proc have no such file. None of these is a child to report.
        try { return File.ReadAllText($"{process}/cmdline").Contains(folder); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { return false; }
    });

    string MakeVideo(string name, params string[] arguments)
    {
        var path = Path.Combine(folder, name);
        // The full path keeps a name that begins with a dash from being taken as an option, and
        // -nostdin keeps ffmpeg from reading the test runner's input.
        using var ffmpeg = Process.Start("ffmpeg", ["-nostdin", "-v", "error", .. arguments, path]);
        ffmpeg.WaitForExit();
        Assert.Equal(0, ffmpeg.ExitCode);
        return path;
    }

    string WriteText(string name, string text)
    {
        var path = Path.Combine(folder, name);
        File.WriteAllText(path, text);
        return path;
    }

    static void CutInHalf(string path)
    {
        using var file = File.OpenWrite(path);
        file.SetLength(file.Length / 2);
    }
}
