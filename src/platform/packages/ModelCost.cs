using System.Buffers.Binary;
using System.Text.Json.Nodes;
using SharpGLTF.Schema2;

namespace Tovix.Platform;

/// <summary>
/// Estimates the memory that <see cref="ModelReader"/> needs for a model. Every use of an accessor or image counts, not every
/// definition: a file can refer to the same bytes thousands of times, and each reference is decoded separately.
/// </summary>
static class ModelCost
{
    // Rough sizes in bytes. A vertex is counted with all the attributes that it can have.
    const int BytesPerVertex = 96;
    const int BytesPerMorphOffset = 16;
    const int BytesPerObject = 512;
    const int BytesPerJoint = 72;
    const int BytesPerJsonByte = 32;

    /// <summary>Reserves memory for parsing the JSON chunk, whose length follows the 12-byte file header.</summary>
    public static void ReserveParsing(byte[] glb, MemoryBudget budget)
    {
        if (glb.Length < 16 || !glb.AsSpan().StartsWith("glTF"u8)) throw new InvalidDataException("it is not a binary glTF file");
        budget.Reserve(BinaryPrimitives.ReadUInt32LittleEndian(glb.AsSpan(12)), BytesPerJsonByte);
    }

    public static void ReserveContent(ModelRoot model, MemoryBudget budget)
    {
        foreach (var mesh in model.LogicalMeshes) ReserveMesh(model, mesh, budget);
        foreach (var image in model.LogicalImages)
        {
            budget.Reserve(image.Content.Content.Length);
            budget.ReserveImage(image.Content.Content.Span);
        }
        foreach (var node in model.LogicalNodes)
        {
            budget.Reserve(1 + (node.Mesh?.Primitives.Count ?? 0), BytesPerObject);
            if (node.Skin is not { } skin) continue;
            budget.Reserve(skin.JointsCount, BytesPerJoint);
            budget.Reserve(skin.UseInverseBindMatricesAccessor().Count, BytesPerJoint);
        }
    }

    static void ReserveMesh(ModelRoot model, SharpGLTF.Schema2.Mesh mesh, MemoryBudget budget)
    {
        // Primitives of one mesh that use the same positions share their vertices.
        var vertexLists = new HashSet<Accessor>();
        long vertexCount = 0;
        foreach (var primitive in mesh.Primitives)
        {
            if (primitive.GetVertexAccessor("POSITION") is { } positions && vertexLists.Add(positions))
            {
                budget.Reserve(positions.Count, BytesPerVertex);
                budget.Reserve(positions.Count, (long)primitive.MorphTargetsCount * BytesPerMorphOffset);
                vertexCount += positions.Count;
            }
            budget.Reserve(primitive.IndexAccessor?.Count ?? vertexCount, sizeof(int));
            foreach (var lod in ListIn(primitive.Extras, "lighter")) ReserveAccessor(lod, sizeof(int));
        }
        foreach (var shape in ListIn(mesh.Extras, "shapes"))
        {
            ReserveAccessor(shape?["vertices"], sizeof(int));
            ReserveAccessor(shape?["positions"], 3 * sizeof(float));
            ReserveAccessor(shape?["normals"], 3 * sizeof(float));
        }

        if ((mesh.Extras as JsonObject)?["cloth"] is { } cloth)
        {
            ReserveAccessor(cloth["under"], 3 * sizeof(float));
            ReserveAccessor(cloth["pattern"], 3 * sizeof(float));
            ReserveAccessor(cloth["slack"], sizeof(float));
        }

        void ReserveAccessor(JsonNode? index, int bytesEach)
        {
            if (index != null) budget.Reserve(model.LogicalAccessors[(int)index].Count, bytesEach);
        }
    }

    static JsonArray ListIn(JsonNode? extras, string key) => (extras as JsonObject)?[key] as JsonArray ?? [];
}
