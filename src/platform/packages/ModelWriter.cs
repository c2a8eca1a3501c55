/*
 * Turns a tree of scene objects into GLB bytes in three passes: AddNode creates the nodes,
 * AddRenderer attaches meshes, materials and skins, and Serialize stores the components in the
 * node extras. Later passes rely on earlier ones, because skins and component fields refer to
 * nodes and meshes that must already have an index. Bulk arrays become accessors in the model, and
 * the JSON in extras holds their logical indexes. The overrides IndexOf and NameOf supply the
 * references for the inherited value writer. The model and its lookup tables grow during a call
 * and are not reset, so an instance serves one call of Write.
 */
using System.Numerics;
using System.Runtime.InteropServices;
using System.Text.Json.Nodes;
using SharpGLTF.Memory;
using SharpGLTF.Schema2;
using SharpGLTF.Validation;

namespace Tovix.Platform;

/// <summary>
/// Writes an object tree as a binary glTF model. Data that glTF does not define goes into extras: components and the active flag on nodes,
/// shader and properties on materials, blend shapes and LOD index lists on meshes.
/// </summary>
sealed class ModelWriter(Func<Texture, string?> assetOf) : TemplateValues.Writer
{
    readonly ModelRoot model = ModelRoot.CreateModel();
    readonly Dictionary<SceneObject, Node> nodes = [];
    /// <summary>
    /// Accessors by glTF attribute name, such as POSITION. Shape adds its own under keys that start
    /// with an underscore, so a mesh that is exported again reuses both sorts.
    /// </summary>
    readonly Dictionary<Mesh, Dictionary<string, Accessor>> vertices = [];
    /// <summary>
    /// The index of the first export of each mesh, which is the one that component fields refer to.
    /// </summary>
    readonly Dictionary<Mesh, int> meshes = [];
    readonly Dictionary<Material, SharpGLTF.Schema2.Material> materials = [];
    /// <summary>
    /// Holds embedded textures only. Those for which assetOf gives a name never get here.
    /// </summary>
    readonly Dictionary<Texture, int> images = [];

    public byte[] Write(SceneObject root)
    {
        var scene = model.UseScene(0);
        AddNode(root, scene.CreateNode(root.Name));
        foreach (var (item, node) in nodes) AddRenderer(item, node);   // Renderers go first, so that colliders can refer to their meshes.
        foreach (var (item, node) in nodes) Serialize(item, node);
        // Validation is skipped, so WriteGLB does not check the model. The methods here must keep
        // indexes, counts and formats consistent themselves.
        var bytes = model.WriteGLB(new() { Validation = ValidationMode.Skip });
        return bytes.ToArray();
    }

    void AddNode(SceneObject item, Node node)
    {
        // Parents are entered before their children, and the later passes run in that order.
        // Nothing may add nodes during those passes, as they enumerate this dictionary.
        nodes[item] = node;
        var t = item.Transform;
        // Rotation and position are converted by Mirror, while the scale is written unchanged.
        node.LocalTransform = new(t.LocalScale, Mirror.Rotation(t.LocalRotation), Mirror.Point(t.LocalPosition));
        foreach (var child in t.Children) AddNode(child.Object, node.CreateNode(child.Object.Name));
    }

    void AddRenderer(SceneObject item, Node node)
    {
        if (item.Get<MeshRenderer>() is { Mesh: { } mesh } meshRenderer) node.Mesh = Export(mesh, meshRenderer.Materials);
        // A skinned mesh without skin data is not attached to the node. If an object has both
        // renderers, the skinned one is handled last and its mesh replaces the other.
        if (item.Get<SkinnedRenderer>() is not { Mesh: { Skin: { } skin } skinned } renderer) return;
        node.Mesh = Export(skinned, renderer.Materials);
        node.Skin = Export(skin, renderer.Bones);
    }

    void Serialize(SceneObject item, Node node)
    {
        var extras = new JsonObject();
        // Only values that differ from the default are written: no "active" means true, and no
        // "layer" means 0.
        if (!item.Active) extras["active"] = false;
        if (item.Layer != 0) extras["layer"] = item.Layer;
        var components = new JsonArray();
        foreach (var component in item.Components)
            if (component is not Transform) components.Add(Serialize(component));
        if (components.Count > 0) extras["components"] = components;
        if (extras.Count > 0) node.Extras = extras;
    }

    JsonObject Serialize(Component component)
    {
        var type = component.GetType();
        // This only warns. The component is still written under its type name.
        if (ComponentKinds.Find(type.Name) != type) Log.Warn($"{component} will not be read again: its kind is not registered");
        var fields = new JsonObject { ["kind"] = type.Name };
        foreach (var member in Copier.MembersOf(type))
            if (!IsStoredByGltf(member, type)) fields[member.Name] = Write(member.Get(component));
        return fields;
    }

    /// <summary>
    /// A component is referred to by the node of its object, so two components of one object give
    /// the same number. An object outside the written tree gives null. A mesh that no renderer has
    /// exported, such as one used only by a collider, is exported here without materials.
    /// </summary>
    protected override int? IndexOf(object value) => value switch
    {
        Component component => IndexOf(component.Object),
        SceneObject item => nodes.TryGetValue(item, out var node) ? node.LogicalIndex : null,
        Mesh mesh => meshes.TryGetValue(mesh, out var index) ? index : Export(mesh, []).LogicalIndex,
        Material material => Export(material).LogicalIndex,
        _ => null,
    };

    /// <summary>
    /// Gives the asset name if there is one. Otherwise the picture is embedded once as PNG and
    /// named by its image index: the first embedded texture becomes "#0", the next "#1", and a
    /// repeated one keeps its number.
    /// </summary>
    protected override string NameOf(Texture texture)
    {
        if (assetOf(texture) is { } asset) return asset;
        if (!images.TryGetValue(texture, out var index))
        {
            var image = model.CreateImage(texture.Name);
            image.Content = new MemoryImage(texture.Picture.ToPng());
            images[texture] = index = image.LogicalIndex;
        }
        return $"#{index}";
    }

    SharpGLTF.Schema2.Material Export(Material material)
    {
        if (materials.TryGetValue(material, out var exported)) return exported;
        exported = model.CreateMaterial(material.Name);
        // Shader and properties, with textures as names from NameOf, go into extras. The standard
        // glTF channels are not filled.
        exported.Extras = Json.ToNode(MaterialFile.Of(material, NameOf));
        return materials[material] = exported;
    }

    SharpGLTF.Schema2.Skin Export(Skin skin, Transform[] bones)
    {
        var exported = model.CreateSkin("");
        // Bind pose i belongs to bones[i], so there must be at least as many bones as poses. Each
        // of these bones must lie inside the written tree, or the lookup in nodes throws.
        exported.BindJoints([.. skin.BindPoses.Select((pose, i) => (nodes[bones[i].Object], Mirror.Matrix(pose)))]);
        return exported;
    }

    /// <summary>
    /// In glTF a mesh owns its materials, so a mesh used with two sets of materials is written twice. Its vertices are shared.
    /// </summary>
    SharpGLTF.Schema2.Mesh Export(Mesh mesh, Material[] meshMaterials)
    {
        if (!vertices.TryGetValue(mesh, out var streams)) vertices[mesh] = streams = Streams(mesh);
        var exported = model.CreateMesh(mesh.Name);
        // TryAdd keeps the first index when the mesh is exported again with other materials.
        meshes.TryAdd(mesh, exported.LogicalIndex);
        for (var i = 0; i < mesh.Parts.Count; i++)
        {
            var part = mesh.Parts[i];
            var primitive = exported.CreatePrimitive();
            primitive.DrawPrimitiveType = part.Topology switch
            {
                Topology.Lines => PrimitiveType.LINES,
                Topology.LineStrip => PrimitiveType.LINE_STRIP,
                _ => PrimitiveType.TRIANGLES,
            };
            // On a second export the dictionary already contains shape accessors, such as "_smile"
            // and "_smile/p". They are not vertex attributes and must not be attached to the
            // primitive.
            foreach (var (name, stream) in streams)
                if (name[0] != '_') primitive.SetVertexAccessor(name, stream);
            primitive.SetIndexAccessor(Indices(part, part.Indices));
            // Each LOD is another index list over the same vertices. "lighter" holds the accessor
            // indexes in the order of part.Lods.
            if (part.Lods.Length > 0)
                primitive.Extras =
                    new JsonObject { ["lighter"] = new JsonArray([.. part.Lods.Select(l => (JsonNode)Indices(part, l).LogicalIndex)]) };
            // Materials match parts by position. A part beyond the end of the list gets none.
            if (i < meshMaterials.Length) primitive.Material = Export(meshMaterials[i]);
        }
        if (meshMaterials.Length > mesh.Parts.Count) Log.Warn($"{mesh} has more materials than parts: the last ones are left out");
        var extras = new JsonObject();
        if (mesh.Shapes.Count > 0) extras["shapes"] = new JsonArray([.. mesh.Shapes.Select(JsonNode (shape) => Shape(shape, streams))]);
        if (mesh.Corrections.Length > 0)
            extras["corrections"] = new JsonArray([.. mesh.Corrections.Select(JsonNode (c) => Correction(c, streams))]);
        if (mesh.JointShapes.Length > 0)
            extras["jointShapes"] = new JsonArray([.. mesh.JointShapes.Select(JsonNode (j) => JointShape(j, streams))]);
        if (mesh.HangingShapes.Length > 0)
            extras["hangingShapes"] = new JsonArray([.. mesh.HangingShapes.Select(JsonNode (h) => HangingShape(h, streams))]);
        if (mesh.OutlineShape != null) extras["outlineShape"] = Shape(mesh.OutlineShape, streams);
        if (mesh.Cloth != null) extras["cloth"] = Cloth(mesh.Cloth);
        if (extras.Count > 0) exported.Extras = extras;
        return exported;
    }

    /// <summary>
    /// An empty array leaves its attribute out; only POSITION is written in every case. Points,
    /// normals and texture coordinates pass through Mirror, colours do not.
    /// </summary>
    Dictionary<string, Accessor> Streams(Mesh mesh)
    {
        var streams = new Dictionary<string, Accessor>
        {
            ["POSITION"] = VertexAccessor<Vector3>([.. mesh.Positions.Select(Mirror.Point)], DimensionType.VEC3),
        };
        if (mesh.Normals.Length > 0)
            streams["NORMAL"] = VertexAccessor<Vector3>([.. mesh.Normals.Select(Mirror.Point)], DimensionType.VEC3);
        if (mesh.Uv.Length > 0) streams["TEXCOORD_0"] = VertexAccessor<Vector2>([.. mesh.Uv.Select(Mirror.Uv)], DimensionType.VEC2);
        if (mesh.Uv2.Length > 0) streams["TEXCOORD_1"] = VertexAccessor<Vector2>([.. mesh.Uv2.Select(Mirror.Uv)], DimensionType.VEC2);
        if (mesh.Colors.Length > 0) streams["COLOR_0"] = VertexAccessor<Vector4>(mesh.Colors, DimensionType.VEC4);
        if (mesh.Skin is { } skin)
        {
            // Bones and weights are flat arrays with four entries per vertex, hence a perItem of
            // 4: 12 entries describe 3 vertices.
            streams["JOINTS_0"] = VertexAccessor<ushort>(skin.Bones, DimensionType.VEC4, EncodingType.UNSIGNED_SHORT, 4);
            streams["WEIGHTS_0"] = VertexAccessor<float>(skin.Weights, DimensionType.VEC4, perItem: 4);
        }
        return streams;
    }

    /// <summary>
    /// Stores the arrays as accessors and returns JSON with their indexes. A shape "smile" uses the
    /// keys "_smile" for vertex numbers and "_smile/p", "_smile/n" and "_smile/l" for positions,
    /// normals and lines. The lookup goes by name alone, so different shapes of one mesh need
    /// different names.
    /// </summary>
    JsonObject Shape(BlendShape shape, Dictionary<string, Accessor> streams)
    {
        var key = $"_{shape.Name}";
        if (!streams.TryGetValue(key, out var vertices))
        {
            streams[key] = vertices = IndexAccessor(shape.Vertices);
            streams[key + "/p"] = VertexAccessor<Vector3>([.. shape.Positions.Select(Mirror.Point)], DimensionType.VEC3);
            if (shape.Normals != null)
                streams[key + "/n"] = VertexAccessor<Vector3>([.. shape.Normals.Select(Mirror.Point)], DimensionType.VEC3);
            if (shape.Lines != null) streams[key + "/l"] = VertexAccessor<Vector2>(shape.Lines, DimensionType.VEC2);
        }
        var written = new JsonObject
        {
            ["name"] = shape.Name,
            ["vertices"] = vertices.LogicalIndex,
            ["positions"] = streams[key + "/p"].LogicalIndex
        };
        if (shape.Normals != null) written["normals"] = streams[key + "/n"].LogicalIndex;
        if (shape.Lines != null) written["lines"] = streams[key + "/l"].LogicalIndex;
        return written;
    }

    /// <summary>
    /// Extends the object from Shape. A missing "peak" stands for 1, and a missing "replaced" for
    /// null.
    /// </summary>
    JsonObject Correction(ShapeCorrection correction, Dictionary<string, Accessor> streams)
    {
        var written = Shape(correction.Shape, streams);
        written["of"] = new JsonArray(correction.First, correction.Second);
        if (correction.Peak != 1) written["peak"] = correction.Peak;
        if (correction.Replaced is { } replaced) written["replaced"] = replaced;
        return written;
    }

    JsonObject JointShape(JointShape joint, Dictionary<string, Accessor> streams)
    {
        var written = Shape(joint.Shape, streams);
        written["bone"] = joint.Bone;
        written["axis"] = Direction(joint.Axis);
        written["degrees"] = joint.Degrees;
        return written;
    }

    JsonObject HangingShape(HangingShape hanging, Dictionary<string, Accessor> streams)
    {
        var written = Shape(hanging.Shape, streams);
        written["bone"] = hanging.Bone;
        written["to"] = Direction(hanging.To);
        return written;
    }

    /// <summary>
    /// Components are written as they are, without the conversion by Mirror that positions get, so
    /// a reader must take them unconverted.
    /// </summary>
    static JsonArray Direction(Vector3 v) => new(v.X, v.Y, v.Z);

    JsonObject Cloth(Cloth cloth) => new()
    {
        ["under"] = VertexAccessor<Vector3>([.. cloth.Under.Select(Mirror.Point)], DimensionType.VEC3).LogicalIndex,
        ["pattern"] = VertexAccessor<Vector3>([.. cloth.Pattern.Select(Mirror.Point)], DimensionType.VEC3).LogicalIndex,
        ["slack"] = VertexAccessor<float>(cloth.Slack, DimensionType.SCALAR).LogicalIndex,
        ["stiffness"] = cloth.Stiffness,
    };

    /// <summary>
    /// Mirroring reverses the winding of triangles, so their indexes are converted too. Lines have
    /// no winding and keep their order.
    /// </summary>
    Accessor Indices(MeshPart part, int[] indices) =>
        IndexAccessor(part.Topology == Topology.Triangles ? Mirror.Triangles(indices) : indices);

    /// <summary>
    /// Also used for the vertex numbers of shapes. The ints are stored bit for bit as unsigned, so
    /// they must not be negative.
    /// </summary>
    Accessor IndexAccessor(int[] numbers)
    {
        var accessor = model.CreateAccessor();
        accessor.SetIndexData(CreateView<int>(numbers, BufferMode.ELEMENT_ARRAY_BUFFER), 0, numbers.Length, IndexEncodingType.UNSIGNED_INT);
        return accessor;
    }

    /// <summary>
    /// perItem is the number of array elements that form one item: 1 for a Vector3, 4 for flat bone
    /// numbers or weights. T, perItem, size and encoding must describe the same bytes; four
    /// ushorts, for example, match VEC4 with UNSIGNED_SHORT.
    /// </summary>
    Accessor VertexAccessor<T>(T[] items, DimensionType size, EncodingType encoding = EncodingType.FLOAT, int perItem = 1) where T
        : unmanaged
    {
        var accessor = model.CreateAccessor();
        accessor.SetVertexData(CreateView<T>(items, BufferMode.ARRAY_BUFFER), 0, items.Length / perItem,
            new AttributeFormat(size, encoding));
        return accessor;
    }

    /// <summary>
    /// Copies the array into a view of its own, so later changes to the source do not reach the
    /// model. Items lie tightly packed from offset 0.
    /// </summary>
    BufferView CreateView<T>(T[] items, BufferMode mode) where T : unmanaged =>
        model.UseBufferView(new ArraySegment<byte>(MemoryMarshal.AsBytes<T>(items).ToArray()), 0, mode);
}
