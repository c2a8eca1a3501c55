using VuVOD;

namespace Tovix3;

/// <summary>Materials of figures.</summary>
public sealed class MaterialCom : ComSingleton<MaterialCom>;
