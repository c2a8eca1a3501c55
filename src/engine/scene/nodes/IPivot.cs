namespace Tovix3;

/// <summary>A node that is the pivot of what hangs on it: the handles can move it alone.</summary>
public interface IPivot
{
    /// <summary>Where everything on it stands now.</summary>
    void CaptureContents();

    /// <summary>Back to where it stood, wherever the pivot has gone.</summary>
    void RestoreContents();
}
