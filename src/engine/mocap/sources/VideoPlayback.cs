using System.ComponentModel;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Decodes a video in a loop on its own thread, one picture ahead of the frame loop. Slow frames skip pictures.</summary>
sealed class VideoPlayback : IDisposable
{
    // Limits the catching up after a stall, which would look like fast-forward.
    const double MaxPicturesDue = 4;

    readonly object gate = new();
    readonly string path;
    VideoDecoder? decoder;
    Pixels? ready;
    Pixels? shown;
    bool isReadyNew;
    bool hasRestarted;   // since the last picture was taken
    bool isFirstPass = true;
    double picturesDue = 1;
    bool isDisposed;
    volatile string? error;
    volatile bool isDamaged;

    public VideoPlayback(string path)
    {
        this.path = path;
        new Thread(Work) { Name = "Video playback", IsBackground = true }.Start();
    }

    public string? Error => error;

    /// <summary>True once the decoder has reported errors in a file that still gives pictures.</summary>
    public bool IsDamaged => isDamaged;

    /// <summary>Whether the video has started again with the last picture that was returned, or shortly before.</summary>
    public bool StartsAgain { get; private set; }

    /// <summary>Moves the playback time on. Returns the newest picture if there is a new one; it is valid until the next call.</summary>
    public Pixels? Advance(double seconds)
    {
        lock (gate)
        {
            if (shown != null) picturesDue = Math.Min(picturesDue + seconds * VideoDecoder.PicturesPerSecond, MaxPicturesDue);
            Monitor.Pulse(gate);
            if (!isReadyNew) return null;
            isReadyNew = false;
            StartsAgain = hasRestarted;
            hasRestarted = false;
            (shown, ready) = (ready, shown);
            return shown;
        }
    }

    public void Dispose()
    {
        lock (gate)
        {
            isDisposed = true;
            decoder?.Kill();
            Monitor.Pulse(gate);
        }
    }

    void Work()
    {
        try
        {
            Files.Open(path).Dispose();   // ffmpeg would wait for the writer of a named pipe
            while (PlayOnce()) { }
        }
        catch (Win32Exception)
        {
            error = "播放视频需要 ffmpeg，请安装后重试";
        }
        catch (Exception e)
        {
            // An exception that escaped this thread would end the process.
            Log.Warn($"{path} cannot be played: {e.Message}");
            error = $"无法读取视频：{Path.GetFileName(path)}";
        }
    }

    /// <summary>Returns false once disposed.</summary>
    bool PlayOnce()
    {
        using var pass = new VideoDecoder(path);
        if (!SetDecoder(pass)) return false;
        Pixels? buffer = null;
        var hasPictures = false;
        try
        {
            while (pass.Read(ref buffer) && Publish(ref buffer, isFirst: !hasPictures)) hasPictures = true;
        }
        finally
        {
            SetDecoder(null);
        }
        if (Volatile.Read(ref isDisposed)) return false;
        if (!hasPictures) throw new InvalidDataException(pass.FirstError ?? "it has no pictures");
        isDamaged = pass.FirstError != null;
        isFirstPass = false;
        return true;
    }

    bool SetDecoder(VideoDecoder? current)
    {
        lock (gate)
        {
            decoder = current;
            return !isDisposed;
        }
    }

    /// <summary>Waits until the picture is due and swaps it for a free buffer. Returns false once disposed.</summary>
    bool Publish(ref Pixels? buffer, bool isFirst)
    {
        lock (gate)
        {
            while (picturesDue < 1 && !isDisposed) Monitor.Wait(gate);
            picturesDue--;
            (buffer, ready) = (ready, buffer);
            isReadyNew = true;
            hasRestarted |= isFirst && !isFirstPass;
            return !isDisposed;
        }
    }
}
