using System.Numerics;

namespace Tovix.Platform;

/// <summary>One thing to draw, as a list that tests can read: a part of a mesh (-1: all of them) with a material at a place.</summary>
readonly record struct DrawItem(Mesh Mesh, Material Material, Matrix4x4 ToWorld, int Part = -1)
{
    /// <summary>0: all triangles; each further one has about half of them.</summary>
    public int Level { get; init; }
    public int Layer { get; init; }
    public Properties? Overrides { get; init; }
    public Renderer? Renderer { get; init; }
    /// <summary>Skinned meshes stand in the world already, so their matrix no longer tells.</summary>
    public bool Mirrored { get; init; }
    /// <summary>Never mixes with what the buffer holds.</summary>
    public bool Replaces { get; init; }
}
