using VuVOD;

namespace Tovix3;

/// <summary>Bones and handles of the selected figure.</summary>
public sealed class OptModelIkCom : ComSingleton<OptModelIkCom>;
