using System.Numerics;

namespace Tovix.Platform;

public enum Topology { Triangles, Lines, LineStrip }

/// <summary>
/// A mesh whose arrays stay readable on the CPU. Assigning an array uploads it at the next draw, so assign it again after editing it in
/// place. Front faces are wound clockwise.
/// </summary>
public sealed class Mesh
{
    Vector3[] positions = [];
    Vector3[] normals = [];
    Vector2[] uv = [];
    Vector2[] uv2 = [];
    Vector4[] colors = [];
    List<MeshPart> parts = [];
    Bounds? bounds;   // cached until Positions is assigned
    Vector3[]? faceMarks;
    Mesh? rest;           // for a posed mesh, the one that is posed
    Vector3[]? outlinePositions;
    int occlusionChanges;
    Mesh? refined;

    public Mesh(string name = "") => Name = name;

    public string Name { get; set; }
    internal MeshBuffers Buffers { get; private init; } = new();

    public Vector3[] Positions
    {
        get => positions;
        set
        {
            positions = value;
            bounds = null;
            LargeTriangleArea = null;
            Floor = null;
            faceMarks = null;
            outlinePositions = null;
            if (rest == null) Buffers.Invalidate(MeshBuffers.Mark);
            Changed(MeshBuffers.Position);
        }
    }

    public Vector3[] Normals
    {
        get => normals;
        set
        {
            normals = value;
            Changed(MeshBuffers.Normal);
        }
    }

    public Vector2[] Uv
    {
        get => uv;
        set
        {
            uv = value;
            Changed(MeshBuffers.Uv);
        }
    }

    public Vector2[] Uv2
    {
        get => uv2;
        set
        {
            uv2 = value;
            Changed(MeshBuffers.Uv2);
        }
    }

    /// <summary>Vertex colours in sRGB. A mesh without them is white.</summary>
    public Vector4[] Colors
    {
        get => colors;
        set
        {
            colors = value;
            Changed(MeshBuffers.Color);
        }
    }

    /// <summary>The share of the ambient light that each vertex lacks. See <see cref="VertexOcclusion"/>.</summary>
    internal float[] Occlusion
    {
        get
        {
            if (Coarse is { } coarse && occlusionChanges != coarse.occlusionChanges)
            {
                occlusionChanges = coarse.occlusionChanges;
                field = VertexOcclusion.Refine(coarse, rest!.HalvedEdges, Creases, field);
                Buffers.Invalidate(MeshBuffers.Occlusion);
            }
            return field;
        }
        set
        {
            field = value;
            MarkOcclusionChanged();
        }
    } = [];

    /// <summary>Call this after editing the <see cref="Occlusion"/> in place.</summary>
    internal void MarkOcclusionChanged()
    {
        occlusionChanges++;
        Buffers.Invalidate(MeshBuffers.Occlusion);
    }

    /// <summary>What folds add to the <see cref="Occlusion"/>. Empty without any.</summary>
    internal float[] Creases { get; set; } = [];

    /// <summary>The lines that outlines draw into folds; see <see cref="FoldLines.Find"/>. Empty without any.</summary>
    internal Vector2[] FoldLines { get; set; } = [];

    /// <summary>
    /// What outlines have to know about the vertices: where those of a posed mesh lie before it is posed, or else <see cref="FaceMarks"/>.
    /// </summary>
    internal Vector3[] Marks => rest?.OutlinePositions ?? (faceMarks ??= FaceMarks.Of(this));

    Vector3[] OutlinePositions
    {
        get
        {
            if (OutlineShape == null) return positions;
            if (outlinePositions != null) return outlinePositions;
            outlinePositions = [.. positions];
            for (var i = 0; i < OutlineShape.Vertices.Length; i++)
                outlinePositions[OutlineShape.Vertices[i]] += OutlineShape.Positions[i];
            return outlinePositions;
        }
    }

    /// <summary>See <see cref="SmoothNormals"/>. Cached for all instances of the mesh.</summary>
    internal Vector3[]? SmoothNormalChanges { get; set; }

    /// <summary>Cached for all instances of the mesh.</summary>
    internal MeshPatches? Patches { get; set; }

    /// <summary>Twice the area of the smallest triangle among the <see cref="LargeTriangles"/>; null until it is needed.</summary>
    internal float? LargeTriangleArea { get; set; }

    /// <summary>Null until it is needed.</summary>
    internal Floor? Floor { get; set; }

    public List<MeshPart> Parts
    {
        get => parts;
        set
        {
            parts = value;
            Version = Changes.Next();
        }
    }

    public List<BlendShape> Shapes { get; set; } = [];

    public ShapeCorrection[] Corrections { get; set; } = [];

    public JointShape[] JointShapes { get; set; } = [];

    public HangingShape[] HangingShapes { get; set; } = [];

    /// <summary>
    /// Moves vertices of a character, but only for outlines. These draw a line where that tears the surface apart by more than 5 cm, such
    /// as along the jaw. The smaller the gap, the finer the line. A mesh with this shape also gets fine lines where it covers itself by a
    /// little, such as below the nose.
    /// </summary>
    public BlendShape? OutlineShape { get; set; }

    public Skin? Skin { get; set; }

    /// <summary>Only clothes that fold have it.</summary>
    public Cloth? Cloth { get; set; }

    /// <summary>
    /// A copy with four times as many triangles, on which clothes fold, and which still pictures show. Its first vertices are those of this
    /// mesh. Other meshes return themselves. Like the <see cref="Garment"/>, it is made once, for all instances of the mesh.
    /// </summary>
    internal Mesh Refined => refined ??= CanRefine ? ClothRefiner.Refine(this) : this;

    bool CanRefine => Cloth != null && Skin != null && Shapes.Count + JointShapes.Length + HangingShapes.Length == 0;

    /// <summary>Made of the <see cref="Refined"/> mesh. That takes long, so only other threads should ask for the value.</summary>
    internal Lazy<Garment> Garment
    {
        get
        {
            if (field != null) return field;
            _ = Refined;   // Only one thread may make it.
            return field = new(() => new(this));
        }
    }

    /// <summary>For a refined mesh, the ends of the edges that its additional vertices halve.</summary>
    internal (int A, int B)[] HalvedEdges { get; init; } = [];

    /// <summary>For a posed mesh that was refined, the original one in the same pose.</summary>
    internal Mesh? Coarse { get; set; }

    public Bounds Bounds { get => bounds ??= Bounds.Of(positions); set => bounds = value; }

    internal int Triangles
    {
        get
        {
            var indexCount = 0;
            foreach (var part in parts)
                if (part.Topology == Topology.Triangles) indexCount += part.Indices.Length;
            return indexCount / 3;
        }
    }

    public long Version { get; private set; } = Changes.Next();

    /// <summary>Call this after editing the positions and normals in place.</summary>
    internal void MarkGeometryChanged()
    {
        bounds = null;
        Changed(MeshBuffers.Position);
        Changed(MeshBuffers.Normal);
    }

    /// <summary>Call this after editing the vertex colours in place.</summary>
    internal void MarkColorsChanged() => Changed(MeshBuffers.Color);

    void Changed(uint stream)
    {
        Version = Changes.Next();
        Buffers.Invalidate(stream);
    }

    /// <summary>Whether LOD generation has already been considered for this mesh.</summary>
    internal bool LodsRequested { get; set; }

    /// <summary>Returns a mesh with its own positions and normals that shares all other data, including the GPU buffers.</summary>
    internal Mesh ShareAttributes() => new(Name)
    {
        Buffers = new(Buffers),
        uv = uv,
        uv2 = uv2,
        colors = colors,
        parts = parts,
        Shapes = Shapes,
        rest = this,
    };

    /// <summary>Computes smooth, area-weighted vertex normals.</summary>
    public void MakeNormals()
    {
        var sums = new Vector3[positions.Length];
        foreach (var part in parts)
        {
            if (part.Topology != Topology.Triangles) continue;
            var indices = part.Indices;
            for (var i = 0; i + 2 < indices.Length; i += 3)
            {
                var (a, b, c) = (positions[indices[i]], positions[indices[i + 1]], positions[indices[i + 2]]);
                var areaNormal = Vector3.Cross(b - a, c - a);
                sums[indices[i]] += areaNormal;
                sums[indices[i + 1]] += areaNormal;
                sums[indices[i + 2]] += areaNormal;
            }
        }
        for (var i = 0; i < sums.Length; i++) sums[i] = sums[i] == Vector3.Zero ? Vector3.UnitY : Vector3.Normalize(sums[i]);
        Normals = sums;
    }

    /// <summary>The bounds of the vertices that follow only the given bone.</summary>
    internal Bounds SkinnedBounds(int bone)
    {
        var all = Bounds.Empty;
        for (var i = 0; i < positions.Length; i++)
            if (Skin!.Bones[i * 4] == bone && Skin.Weights[i * 4] > 0.99f) all = all.With(positions[i]);
        return all;
    }

    public override string ToString() => $"{Name} ({positions.Length} vertices)";
}
