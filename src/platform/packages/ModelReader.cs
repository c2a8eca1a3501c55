using System.Numerics;
using System.Text.Json.Nodes;
using SharpGLTF.Schema2;
using SharpGLTF.Validation;

namespace Tovix.Platform;

/// <summary>
/// A binary glTF model as meshes and pictures, made on any thread, and from them the tree of objects, on the frame's.
/// See <see cref="ModelWriter"/> for what stands in the extras. A model may come from anywhere: every number is checked.
/// </summary>
sealed class ModelReader : TemplateValues.Reader
{
    const int Deepest = 256;

    readonly ModelRoot model;
    readonly MemoryBudget budget;
    readonly Mesh[] meshes;
    readonly Pixels[] pictures;

    readonly List<(SceneObject Item, Node Node)> placed = [];
    readonly Dictionary<int, SceneObject> objects = [];
    Texture[] textures = [];
    Material[] materials = [];
    Package package = null!;

    ModelReader(ModelRoot model, MemoryBudget budget)
    {
        this.model = model;
        this.budget = budget;
        ModelCost.ReserveContent(model, budget);
        meshes = [.. model.LogicalMeshes.Select(Read)];
        pictures = [.. model.LogicalImages.Select(static i =>
            Pixels.Decode(i.Content.Content.ToArray()) ?? throw new InvalidDataException($"the picture {i.Name} cannot be read"))];
    }

    // Without the library's validation, which takes longer than all the rest: what is used is checked here.
    public static ModelReader Read(byte[] glb, MemoryBudget budget)
    {
        ModelCost.ReserveParsing(glb, budget);
        return new(ModelRoot.ParseGLB(glb, new() { Validation = ValidationMode.Skip }), budget);
    }

    /// <summary>On a shelf outside the scene, asleep; copies of it wake.</summary>
    public SceneObject Build(Package from)
    {
        package = from;
        var storage = TemplateStorage.Root;
        var countBefore = storage.Children.Count;
        try { return BuildTree(); }
        catch
        {
            if (storage.Children.Count > countBefore) storage.Children[countBefore].Object.DestroyNow();
            throw;
        }
    }

    SceneObject BuildTree()
    {
        textures = [.. pictures.Select((p, i) => new Texture(p, mips: true, model.LogicalImages[i].Name ?? ""))];
        materials = [.. model.LogicalMaterials.Select(Make)];
        var roots = (model.DefaultScene ?? model.LogicalScenes.FirstOrDefault())?.VisualChildren.ToArray() ?? [];
        if (roots.Length == 0) throw new InvalidDataException("the model is empty");
        var root = roots.Length == 1 ? Place(roots[0], TemplateStorage.Root, 0) : new SceneObject(package.Key, TemplateStorage.Root);
        if (roots.Length > 1)
            foreach (var part in roots) Place(part, root.Transform, 1);
        foreach (var (item, node) in placed) Show(item, node);
        var fills = placed.SelectMany(p => Components(p.Item, p.Node)).ToArray();   // all stand before one refers to another
        foreach (var (component, fields) in fills) Fill(component, fields);
        if (fills.Any(static f => f.Item1 is Humanoid { HasValidTables: false }))
            throw new InvalidDataException("its skeleton does not list all humanoid bones");
        budget.ThrowIfExceeded();   // The textures that it refers to count too.
        return root;
    }

    SceneObject Place(Node node, Transform parent, int depth)
    {
        if (depth > Deepest) throw new InvalidDataException("the model is nested too deeply");
        var item = new SceneObject(node.Name ?? "", parent);
        var place = node.LocalTransform.GetDecomposed();
        var t = item.Transform;
        (t.LocalPosition, t.LocalRotation, t.LocalScale) = (Mirror.Point(place.Translation), Mirror.Turn(place.Rotation), place.Scale);
        if (node.Extras is JsonObject extras)
        {
            item.Active = (bool?)extras["active"] ?? true;
            item.Layer = Math.Clamp((int?)extras["layer"] ?? 0, 0, 31);
        }
        if (!objects.TryAdd(node.LogicalIndex, item)) throw new InvalidDataException("a part of the model lies in two places");
        placed.Add((item, node));
        foreach (var child in node.VisualChildren) Place(child, t, depth + 1);
        return item;
    }

    void Show(SceneObject item, Node node)
    {
        if (node.Mesh == null) return;
        var looks = node.Mesh.Primitives.Select(p => p.Material == null ? new Material("Lit") : materials[p.Material.LogicalIndex]).ToArray();
        var mesh = meshes[node.Mesh.LogicalIndex];
        if (node.Skin == null || mesh.Skin == null)
        {
            item.Add<MeshRenderer>(r => (r.Mesh, r.Materials) = (mesh, looks));
            return;
        }
        var bones = node.Skin.Joints.Select(j => objects[j.LogicalIndex].Transform).ToArray();
        if (mesh.Skin.Bones.Any(b => b >= bones.Length)) throw new InvalidDataException($"{mesh} uses bones that its skin lacks");
        mesh.Skin = mesh.Skin with { BindPoses = [.. node.Skin.InverseBindMatrices.Select(Mirror.Matrix)] };
        item.Add<SkinnedRenderer>(r => (r.Mesh, r.Materials, r.Bones) = (mesh, looks, bones));
    }

    IEnumerable<(Component, JsonObject)> Components(SceneObject item, Node node)
    {
        if ((node.Extras as JsonObject)?["components"] is not JsonArray listed) yield break;
        foreach (var fields in listed.OfType<JsonObject>())
        {
            var kind = (string?)fields["kind"] ?? "";
            if (ComponentKinds.Find(kind) is not { } type) Log.Warn($"{item} in {package} asks for a component \"{kind}\", which does not exist");
            else yield return (item.Components.FirstOrDefault(c => c.GetType() == type && c is Renderer) ?? item.Add(type), fields);
        }
    }

    void Fill(Component component, JsonObject fields)
    {
        foreach (var member in Copier.MembersOf(component.GetType()))
        {
            if (IsInModel(member, component.GetType()) || !fields.TryGetPropertyValue(member.Name, out var value)) continue;
            if (value == null && (member.Type.IsValueType || member.Type.IsArray)) continue;
            try { member.Set(component, Read(value, member.Type)); }
            catch (Exception e) { Log.Warn($"{member.Name} of {component} in {package} does not fit: {(e.InnerException ?? e).Message}"); }
        }
    }

    protected override object? Thing(Type type, int number) =>
        type == typeof(Mesh) ? meshes[number]
        : type == typeof(Material) ? materials[number]
        : type == typeof(SceneObject) ? objects[number]
        : objects[number].Components.FirstOrDefault(type.IsInstanceOfType);

    protected override Texture? TextureNamed(string name) =>
        name.StartsWith('#') && int.TryParse(name.AsSpan(1), out var number) ? textures.ElementAtOrDefault(number) : package.Find<Texture>(name);

    Material Make(SharpGLTF.Schema2.Material source)
    {
        if (source.Extras is JsonObject extras && extras.ContainsKey("shader"))
            return ((MaterialFile)Json.FromNode(extras, typeof(MaterialFile))!).Make(TextureNamed);
        var plain = new Material("Lit", source.Name ?? "");
        if (source.FindChannel("BaseColor") is not { } colour) return plain;
        var light = colour.Color;   // display values are ours
        plain.Set("_BaseColor", new Vector4(ColorSpace.ToDisplay(new Vector3(light.X, light.Y, light.Z)), light.W));
        if (colour.Texture?.PrimaryImage is { } image) plain.Set("_BaseMap", textures[image.LogicalIndex]);
        return plain;
    }

    Mesh Read(SharpGLTF.Schema2.Mesh source)
    {
        var mesh = new Mesh(source.Name ?? "");
        var streams = new VertexStreams();
        var parts = new List<MeshPart>();
        foreach (var primitive in source.Primitives)
        {
            var first = streams.Add(primitive);
            var topology = primitive.DrawPrimitiveType switch
            {
                PrimitiveType.TRIANGLES => Topology.Triangles,
                PrimitiveType.LINES => Topology.Lines,
                PrimitiveType.LINE_STRIP => Topology.LineStrip,
                var other => throw new InvalidDataException($"{mesh.Name} is made of {other}"),
            };
            int[] Corners(Accessor? list)
            {
                var indices = list == null ? [.. Enumerable.Range(0, streams.Count - first)] : Numbers(list);
                for (var i = 0; i < indices.Length; i++)
                    if ((uint)(indices[i] += first) >= streams.Count) throw new InvalidDataException($"{mesh.Name} has a corner without vertex");
                return topology == Topology.Triangles ? Mirror.Corners(indices) : indices;
            }
            parts.Add(new(Corners(primitive.IndexAccessor), topology)
            {
                Lods = (primitive.Extras as JsonObject)?["lighter"] is JsonArray lighter ? [.. lighter.Select(l => Corners(Accessor(l)))] : [],
            });
        }
        streams.Fill(mesh);
        mesh.Parts = parts;
        if (mesh.Normals.Length == 0) mesh.MakeNormals();
        if ((source.Extras as JsonObject)?["shapes"] is JsonArray shapes) mesh.Shapes = [.. shapes.Select(s => Shape(s!, mesh.Positions.Length))];
        return mesh;
    }

    BlendShape Shape(JsonNode shape, int vertexCount)
    {
        var vertices = Numbers(Accessor(shape["vertices"]));
        var positions = VertexStreams.Points(Accessor(shape["positions"]));
        var normals = shape["normals"] is { } list ? VertexStreams.Points(Accessor(list)) : null;
        if (positions.Length != vertices.Length || normals != null && normals.Length != vertices.Length || vertices.Any(v => (uint)v >= vertexCount))
            throw new InvalidDataException("a face shape does not fit its mesh");
        return new((string?)shape["name"] ?? "", vertices, positions, normals);
    }

    Accessor Accessor(JsonNode? number) => model.LogicalAccessors[(int)number!];

    static int[] Numbers(Accessor accessor) =>
        VertexStreams.Items(accessor, EncodingType.UNSIGNED_INT, static a => Array.ConvertAll(a.AsIndicesArray().ToArray(), static i => (int)i));
}
