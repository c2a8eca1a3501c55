using System.Numerics;

namespace Tovix.Platform;

public enum Topology { Triangles, Lines, LineStrip }

/// <summary>
/// A surface in memory. Arrays stay readable; assigning one uploads it at the next draw, so after editing in place assign it again.
/// Fronts are clockwise.
/// </summary>
public sealed class Mesh
{
    Vector3[] positions = [], normals = [];
    Vector2[] uv = [], uv2 = [];
    Vector4[] colors = [];
    List<MeshPart> parts = [];
    Bounds? bounds;   // of the positions, until others are assigned

    public Mesh(string name = "") => Name = name;

    public string Name { get; set; }
    internal MeshBuffers Buffers { get; private init; } = new();

    public Vector3[] Positions { get => positions; set { positions = value; bounds = null; Changed(MeshBuffers.Position); } }
    public Vector3[] Normals { get => normals; set { normals = value; Changed(MeshBuffers.Normal); } }
    public Vector2[] Uv { get => uv; set { uv = value; Changed(MeshBuffers.Uv); } }
    public Vector2[] Uv2 { get => uv2; set { uv2 = value; Changed(MeshBuffers.Uv2); } }
    /// <summary>Display values; white when there are none.</summary>
    public Vector4[] Colors { get => colors; set { colors = value; Changed(MeshBuffers.Color); } }
    public List<MeshPart> Parts { get => parts; set { parts = value; Version = Changes.Next(); } }
    public List<BlendShape> Shapes { get; set; } = [];
    public Skin? Skin { get; set; }

    public Bounds Bounds { get => bounds ??= Bounds.Of(positions); set => bounds = value; }

    internal int Triangles
    {
        get
        {
            var corners = 0;
            foreach (var part in parts)
                if (part.Topology == Topology.Triangles) corners += part.Indices.Length;
            return corners / 3;
        }
    }

    public long Version { get; private set; } = Changes.Next();

    void Changed(uint stream)
    {
        Version = Changes.Next();
        Buffers.Spoil(stream);
    }

    /// <summary>Whether lighter levels were ordered, or are not wanted.</summary>
    internal bool LevelsAsked { get; set; }

    /// <summary>The same surface with positions and normals of its own; the rest is shared, on the graphics card too.</summary>
    internal Mesh Twin() => new(Name) { Buffers = new(Buffers), uv = uv, uv2 = uv2, colors = colors, parts = parts, Shapes = Shapes };

    /// <summary>Smooth normals from the triangles, wider ones weighing more.</summary>
    public void MakeNormals()
    {
        var sums = new Vector3[positions.Length];
        foreach (var part in parts)
        {
            if (part.Topology != Topology.Triangles) continue;
            var at = part.Indices;
            for (var i = 0; i + 2 < at.Length; i += 3)
            {
                var (a, b, c) = (positions[at[i]], positions[at[i + 1]], positions[at[i + 2]]);
                var wide = Vector3.Cross(b - a, c - a);
                sums[at[i]] += wide;
                sums[at[i + 1]] += wide;
                sums[at[i + 2]] += wide;
            }
        }
        for (var i = 0; i < sums.Length; i++) sums[i] = sums[i] == Vector3.Zero ? Vector3.UnitY : Vector3.Normalize(sums[i]);
        Normals = sums;
    }

    public override string ToString() => $"{Name} ({positions.Length} vertices)";
}
