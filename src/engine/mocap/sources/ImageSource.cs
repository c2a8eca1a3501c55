using Tovix.Platform;

namespace RuruzAdi;

public enum ImageSourceType { WebCamera, Image, Video, Unknown }

/// <summary>
/// Supplies the pictures of a capture, upright and never mirrored. After <see cref="Play"/>, call <see cref="NextPicture"/> once a frame
/// until <see cref="Error"/> is set. No call waits for a device or a file.
/// </summary>
public abstract class ImageSource : Component
{
    /// <summary>Longer pictures are scaled down: the networks see only a few hundred pixels.</summary>
    public const int MaxSide = 960;

    bool isPlaying;

    /// <summary>True from the first picture on.</summary>
    public bool IsPrepared { get; private set; }

    /// <summary>One line for the user on why the source has stopped, or null.</summary>
    public string? Error { get; private set; }

    /// <summary>One line for the user about a defect that does not stop the source, or null.</summary>
    public virtual string? Notice => null;

    /// <summary>Whether a video has started again with the last picture.</summary>
    public virtual bool StartsAgain => false;

    /// <summary>Holds a video at its current picture. Other sources ignore it.</summary>
    public bool IsPaused { get; set; }

    /// <summary>Starts from the beginning. A missing camera sets <see cref="Error"/> at once, an unreadable file later.</summary>
    public void Play()
    {
        Stop();
        Error = null;
        isPlaying = true;
        Open();
    }

    public void Stop()
    {
        if (!isPlaying) return;
        isPlaying = false;
        IsPrepared = false;
        Close();
    }

    /// <summary>The picture that is due in this frame, or null. It is valid until the next call.</summary>
    public Pixels? NextPicture()
    {
        if (!isPlaying || Read() is not { } picture) return null;
        IsPrepared = true;
        return picture;
    }

    protected abstract void Open();
    protected abstract Pixels? Read();
    protected abstract void Close();

    protected void Fail(string message)
    {
        Stop();
        Error = message;
    }

    protected override void Destroyed() => Stop();
}
