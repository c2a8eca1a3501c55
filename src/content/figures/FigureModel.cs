using System.Numerics;

namespace Tovix.Content;

/// <summary>A finished figure in its rest pose, in metres, before it is turned into scene objects.</summary>
sealed class FigureModel
{
    /// <summary>The names of the surface regions, in recipe order.</summary>
    public required string[] Parts { get; init; }
    public required Rig Rig { get; init; }
    public required Body Body { get; init; }
    public required (int Bone, float Share)[][] Weights { get; init; }
    public required Vector4[] Paint { get; init; }
    public required FaceShape[] Shapes { get; init; }
    /// <summary>What is added where two of the shapes meet.</summary>
    public required Correction[] Corrections { get; init; }
    public required BentJoint[] BentJoints { get; init; }
    /// <summary>The skin below each vertex of the clothes.</summary>
    public Vector3[] Under { get; set; } = [];
    public required RigidMesh Hair { get; init; }
    public required (int Bone, float Share)[][] HairWeights { get; init; }
    public RigidMesh[] Eyes { get; set; } = [];
    public required RigidMesh[] Teeth { get; init; }
    /// <summary>By how much outlines take each body vertex to be apart from the same place above the jaw.</summary>
    public required Vector3[] JawGaps { get; init; }
    /// <summary>By how much outlines take each body vertex to be away from the line between the lips or the eyelids.</summary>
    public required Vector3[] FaceGaps { get; init; }
    /// <summary>By how much outlines take each body vertex to be apart from the neighbouring toes, as skin and as part of a nail.</summary>
    public required (Vector3 Toe, Vector3 Nail)[] ToeGaps { get; init; }
    /// <summary>How strongly simplification preserves each body vertex.</summary>
    public required float[] Importance { get; init; }
}
