using VuVOD;

namespace Tovix3;

/// <summary>The stack of cameras and pictures that the view is made of.</summary>
public sealed class LayerCom : ComSingleton<LayerCom>;
