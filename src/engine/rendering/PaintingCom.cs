using VuVOD;

namespace Tovix3.Painting;

/// <summary>The page that is painted or drawn from the scene.</summary>
public sealed class PaintingCom : ComSingleton<PaintingCom>;
