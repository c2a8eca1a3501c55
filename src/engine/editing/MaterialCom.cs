using VuVOD;

namespace Tovix3;

/// <summary>Materials of figures.</summary>
public sealed class MaterialCom : ComSingleton<MaterialCom>
{
    /// <summary>The figure whose materials are edited is no longer selected.</summary>
    public void EndEdit() { }

    /// <summary>A restored figure wears the materials that its record names.</summary>
    public void ResertActor(int index, ArchiveNode record) { }
}
