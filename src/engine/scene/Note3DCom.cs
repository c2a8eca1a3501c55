using VuVOD;

namespace Tovix3;

/// <summary>Notes in the scene.</summary>
public sealed class Note3DCom : ComSingleton<Note3DCom>
{
    public void OnNoteSelected(ArchiveBase note) { }

    public void SetNote3DVisable(bool isShow) { }
}
