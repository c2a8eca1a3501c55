/*
 * Computes the deformed positions and normals of a mesh and stores them in a second mesh. Run
 * builds one matrix per bone, lets Shaped add the weighted shapes while the vertices are still in
 * the rest pose, then blends up to four bones per vertex in parallel chunks. Shapes have to come
 * first, because their offsets are relative to the rest pose.
 */
using System.Numerics;

namespace Tovix.Platform;

/// <summary>Moves the vertices of a mesh with its bones. On the processor: in software ten times as quick as a compute shader.</summary>
static class Skinning
{
    const int Chunk = 2048;

    /// <summary>Into the world. True when the bones mirror the surface.</summary>
    public static bool Run(Mesh mesh, Skin skin, Transform[] bones, float[] weights, Mesh into)
    {
        var restToWorld = new Matrix4x4[skin.BindPoses.Length];
        // Vectors are rows here, so the bind pose applies first and the bone's current placement
        // second. There must be a bone for each bind pose.
        for (var i = 0; i < restToWorld.Length; i++) restToWorld[i] = skin.BindPoses[i] * bones[i].LocalToWorld;
        var (positions, normals) = Shaped(mesh, weights);
        var count = positions.Length;
        var toPositions = into.Positions.Length == count ? into.Positions : new Vector3[count];
        var toNormals = into.Normals.Length == count ? into.Normals : new Vector3[count];
        // The division rounds up: 5000 vertices give 3 chunks, the last from 4096 to 4999. Chunks
        // write separate indices, so they need no lock.
        Parallel.For(0, (count + Chunk - 1) / Chunk, chunk =>
        {
            var end = Math.Min(count, (chunk + 1) * Chunk);
            for (var v = chunk * Chunk; v < end; v++)
            {
                // Nothing normalizes the sum, so a vertex's four weights must add up to 1; a sum
                // of 0.5 would pull it halfway to the world origin.
                var m = new Matrix4x4();
                for (var k = v * 4; k < v * 4 + 4; k++)
                    if (skin.Weights[k] != 0) m += restToWorld[skin.Bones[k]] * skin.Weights[k];
                toPositions[v] = Vector3.Transform(positions[v], m);
                toNormals[v] = Vector3.Normalize(Vector3.TransformNormal(normals[v], m));
            }
        });
        (into.Positions, into.Normals) = (toPositions, toNormals);
        return restToWorld.Length > 0 && restToWorld[0].GetDeterminant() < 0;
    }

    static (Vector3[] Positions, Vector3[] Normals) Shaped(Mesh mesh, float[] weights)
    {
        // Without an active shape these are the mesh's own arrays, not copies, so the caller must
        // only read them.
        if (!weights.Any(w => w != 0)) return (mesh.Positions, mesh.Normals);
        var (positions, normals) = (mesh.Positions.ToArray(), mesh.Normals.ToArray());
        for (var i = 0; i < weights.Length; i++)
        {
            if (weights[i] == 0) continue;
            var (shape, share) = (mesh.Shapes[i], weights[i] / 100);
            for (var k = 0; k < shape.Vertices.Length; k++)
            {
                positions[shape.Vertices[k]] += shape.Positions[k] * share;
                if (shape.Normals != null) normals[shape.Vertices[k]] += shape.Normals[k] * share;
            }
        }
        return (positions, normals);
    }
}
