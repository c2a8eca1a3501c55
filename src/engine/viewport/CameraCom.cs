using VuVOD;

namespace Tovix3;

/// <summary>The working camera and the cameras of the scene.</summary>
public sealed class CameraCom : ComSingleton<CameraCom>;
