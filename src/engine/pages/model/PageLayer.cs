namespace Tovix3.Painting;

/// <summary>A layer, and the panel whose outline cuts it; null if nothing does.</summary>
public readonly record struct PageLayer(TovixLayer2D Layer, TovixLayer2D? Panel);
