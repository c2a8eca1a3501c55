namespace Tovix3;

/// <summary>A node whose pivot the gizmo can move without moving its contents.</summary>
public interface IPivot
{
    /// <summary>Stores the world placement of the contents at the start of a pivot drag.</summary>
    void CaptureContents();

    /// <summary>Returns the contents to the stored world placement after the pivot has moved.</summary>
    void RestoreContents();
}
