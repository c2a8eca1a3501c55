/*
 * Builds a binary glTF file in memory. Arrays are appended to one buffer, and for each of them the
 * JSON of a buffer view is returned; the views then go into a JSON text together with the bone map
 * and blink preset of the wanted VRM version. After the caller's edit the JSON is padded and
 * joined with the buffer behind a header. Views, accessors and nodes refer to one another by
 * index, so inserting or moving one means renumbering its users.
 */
using System.Numerics;
using System.Runtime.InteropServices;
using System.Text;
using System.Text.Json.Nodes;

namespace Tovix.Platform.Tests;

/// <summary>
/// Writes a tiny VRM file: hips, a left thumb, and a skinned square whose green texture is opaque in its first half and clear in its
/// second. The square's texture coordinates run from 0 to 2. The preset "blink" raises it by half a metre.
/// </summary>
static class TestAvatar
{
    /// <summary>
    /// This version lists bones in an array, binds a shape to a mesh and counts weights up to 100,
    /// so 50 stands for half.
    /// </summary>
    const string Version0 = """
        "VRM": {
            "humanoid": { "humanBones": [{ "bone": "hips", "node": 0 }, { "bone": "leftThumbProximal", "node": 1 }] },
            "blendShapeMaster": { "blendShapeGroups": [{ "presetName": "blink", "binds": [{ "mesh": 0, "index": 0, "weight": 50 }] }] } }
        """;

    /// <summary>
    /// Here bones are keyed by name, and the shape is bound to node 2, the square that carries mesh
    /// 0. The weight 0.5 equals the 50 of the other version. The thumb's first bone has another
    /// name in this version but stands for the same joint.
    /// </summary>
    const string Version1 = """
        "VRMC_vrm": {
            "humanoid": { "humanBones": { "hips": { "node": 0 }, "leftThumbMetacarpal": { "node": 1 } } },
            "expressions": { "preset": { "blink": { "morphTargetBinds": [{ "node": 2, "index": 0, "weight": 0.5 }] } } } }
        """;

    public static byte[] Bytes(int version = 1, Action<JsonNode>? edit = null)
    {
        var buffer = new List<byte>();
        string View<T>(params T[] values) where T : unmanaged
        {
            var offset = buffer.Count;
            buffer.AddRange(MemoryMarshal.AsBytes(values.AsSpan()));
            // The length is taken before padding, so it covers the data alone. The zeros added
            // afterwards let the next view start at a multiple of four, as floats need, and also
            // leave the whole buffer padded for its chunk.
            var view = $$"""{ "buffer": 0, "byteOffset": {{offset}}, "byteLength": {{buffer.Count - offset}} }""";
            while (buffer.Count % 4 != 0) buffer.Add(0);
            return view;
        }
        var texels = Enumerable.Range(0, 16).SelectMany(static x => new byte[] { 0, 255, 0, x < 8 ? (byte)255 : (byte)0 });
        // The index in this array is the bufferView number used in the JSON: 0 positions, 1
        // texture coordinates, 2 joints, 3 weights, 4 indices, 5 blink offsets, 6 bind matrix, 7
        // image. All vertices follow joint 0, the hips, with weight 1. The bind matrix moves down
        // by the metre that the hips are up, so the square rests at heights from -1 to 1.
        // Matrix4x4 keeps its translation in the last four floats, just where glTF expects it.
        string[] views =
        [
            View<Vector3>(new(-1, -1, 0), new(1, -1, 0), new(1, 1, 0), new(-1, 1, 0)),
            View<Vector2>(new(0, 0), new(2, 0), new(2, 1), new(0, 1)),
            View(new ushort[16]),
            View(Vector4.UnitX, Vector4.UnitX, Vector4.UnitX, Vector4.UnitX),
            View(0, 1, 2, 0, 2, 3),
            View(Vector3.UnitY, Vector3.UnitY, Vector3.UnitY, Vector3.UnitY),
            View(Matrix4x4.CreateTranslation(0, -1, 0)),
            View(new Pixels(16, 1, [.. texels]).ToPng()),
        ];
        // The thumb's x depends on the version because VRM 0 models face -Z and VRM 1 models face
        // +Z, which puts the left hand on opposite sides.
        var json = JsonNode.Parse($$"""
            {
                "asset": { "version": "2.0" },
                "extensionsUsed": ["VRM", "VRMC_vrm"],
                "extensions": { {{(version == 0 ? Version0 : Version1)}} },
                "scenes": [{ "nodes": [0, 2] }],
                "nodes": [
                    { "name": "pelvis", "translation": [0, 1, 0], "children": [1] },
                    { "name": "digit", "translation": [{{(version == 0 ? -1 : 1)}}, 0, 0] },
                    { "name": "square", "mesh": 0, "skin": 0 }],
                "skins": [{ "joints": [0], "inverseBindMatrices": 6 }],
                "meshes": [{ "primitives": [{
                    "attributes": { "POSITION": 0, "TEXCOORD_0": 1, "JOINTS_0": 2, "WEIGHTS_0": 3 },
                    "indices": 4, "targets": [{ "POSITION": 5 }], "material": 0 }] }],
                "materials": [{ "pbrMetallicRoughness": { "baseColorTexture": { "index": 0 } } }],
                "textures": [{ "source": 0, "sampler": 0 }],
                "samplers": [{ "wrapS": 10497 }],
                "images": [{ "bufferView": 7, "mimeType": "image/png" }],
                "accessors": [
                    { "bufferView": 0, "componentType": 5126, "count": 4, "type": "VEC3" },
                    { "bufferView": 1, "componentType": 5126, "count": 4, "type": "VEC2" },
                    { "bufferView": 2, "componentType": 5123, "count": 4, "type": "VEC4" },
                    { "bufferView": 3, "componentType": 5126, "count": 4, "type": "VEC4" },
                    { "bufferView": 4, "componentType": 5125, "count": 6, "type": "SCALAR" },
                    { "bufferView": 5, "componentType": 5126, "count": 4, "type": "VEC3" },
                    { "bufferView": 6, "componentType": 5126, "count": 1, "type": "MAT4" }],
                "bufferViews": [{{string.Join(',', views)}}],
                "buffers": [{ "byteLength": {{buffer.Count}} }]
            }
            """)!;
        // The edit comes before lengths are measured, so it may change the size of the JSON. The
        // binary buffer is out of its reach.
        edit?.Invoke(json);
        var text = json.ToJsonString();
        // Pads with spaces to a multiple of four, for example from 1001 to 1004. Characters can be
        // counted as bytes because ToJsonString escapes non-ASCII text by default.
        var chunk = Encoding.UTF8.GetBytes(text.PadRight((text.Length + 3) / 4 * 4));
        // The 28 bytes are the file header of 12 and two chunk headers of 8 each.
        return
        [
            .. "glTF"u8, .. BitConverter.GetBytes(2), .. BitConverter.GetBytes(28 + chunk.Length + buffer.Count),
            .. BitConverter.GetBytes(chunk.Length), .. "JSON"u8, .. chunk,
            .. BitConverter.GetBytes(buffer.Count), .. "BIN\0"u8, .. buffer,
        ];
    }
}
