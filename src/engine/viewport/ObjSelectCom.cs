using VuVOD;

namespace Tovix3;

/// <summary>What is selected.</summary>
public sealed class ObjSelectCom : ComSingleton<ObjSelectCom>;
