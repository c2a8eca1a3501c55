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
    /// <summary>How far down shirts are narrow, from the shoulders and as a share of the height.</summary>
    public required float Chest { get; init; }
    public required RigidMesh Hair { get; init; }
    public required (int Bone, float Share)[][] HairWeights { get; init; }
    public RigidMesh[] Eyes { get; set; } = [];
    /// <summary>The hairs of the brows, the lashes, and then the teeth and the tongue.</summary>
    public required RigidMesh[] Pieces { get; init; }
    /// <summary>
    /// By how much outlines take each body vertex to be away from where it is, which gives them lines that they could not find. Parts
    /// without an entry have that of "skin".
    /// </summary>
    public required Dictionary<string, Vector3[]> Gaps { get; init; }
    /// <summary>The lines that outlines draw into the skin; see <see cref="FineLine"/>.</summary>
    public required Vector2[] Lines { get; init; }
    /// <summary>How much skin shows through the brows at each body vertex.</summary>
    public required float[] BrowBareness { get; init; }
    /// <summary>How much skin shows through the colour of the lips at each body vertex.</summary>
    public required float[] LipBareness { get; init; }
    /// <summary>How far each body vertex belongs to an upper eyelid.</summary>
    public required float[] UpperLids { get; init; }
    /// <summary>How far each body vertex is shaded as a part of a larger, soft form while the face moves.</summary>
    public required float[] Softness { get; init; }
    /// <summary>How strongly simplification preserves each body vertex.</summary>
    public required float[] Importance { get; init; }
}
