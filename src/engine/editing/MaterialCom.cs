using VuVOD;

namespace Tovix3;

/// <summary>Placeholder: material editing for figures is not implemented yet.</summary>
public sealed class MaterialCom : ComSingleton<MaterialCom>
{
    /// <summary>Placeholder: called when the edited figure is deselected.</summary>
    public void EndEdit() { }

    /// <summary>Placeholder: called after a figure has been restored from its record.</summary>
    public void ResertActor(int index, ArchiveNode record) { }
}
