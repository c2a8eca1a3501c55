using System.Numerics;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>Collects the vertices of a mesh that is skinned to a figure's rig.</summary>
sealed class SkinnedMeshBuilder(Rig rig)
{
    const float PatternMetres = 0.25f;   // The size of one texture repeat on clothes.
    // Numbers are rounded to these parts of one, which makes packages a sixth smaller.
    const float PositionSteps = 1 << 15;
    const float NormalSteps = 1 << 9;
    const float PaintSteps = 1 << 10;
    const float UvSteps = 1 << 10;
    const float WeightSteps = 1 << 8;

    readonly List<Vector3> positions = [];
    readonly List<Vector3> normals = [];
    readonly List<Vector4> paint = [];
    readonly List<Vector2> uv = [];
    readonly List<ushort> bones = [];
    readonly List<float> shares = [];

    public int Count => positions.Count;
    public Vector3[] Positions => [.. positions];
    public Skin Skin => new([.. bones], [.. shares], [.. rig.Bones.Select(b => Matrix4x4.CreateTranslation(-b.At))]);

    public int Add(Vector3 position, Vector3 normal, Vector4 color, params ReadOnlySpan<(int Bone, float Share)> weights)
    {
        positions.Add(Vector3.Round(position * PositionSteps) / PositionSteps);
        normals.Add(Vector3.Round(normal * NormalSteps) / NormalSteps);
        paint.Add(Vector4.Round(color * PaintSteps) / PaintSteps);
        uv.Add(RoundUv(new Vector2(position.X, position.Y) / PatternMetres));
        var first = shares.Count;
        for (var i = 0; i < 4; i++)
        {
            bones.Add(i < weights.Length ? (ushort)weights[i].Bone : (ushort)0);
            shares.Add(i < weights.Length ? MathF.Round(weights[i].Share * WeightSteps) / WeightSteps : 0);
        }
        shares[first] = 1 - shares[first + 1] - shares[first + 2] - shares[first + 3];
        return positions.Count - 1;
    }

    /// <summary>Replaces the texture coordinates of the vertex that was added last.</summary>
    public void Map(Vector2 coordinates) => uv[^1] = RoundUv(coordinates);

    static Vector2 RoundUv(Vector2 coordinates) => Vector2.Round(coordinates * UvSteps) / UvSteps;

    /// <summary>Adds a rigid mesh and returns the index of its first vertex.</summary>
    public int Add(RigidMesh piece)
    {
        var first = Count;
        var bone = rig[piece.Bone];
        for (var i = 0; i < piece.Positions.Length; i++)
            Add(piece.Positions[i], piece.Normals[i], piece.Paint.Length > 0 ? piece.Paint[i] : Vector4.One, (bone, 1));
        return first;
    }

    public Mesh Build(string name, params MeshPart[] parts) => new(name)
    {
        Positions = Positions,
        Normals = [.. normals],
        Uv = [.. uv],
        Colors = paint.TrueForAll(c => c == Vector4.One) ? [] : [.. paint],
        Skin = Skin,
        Parts = [.. parts.Select(static part =>
            new MeshPart(TriangleOrder.Optimize(part.Indices)) { Lods = Array.ConvertAll(part.Lods, TriangleOrder.Optimize) })],
    };
}
