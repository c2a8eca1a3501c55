using VuVOD;

namespace Tovix3;

/// <summary>Materials of figures.</summary>
public sealed class MaterialCom : ComSingleton<MaterialCom>
{
    /// <summary>The figure whose materials are edited is no longer selected.</summary>
    public void EndEdit() { }
}
