using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A video file, played in a loop in step with the frame clock.</summary>
public sealed class VideoSource : ImageSource
{
    /// <summary>The file name extensions of common videos, separated by semicolons.</summary>
    public const string Extensions = "mp4;m4v;mov;mkv;webm;avi;mpg;mpeg;ts;wmv;flv;gif";

    VideoPlayback? playback;
    double previousTime;

    public string Path { get; set; } = "";

    public override string? Notice => playback is { IsDamaged: true } ? "视频文件不完整或已损坏，只播放可读取的部分" : null;

    public override bool StartsAgain => playback is { StartsAgain: true };

    protected override void Open()
    {
        playback = new(Path);
        previousTime = Clock.Now;
    }

    protected override Pixels? Read()
    {
        var seconds = IsPaused ? 0 : Clock.Now - previousTime;
        previousTime = Clock.Now;
        if (playback!.Error is not { } error) return IsPaused && IsPrepared ? null : playback.Advance(seconds);
        Fail(error);
        return null;
    }

    protected override void Close()
    {
        playback?.Dispose();
        playback = null;
    }
}
