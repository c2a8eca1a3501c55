using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>Draws a hierarchy: a green cube for its root, and for each descendant a blue cube with a line to its parent.</summary>
public sealed class ViewSkeleton : DebugOverlay
{
    const float RootEdgeMetres = 0.1f;
    const float ChildEdgeMetres = 0.05f;

    static readonly Vector4 Green = new(0, 1, 0, 1);
    static readonly Vector4 Blue = new(0, 0, 1, 1);

    public Transform? rootNode { get; set; }

    /// <summary>The transforms to draw. If it is empty, it is filled with the root and its descendants.</summary>
    public Transform[] childNodes { get; set; } = [];

    protected override void Draw()
    {
        if (!rootNode.Alive()) return;
        if (childNodes.Length == 0) childNodes = [.. rootNode.Object.AllBelow<Transform>()];
        foreach (var node in childNodes)
            if (node == rootNode) DrawCube(node.Position, RootEdgeMetres, Green);
            else if (node.Alive() && node.Parent is { } parent)
            {
                GLUtils.DrawLine(node.Position, parent.Position, Blue);
                DrawCube(node.Position, ChildEdgeMetres, Blue);
            }
    }
}
