using System.Numerics;
using System.Runtime.Intrinsics;

namespace Tovix.Platform;

/// <summary>Moves the vertices of one mesh with its bones. On the processor: in software ten times as quick as a compute shader.</summary>
sealed unsafe class Skinner(Mesh mesh, Skin skin)
{
    const int Chunk = 2048;   // vertices a thread takes at once

    readonly Matrix4x4[] restToWorld = new Matrix4x4[skin.BindPoses.Length];
    readonly Bounds[] bounds = new Bounds[(mesh.Positions.Length + Chunk - 1) / Chunk];
    Vector3[] restPositions = mesh.Positions, restNormals = mesh.Normals;

    /// <summary>In the world. The normals' length is left open: shaders even it out.</summary>
    public Mesh Posed { get; } = mesh.Twin();

    /// <summary>Where the bones are.</summary>
    public Bounds Skeleton { get; private set; }

    /// <summary>The bones turn the surface inside out, as a mirrored figure's do.</summary>
    public bool Mirrored { get; private set; }

    /// <summary>Blend shapes, 0 to 100, for all poses that follow.</summary>
    public void Shape(float[] weights)
    {
        (restPositions, restNormals) = (mesh.Positions, mesh.Normals);
        for (var i = 0; i < weights.Length; i++)
        {
            if (weights[i] == 0) continue;
            if (restPositions == mesh.Positions) (restPositions, restNormals) = ([.. mesh.Positions], [.. mesh.Normals]);
            var (shape, share) = (mesh.Shapes[i], weights[i] / 100);
            for (var k = 0; k < shape.Vertices.Length; k++) restPositions[shape.Vertices[k]] += shape.Positions[k] * share;
            for (var k = 0; k < shape.Normals?.Length; k++) restNormals[shape.Vertices[k]] += shape.Normals[k] * share;
        }
    }

    public void Pose(Transform[] bones)
    {
        Skeleton = Bounds.Empty;
        for (var i = 0; i < restToWorld.Length; i++)
        {
            var boneToWorld = bones[i].LocalToWorld;
            restToWorld[i] = skin.BindPoses[i] * boneToWorld;
            Skeleton = Skeleton.With(boneToWorld.Translation);
        }
        var count = restPositions.Length;
        if (Posed.Positions.Length != count) (Posed.Positions, Posed.Normals) = (new Vector3[count], new Vector3[count]);
        if (bounds.Length < 3) for (var i = 0; i < bounds.Length; i++) Run(i);
        else Parallel.For(0, bounds.Length, Run);
        (Posed.Positions, Posed.Normals) = (Posed.Positions, Posed.Normals);   // marks them as new
        var all = Bounds.Empty;
        foreach (var part in bounds) all = all.With(part);
        Posed.Bounds = all;
        Mirrored = restToWorld.Length > 0 && restToWorld[0].GetDeterminant() < 0;
    }

    void Run(int chunk)
    {
        var (first, end) = (chunk * Chunk, Math.Min(restPositions.Length, (chunk + 1) * Chunk));
        var (min, max) = (new Vector4(float.PositiveInfinity), new Vector4(float.NegativeInfinity));
        var hasNormals = restNormals.Length == restPositions.Length;
        fixed (Matrix4x4* matrices = restToWorld)
        fixed (ushort* bone = skin.Bones)
        fixed (float* weight = skin.Weights)
        fixed (Vector3* from = restPositions, fromNormal = restNormals, to = Posed.Positions, toNormal = Posed.Normals)
            for (var v = first; v < end; v++)
            {
                // A matrix is two halves of two rows each.
                Vector256<float> upper = default, lower = default;
                for (var k = v * 4; k < v * 4 + 4; k++)
                {
                    var share = Vector256.Create(weight[k]);
                    var m = (float*)(matrices + bone[k]);
                    upper = Vector256.MultiplyAddEstimate(Vector256.Load(m), share, upper);
                    lower = Vector256.MultiplyAddEstimate(Vector256.Load(m + 8), share, lower);
                }
                var (x, y, z, w) = (upper.GetLower().AsVector4(), upper.GetUpper().AsVector4(), lower.GetLower().AsVector4(), lower.GetUpper().AsVector4());
                var place = x * from[v].X + y * from[v].Y + z * from[v].Z + w;
                (min, max) = (Vector4.Min(min, place), Vector4.Max(max, place));
                to[v] = place.AsVector3();
                if (hasNormals) toNormal[v] = (x * fromNormal[v].X + y * fromNormal[v].Y + z * fromNormal[v].Z).AsVector3();
            }
        bounds[chunk] = new(min.AsVector3(), max.AsVector3());
    }
}
