using System.Numerics;
using System.Runtime.InteropServices;
using System.Text.Json.Nodes;
using SharpGLTF.Memory;
using SharpGLTF.Schema2;
using SharpGLTF.Validation;

namespace Tovix.Platform;

/// <summary>
/// A tree of objects as a binary glTF model. Beyond the standard: components and activity in the extras of nodes,
/// shader and properties in those of materials, face shapes and lighter index lists in those of meshes.
/// </summary>
sealed class ModelWriter(Func<Texture, string?> assetOf) : TemplateValues.Writer
{
    readonly ModelRoot model = ModelRoot.CreateModel();
    readonly Dictionary<SceneObject, Node> nodes = [];
    readonly Dictionary<Mesh, Dictionary<string, Accessor>> vertices = [];
    readonly Dictionary<Mesh, int> meshes = [];
    readonly Dictionary<Material, SharpGLTF.Schema2.Material> materials = [];
    readonly Dictionary<Texture, int> images = [];

    public byte[] Write(SceneObject root)
    {
        var scene = model.UseScene(0);
        Place(root, scene.CreateNode(root.Name));
        foreach (var (item, node) in nodes) Show(item, node);   // first, so that colliders find the meshes that are shown
        foreach (var (item, node) in nodes) Describe(item, node);
        var bytes = model.WriteGLB(new() { Validation = ValidationMode.Skip });
        return bytes.ToArray();
    }

    void Place(SceneObject item, Node node)
    {
        nodes[item] = node;
        var t = item.Transform;
        node.LocalTransform = new(t.LocalScale, Mirror.Turn(t.LocalRotation), Mirror.Point(t.LocalPosition));
        foreach (var child in t.Children) Place(child.Object, node.CreateNode(child.Object.Name));
    }

    void Show(SceneObject item, Node node)
    {
        if (item.Get<MeshRenderer>() is { Mesh: { } mesh } plain) node.Mesh = Use(mesh, plain.Materials);
        if (item.Get<SkinnedRenderer>() is not { Mesh: { Skin: { } skin } skinned } renderer) return;
        node.Mesh = Use(skinned, renderer.Materials);
        node.Skin = Use(skin, renderer.Bones);
    }

    void Describe(SceneObject item, Node node)
    {
        var extras = new JsonObject();
        if (!item.Active) extras["active"] = false;
        if (item.Layer != 0) extras["layer"] = item.Layer;
        var components = new JsonArray();
        foreach (var component in item.Components)
            if (component is not Transform) components.Add(Describe(component));
        if (components.Count > 0) extras["components"] = components;
        if (extras.Count > 0) node.Extras = extras;
    }

    JsonObject Describe(Component component)
    {
        var type = component.GetType();
        if (ComponentKinds.Find(type.Name) != type) Log.Warn($"{component} will not be read again: its kind is not registered");
        var fields = new JsonObject { ["kind"] = type.Name };
        foreach (var member in Copier.MembersOf(type))
            if (!IsInModel(member, type)) fields[member.Name] = Write(member.Get(component));
        return fields;
    }

    protected override int? NumberOf(object thing) => thing switch
    {
        Component component => NumberOf(component.Object),
        SceneObject item => nodes.TryGetValue(item, out var node) ? node.LogicalIndex : null,
        Mesh mesh => meshes.TryGetValue(mesh, out var number) ? number : Use(mesh, []).LogicalIndex,
        Material material => Use(material).LogicalIndex,
        _ => null,
    };

    protected override string NameOf(Texture texture)
    {
        if (assetOf(texture) is { } asset) return asset;
        if (!images.TryGetValue(texture, out var number))
        {
            var image = model.CreateImage(texture.Name);
            image.Content = new MemoryImage(texture.Picture.ToPng());
            images[texture] = number = image.LogicalIndex;
        }
        return $"#{number}";
    }

    SharpGLTF.Schema2.Material Use(Material material)
    {
        if (materials.TryGetValue(material, out var known)) return known;
        known = model.CreateMaterial(material.Name);
        known.Extras = Json.ToNode(MaterialFile.Of(material, NameOf));
        return materials[material] = known;
    }

    SharpGLTF.Schema2.Skin Use(Skin skin, Transform[] bones)
    {
        var made = model.CreateSkin("");
        made.BindJoints([.. skin.BindPoses.Select((pose, i) => (nodes[bones[i].Object], Mirror.Matrix(pose)))]);
        return made;
    }

    /// <summary>Materials belong to the mesh here, so one that is shown in two ways is written twice; its vertices are not.</summary>
    SharpGLTF.Schema2.Mesh Use(Mesh mesh, Material[] looks)
    {
        if (!vertices.TryGetValue(mesh, out var streams)) vertices[mesh] = streams = Streams(mesh);
        var made = model.CreateMesh(mesh.Name);
        meshes.TryAdd(mesh, made.LogicalIndex);
        for (var i = 0; i < mesh.Parts.Count; i++)
        {
            var part = mesh.Parts[i];
            var primitive = made.CreatePrimitive();
            primitive.DrawPrimitiveType = part.Topology switch
            {
                Topology.Lines => PrimitiveType.LINES,
                Topology.LineStrip => PrimitiveType.LINE_STRIP,
                _ => PrimitiveType.TRIANGLES,
            };
            foreach (var (name, stream) in streams)
                if (name[0] != '_') primitive.SetVertexAccessor(name, stream);
            primitive.SetIndexAccessor(Indices(part, part.Indices));
            if (part.Lods.Length > 0)
                primitive.Extras = new JsonObject { ["lighter"] = new JsonArray([.. part.Lods.Select(l => (JsonNode)Indices(part, l).LogicalIndex)]) };
            if (i < looks.Length) primitive.Material = Use(looks[i]);
        }
        if (looks.Length > mesh.Parts.Count) Log.Warn($"{mesh} has more materials than parts: the last ones are left out");
        if (mesh.Shapes.Count > 0) made.Extras = new JsonObject { ["shapes"] = Shapes(mesh, streams) };
        return made;
    }

    Dictionary<string, Accessor> Streams(Mesh mesh)
    {
        var streams = new Dictionary<string, Accessor> { ["POSITION"] = Stream<Vector3>([.. mesh.Positions.Select(Mirror.Point)], DimensionType.VEC3) };
        if (mesh.Normals.Length > 0) streams["NORMAL"] = Stream<Vector3>([.. mesh.Normals.Select(Mirror.Point)], DimensionType.VEC3);
        if (mesh.Uv.Length > 0) streams["TEXCOORD_0"] = Stream<Vector2>([.. mesh.Uv.Select(Mirror.Uv)], DimensionType.VEC2);
        if (mesh.Uv2.Length > 0) streams["TEXCOORD_1"] = Stream<Vector2>([.. mesh.Uv2.Select(Mirror.Uv)], DimensionType.VEC2);
        if (mesh.Colors.Length > 0) streams["COLOR_0"] = Stream<Vector4>(mesh.Colors, DimensionType.VEC4);
        if (mesh.Skin is { } skin)
        {
            streams["JOINTS_0"] = Stream<ushort>(skin.Bones, DimensionType.VEC4, EncodingType.UNSIGNED_SHORT, 4);
            streams["WEIGHTS_0"] = Stream<float>(skin.Weights, DimensionType.VEC4, perItem: 4);
        }
        return streams;
    }

    JsonArray Shapes(Mesh mesh, Dictionary<string, Accessor> streams)
    {
        var shapes = new JsonArray();
        foreach (var shape in mesh.Shapes)
        {
            var at = $"_{shape.Name}";
            if (!streams.ContainsKey(at))
            {
                streams[at] = Numbers(shape.Vertices);
                streams[at + "/p"] = Stream<Vector3>([.. shape.Positions.Select(Mirror.Point)], DimensionType.VEC3);
                if (shape.Normals != null) streams[at + "/n"] = Stream<Vector3>([.. shape.Normals.Select(Mirror.Point)], DimensionType.VEC3);
            }
            var written = new JsonObject { ["name"] = shape.Name, ["vertices"] = streams[at].LogicalIndex, ["positions"] = streams[at + "/p"].LogicalIndex };
            if (shape.Normals != null) written["normals"] = streams[at + "/n"].LogicalIndex;
            shapes.Add(written);
        }
        return shapes;
    }

    Accessor Indices(MeshPart part, int[] indices) => Numbers(part.Topology == Topology.Triangles ? Mirror.Corners(indices) : indices);

    Accessor Numbers(int[] numbers)
    {
        var accessor = model.CreateAccessor();
        accessor.SetIndexData(View<int>(numbers, BufferMode.ELEMENT_ARRAY_BUFFER), 0, numbers.Length, IndexEncodingType.UNSIGNED_INT);
        return accessor;
    }

    Accessor Stream<T>(T[] items, DimensionType size, EncodingType encoding = EncodingType.FLOAT, int perItem = 1) where T : unmanaged
    {
        var accessor = model.CreateAccessor();
        accessor.SetVertexData(View<T>(items, BufferMode.ARRAY_BUFFER), 0, items.Length / perItem, new AttributeFormat(size, encoding));
        return accessor;
    }

    BufferView View<T>(T[] items, BufferMode mode) where T : unmanaged =>
        model.UseBufferView(new ArraySegment<byte>(MemoryMarshal.AsBytes<T>(items).ToArray()), 0, mode);
}
