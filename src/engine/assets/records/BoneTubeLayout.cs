namespace Tovix3;

/// <summary>The fixed vertex order of the bone tube mesh. The engine stretches a tube by moving the vertices of its two ends.</summary>
static class BoneTubeLayout
{
    public const int VertexCount = 502;

    /// <summary>The vertex at the tip of the top end.</summary>
    public const int TopPoint = 171;

    /// <summary>The vertex at the tip of the bottom end.</summary>
    public const int BottomPoint = 459;

    public static bool IsTop(int vertex) => vertex < 230 || vertex == 461 || vertex >= 462 && vertex % 2 == 0;
}
