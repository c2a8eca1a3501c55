using VuVOD;

namespace Tovix3;

/// <summary>The boxes around what is selected.</summary>
public sealed class BoundBoxCom : ComSingleton<BoundBoxCom>;
