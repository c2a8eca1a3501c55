using Xunit;

namespace Tovix.Tests;

/// <summary>A test that is skipped if ffmpeg is not installed.</summary>
public sealed class FfmpegFactAttribute : FactAttribute
{
    public FfmpegFactAttribute()
    {
        var folders = (Environment.GetEnvironmentVariable("PATH") ?? "").Split(Path.PathSeparator);
        var program = OperatingSystem.IsWindows() ? "ffmpeg.exe" : "ffmpeg";
        if (!folders.Any(folder => File.Exists(Path.Combine(folder, program)))) Skip = "ffmpeg is not installed";
    }
}
