using System.Numerics;

namespace Tovix.Content;

/// <summary>A finished figure in its rest pose, in metres, before it becomes scene objects.</summary>
sealed class FigureModel
{
    /// <summary>Kinds of surface, in the order of the recipe.</summary>
    public required string[] Parts { get; init; }
    public required Rig Rig { get; init; }
    public required Body Body { get; init; }
    public required (int Bone, float Share)[][] Weights { get; init; }
    public required Vector4[] Paint { get; init; }
    /// <summary>Face shapes: their names, and how far they move each vertex of the body.</summary>
    public required (string Name, Vector3[] Moves)[] Shapes { get; init; }
    public required Piece Hair { get; init; }
    public Piece[] Eyes { get; set; } = [];
    public required Piece[] Teeth { get; init; }
    /// <summary>For each shape how far it moves the vertices of each piece of the teeth.</summary>
    public required Vector3[][][] TeethMoves { get; init; }
    /// <summary>How much the form matters at each vertex of the body when it is made lighter.</summary>
    public required float[] Care { get; init; }
}
