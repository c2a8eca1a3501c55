using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Turns consecutive pictures into landmarks. Created, used and disposed on the detector's worker thread.</summary>
public interface ILandmarkFinder : IDisposable
{
    /// <summary>One line for the user about a part that cannot be detected, or null.</summary>
    string? Notice => null;

    /// <summary>Forgets the people of the pictures before, as another film begins.</summary>
    void Restart() { }

    /// <summary>Returns new arrays on every call. <paramref name="seconds"/> is the time since the previous picture.</summary>
    Detection Find(Pixels picture, float seconds);
}
