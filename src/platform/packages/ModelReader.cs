/*
 * Turns the bytes of a binary glTF model into a template: a tree of scene objects with renderers
 * and components. Read charges the memory budget, parses the file and decodes meshes and images in
 * the constructor. Build or BuildInSteps then makes textures, materials, objects, renderers and
 * components in this order, because each stage looks up results of earlier ones by glTF index.
 * Those results stay in the fields of the reader, which are not cleared, so a reader can build
 * only once. Broken structure throws and ends the load, while a bad component field only logs a
 * warning.
 */
using System.Numerics;
using System.Text.Json.Nodes;
using SharpGLTF.Schema2;
using SharpGLTF.Validation;

namespace Tovix.Platform;

/// <summary>
/// Loads a binary glTF model in two steps: meshes and images are decoded on any thread, and <see cref="Build"/> creates the object tree on
/// the main thread. Models are untrusted, so indices and sizes are validated. <see cref="ModelWriter"/> describes the extras.
/// </summary>
sealed class ModelReader : TemplateValues.Reader
{
    /// <summary>
    /// AddNode calls itself once per level, so this bounds the stack that a file can use. Roots
    /// have depth 0, so depth 256 still passes and 257 throws.
    /// </summary>
    const int MaxDepth = 256;

    readonly ModelRoot model;
    readonly MemoryBudget budget;
    readonly Mesh[] meshes;
    readonly Pixels[] images;

    /// <summary>
    /// Parents come before their children here. The extra parent that BuildTree makes for several
    /// roots is not listed, because it has no glTF node.
    /// </summary>
    readonly List<(SceneObject Item, Node Node)> createdNodes = [];
    /// <summary>
    /// The key is the logical index of the glTF node, by which skins and component fields refer to
    /// objects.
    /// </summary>
    readonly Dictionary<int, SceneObject> objects = [];
    /// <summary>
    /// The position in this list, as in the materials, meshes and images, equals the glTF index.
    /// Entries must be added in file order without gaps.
    /// </summary>
    readonly List<Texture> textures = [];
    readonly List<Material> materials = [];
    Package? package;
    /// <summary>
    /// Kept in a field from the first object on, so that BuildInSteps can destroy a half-built
    /// tree.
    /// </summary>
    SceneObject? root;

    ModelReader(ModelRoot model, MemoryBudget budget)
    {
        this.model = model;
        this.budget = budget;
        // This must come before the two decoding lines, so that a model over the limit throws
        // before its vertices and pixels are allocated. Those lines also need the model field to
        // be set.
        ModelCost.ReserveContent(model, budget);
        meshes = [.. model.LogicalMeshes.Select(ReadMesh)];
        images = [.. model.LogicalImages.Select(static i =>
            Pixels.Decode(i.Content.Content.ToArray()) ?? throw new InvalidDataException($"the image {i.Name} cannot be read"))];
    }

    // The library's validation is skipped because it takes longer than the rest of loading. The data that is used is checked here.
    public static ModelReader Read(byte[] glb, MemoryBudget budget)
    {
        // The length of the JSON is taken from the header and charged before the parser sees the
        // file.
        ModelCost.ReserveParsing(glb, budget);
        return new(ModelRoot.ParseGLB(glb, new() { Validation = ValidationMode.Skip }), budget);
    }

    /// <summary>Creates the inactive template under <see cref="TemplateStorage"/>. Copies of it are active.</summary>
    /// <param name="from">The package whose textures the model may use, or null for a file of its own.</param>
    public SceneObject Build(Package? from) => BuildInSteps(from).Last()!;

    /// <summary>Does the work of <see cref="Build"/> in small steps. The last one returns the template; the others return null.</summary>
    public IEnumerable<SceneObject?> BuildInSteps(Package? from)
    {
        package = from;
        // Tells the finally block whether the tree may stay. The block runs after an exception and
        // also when the caller disposes the enumerator early, so an abandoned build leaves no
        // partial template behind.
        var isComplete = false;
        try
        {
            foreach (var _ in BuildTree()) yield return null;
            // Set before the template is yielded, because a caller may stop at that value and keep
            // it.
            isComplete = true;
            yield return root;
        }
        finally
        {
            if (!isComplete) root?.DestroyNow();
        }
    }

    /// <summary>The object that <see cref="Build"/> created for a node, or null if the node is not part of the scene.</summary>
    public SceneObject? ObjectOfNode(int nodeIndex) => objects.GetValueOrDefault(nodeIndex);

    /// <summary>The objects that show a mesh.</summary>
    public IEnumerable<SceneObject> ObjectsOfMesh(int meshIndex) =>
        createdNodes.Where(created => created.Node.Mesh?.LogicalIndex == meshIndex).Select(static created => created.Item);

    /// <summary>
    /// The yielded values carry no meaning; each one marks a point where the caller may pause.
    /// Creating the nodes, and all the work after the last renderer, runs without a pause.
    /// </summary>
    IEnumerable<object> BuildTree()
    {
        foreach (var (i, pixels) in images.Index())
        {
            textures.Add(new(pixels, mips: true, model.LogicalImages[i].Name ?? ""));
            yield return pixels;
        }
        foreach (var source in model.LogicalMaterials)
        {
            materials.Add(ReadMaterial(source));
            yield return source;
        }
        // Without a default scene the first one is used. A file with no scene gives an empty array
        // and is refused below.
        var roots = (model.DefaultScene ?? model.LogicalScenes.FirstOrDefault())?.VisualChildren.ToArray() ?? [];
        if (roots.Length == 0) throw new InvalidDataException("the model is empty");
        // Several roots get a common parent, so that the template is one object. With a single
        // root, AddNode makes that node the template.
        if (roots.Length > 1) root = new(package?.Key ?? "model", TemplateStorage.Root);
        foreach (var part in roots) AddNode(part, root?.Transform ?? TemplateStorage.Root, 0);
        // Renderers wait until all nodes exist, because a skin may name joints anywhere in the
        // tree.
        foreach (var (item, node) in createdNodes)
        {
            AddRenderer(item, node);
            yield return item;
        }
        // Create all components before resolving references between them.
        var components = createdNodes.SelectMany(p => AddComponents(p.Item, p.Node)).ToArray();
        // The ToArray above has run the lazy AddComponents for all nodes, so a field can refer to
        // a component on a later node.
        foreach (var (component, fields) in components) SetFields(component, fields);
        // This check has to follow SetFields, which fills in what the file says about the
        // skeleton.
        if (components.Any(static f => f.Component is Humanoid { HasValidTables: false }))
            throw new InvalidDataException("its skeleton does not list all humanoid bones");
        budget.ThrowIfExceeded();   // The textures that it refers to count too.
    }

    void AddNode(Node node, Transform parent, int depth)
    {
        if (depth > MaxDepth) throw new InvalidDataException("the model is nested too deeply");
        var item = new SceneObject(node.Name ?? "", parent);
        // Takes effect only for the first node of a model with a single root; otherwise root is
        // already set.
        root ??= item;
        // The scale is used as it is: negating x before and after scaling along the axes cancels
        // out.
        var local = node.LocalTransform.GetDecomposed();
        var t = item.Transform;
        t.LocalPosition = Mirror.Point(local.Translation);
        t.LocalRotation = Mirror.Rotation(local.Rotation);
        t.LocalScale = local.Scale;
        if (node.Extras is JsonObject extras)
        {
            // A missing "active" means active. Layers are forced into 0 to 31, so 40 becomes 31
            // and -1 becomes 0.
            item.Active = (bool?)extras["active"] ?? true;
            item.Layer = Math.Clamp((int?)extras["layer"] ?? 0, 0, 31);
        }
        // Meeting a node twice also reveals a cycle. The node is entered before its children are
        // visited, so the recursion stops at the second visit.
        if (!objects.TryAdd(node.LogicalIndex, item)) throw new InvalidDataException("a node has more than one parent");
        createdNodes.Add((item, node));
        foreach (var child in node.VisualChildren) AddNode(child, t, depth + 1);
    }

    void AddRenderer(SceneObject item, Node node)
    {
        if (node.Mesh == null) return;
        // There is one material for each primitive, in the same order as the parts that ReadMesh
        // makes. A primitive without a material gets a plain lit one.
        var meshMaterials = node.Mesh.Primitives.Select(p => p.Material == null ? new Material("Lit") : materials[p.Material.LogicalIndex])
            .ToArray();
        var mesh = meshes[node.Mesh.LogicalIndex];
        // Skinning needs both a skin on the node and bone data in the mesh. If either is missing,
        // the mesh is shown by an ordinary renderer.
        if (node.Skin == null || mesh.Skin == null)
        {
            item.Add<MeshRenderer>(r =>
            {
                r.Mesh = mesh;
                r.Materials = meshMaterials;
            });
            return;
        }
        // The order of the joints defines the bone numbers that the vertices use. A joint outside
        // the scene has no entry in the dictionary, and the lookup throws.
        var bones = node.Skin.Joints.Select(j => objects[j.LogicalIndex].Transform).ToArray();
        if (mesh.Skin.Bones.Any(b => b >= bones.Length)) throw new InvalidDataException($"{mesh} uses bones that its skin lacks");
        // glTF keeps these matrices in the skin of the node, but here they belong to the mesh, so
        // they can be filled in only once the node is known.
        mesh.Skin = mesh.Skin with { BindPoses = ReadBindPoses(node.Skin) };
        item.Add<SkinnedRenderer>(r =>
        {
            r.Mesh = mesh;
            r.Materials = meshMaterials;
            r.Bones = bones;
        });
    }

    static Matrix4x4[] ReadBindPoses(SharpGLTF.Schema2.Skin skin)
    {
        // A skin without matrices has identities.
        if (skin.InverseBindMatrices is not { Count: > 0 } matrices) return [.. Enumerable.Repeat(Matrix4x4.Identity, skin.JointsCount)];
        // Surplus matrices are ignored: with 30 matrices and 25 joints, the first 25 are used.
        if (matrices.Count < skin.JointsCount) throw new InvalidDataException("a skin has fewer bind matrices than joints");
        return [.. matrices.Take(skin.JointsCount).Select(Mirror.Matrix)];
    }

    /// <summary>
    /// Runs lazily and yields each component with its JSON, so that the fields can be set later. A
    /// renderer of exactly the listed type, already made by AddRenderer, is reused instead of
    /// adding a second one; other kinds are added for each entry.
    /// </summary>
    IEnumerable<(Component Component, JsonObject Fields)> AddComponents(SceneObject item, Node node)
    {
        if ((node.Extras as JsonObject)?["components"] is not JsonArray listed) yield break;
        foreach (var fields in listed.OfType<JsonObject>())
        {
            var kind = (string?)fields["kind"] ?? "";
            if (ComponentKinds.Find(kind) is not { } type)
                Log.Warn($"{item} in {package} asks for a component \"{kind}\", which does not exist");
            else yield return (item.Components.FirstOrDefault(c => c.GetType() == type && c is Renderer) ?? item.Add(type), fields);
        }
    }

    void SetFields(Component component, JsonObject fields)
    {
        foreach (var member in Copier.MembersOf(component.GetType()))
        {
            // A member that the file does not mention keeps the value it got when the component
            // was created.
            if (IsStoredByGltf(member, component.GetType()) || !fields.TryGetPropertyValue(member.Name, out var value)) continue;
            // A value type cannot hold null, and arrays keep their default instead of becoming
            // null.
            if (value == null && (member.Type.IsValueType || member.Type.IsArray)) continue;
            // A failure costs only this one field; the loop goes on with the next.
            try { member.Set(component, Read(value, member.Type)); }
            catch (Exception e) { Log.Warn($"{member.Name} of {component} in {package} is invalid: {(e.InnerException ?? e).Message}"); }
        }
    }

    /// <summary>
    /// For types other than mesh and material, the index is that of a node. A component type gives
    /// the first match on that object, or null if it has none; an index that does not exist throws.
    /// </summary>
    protected override object? Resolve(Type type, int index) =>
        type == typeof(Mesh) ? meshes[index]
        : type == typeof(Material) ? materials[index]
        : type == typeof(SceneObject) ? objects[index]
        : objects[index].Components.FirstOrDefault(type.IsInstanceOfType);

    /// <summary>
    /// "#3" means the fourth image of this model, and "#99" gives null if there are fewer images. A
    /// name without a number after the "#" is looked up in the package like other names, and
    /// without a package the result is null.
    /// </summary>
    protected override Texture? FindTexture(string name) =>
        name.StartsWith('#') && int.TryParse(name.AsSpan(1), out var index)
            ? textures.ElementAtOrDefault(index)
            : package?.Find<Texture>(name);

    Material ReadMaterial(SharpGLTF.Schema2.Material source)
    {
        // A material with a "shader" entry is read wholly from the extras, and its standard glTF
        // properties are ignored. It may name textures by "#" index, so all textures must exist by
        // now.
        if (source.Extras is JsonObject extras && extras.ContainsKey("shader"))
            return ((MaterialFile)Json.FromNode(extras, typeof(MaterialFile))!).Make(FindTexture);
        var shader = source.Alpha switch { AlphaMode.MASK => "LitCutout", AlphaMode.BLEND => "LitTransparent", _ => "Lit" };
        var material = new Material(shader, source.Name ?? "");
        if (source.Alpha == AlphaMode.MASK) material.Set("_Cutoff", source.AlphaCutoff);
        if (source.DoubleSided) material.Set("_CullMode", 0);
        if (source.FindChannel("BaseColor") is not { } colour) return material;
        var linear = colour.Color;   // glTF colours are linear; our materials use display values.
        // Only red, green and blue are converted; alpha passes through unchanged.
        material.Set("_BaseColor", new Vector4(ColorSpace.ToDisplay(new Vector3(linear.X, linear.Y, linear.Z)), linear.W));
        if (colour.Texture?.PrimaryImage is not { } image) return material;
        // Materials that use the same image share this texture, so the wrap mode set below applies
        // to all of them. Only the horizontal mode is read, and without a sampler the image
        // repeats.
        var texture = textures[image.LogicalIndex];
        // glTF has a wrap mode for each axis and each use of an image; our textures have one.
        texture.Wrap = colour.TextureSampler?.WrapS switch
        {
            TextureWrapMode.CLAMP_TO_EDGE => Wrap.Clamp,
            TextureWrapMode.MIRRORED_REPEAT => Wrap.Mirror,
            _ => Wrap.Repeat,
        };
        material.Set("_BaseMap", texture);
        return material;
    }

    /// <summary>
    /// Collects the vertices of all primitives in one list and makes a part of each primitive. The
    /// shapes come last, because they are checked against the finished vertex count.
    /// </summary>
    Mesh ReadMesh(SharpGLTF.Schema2.Mesh source)
    {
        var mesh = new Mesh(source.Name ?? "");
        var streams = new VertexStreams();
        var parts = new List<MeshPart>();
        foreach (var primitive in source.Primitives)
        {
            // The place of this primitive's vertices in the shared list. Indices in the file count
            // from 0 for each primitive, so this is added to them.
            var first = streams.Add(primitive);
            // Points, line loops, triangle strips and fans are refused, not converted.
            var topology = primitive.DrawPrimitiveType switch
            {
                PrimitiveType.TRIANGLES => Topology.Triangles,
                PrimitiveType.LINES => Topology.Lines,
                PrimitiveType.LINE_STRIP => Topology.LineStrip,
                var other => throw new InvalidDataException($"{mesh.Name} is made of {other}"),
            };
            // Serves the full index list and the lighter ones alike. It must run before the next
            // primitive is added, because it reads the current vertex count.
            int[] ReadPrimitiveIndices(Accessor? list)
            {
                // Without an index list, the vertices are used in order. With first = 100 and a
                // count of 124, this gives 0 to 23, which become 100 to 123; an index of 24 would
                // become 124 and throw. The cast to uint rejects negative sums too.
                var indices = list == null ? [.. Enumerable.Range(0, streams.Count - first)] : ReadIndices(list);
                for (var i = 0; i < indices.Length; i++)
                    if ((uint)(indices[i] += first) >= streams.Count)
                        throw new InvalidDataException($"{mesh.Name} has an index out of range");
                // Lines have no winding order, so they keep their indices.
                return topology == Topology.Triangles ? Mirror.Triangles(indices) : indices;
            }
            parts.Add(new(ReadPrimitiveIndices(primitive.IndexAccessor), topology)
            {
                Lods = (primitive.Extras as JsonObject)?["lighter"] is JsonArray lighter
                    ? [.. lighter.Select(l => ReadPrimitiveIndices(Accessor(l)))]
                    : [],
            });
        }
        streams.Fill(mesh);
        mesh.Parts = parts;
        if (mesh.Normals.Length == 0) mesh.MakeNormals();
        var extras = source.Extras as JsonObject;
        // Shapes in the extras take precedence over the standard morph targets, which are then not
        // read.
        if (extras?["shapes"] is JsonArray shapes) mesh.Shapes = [.. shapes.Select(s => ReadBlendShape(s!, mesh.Positions.Length))];
        else mesh.Shapes = [.. streams.MorphTargets(extras?["targetNames"] as JsonArray)];
        // Corrections refer to shapes by index, so the shapes must be set first.
        if (extras?["corrections"] is JsonArray corrections) mesh.Corrections = [.. corrections.Select(c => ReadCorrection(c!, mesh))];
        if (extras?["jointShapes"] is JsonArray joints) mesh.JointShapes = [.. joints.Select(j => ReadJointShape(j!, mesh))];
        if (extras?["hangingShapes"] is JsonArray hanging) mesh.HangingShapes = [.. hanging.Select(h => ReadHangingShape(h!, mesh))];
        if (extras?["outlineShape"] is { } outlineShape) mesh.OutlineShape = ReadBlendShape(outlineShape, mesh.Positions.Length);
        if (extras?["cloth"] is { } cloth) mesh.Cloth = ReadCloth(cloth, mesh.Positions.Length);
        return mesh;
    }

    Cloth ReadCloth(JsonNode cloth, int vertexCount)
    {
        var under = VertexStreams.Points(Accessor(cloth["under"]));
        var pattern = VertexStreams.Points(Accessor(cloth["pattern"]));
        var slack = VertexStreams.Numbers(Accessor(cloth["slack"]));
        // All three lists are indexed by vertex, so each needs exactly one entry for every vertex
        // of the mesh.
        if (under.Length != vertexCount || pattern.Length != vertexCount || slack.Length != vertexCount)
            throw new InvalidDataException("the folds of a cloth do not match its mesh");
        return new(under, pattern, slack, MathF.Max((float?)cloth["stiffness"] ?? 1, 0));
    }

    /// <summary>
    /// A shape lists only the vertices it affects: entry i of each other list belongs to vertex
    /// vertices[i]. With vertices [5, 9], there must be two positions, and the mesh needs at least
    /// 10 vertices. Normals and lines may be absent and are then null.
    /// </summary>
    BlendShape ReadBlendShape(JsonNode shape, int vertexCount)
    {
        var vertices = ReadIndices(Accessor(shape["vertices"]));
        var positions = VertexStreams.Points(Accessor(shape["positions"]));
        var normals = shape["normals"] is { } list ? VertexStreams.Points(Accessor(list)) : null;
        var lines = shape["lines"] is { } drawn ? VertexStreams.Pairs(Accessor(drawn)) : null;
        if (positions.Length != vertices.Length || normals != null && normals.Length != vertices.Length
            || lines != null && lines.Length != vertices.Length || vertices.Any(v => (uint)v >= vertexCount))
            throw new InvalidDataException("a blend shape does not match its mesh");
        return new((string?)shape["name"] ?? "", vertices, positions, normals, lines);
    }

    ShapeCorrection ReadCorrection(JsonNode correction, Mesh mesh)
    {
        var first = (int)correction["of"]![0]!;
        var second = (int)correction["of"]![1]!;
        var replaced = (int?)correction["replaced"];
        // A missing "replaced" is tested as 0, which passes, since the check of first has already
        // shown that there is a shape.
        if ((uint)first >= mesh.Shapes.Count || (uint)second >= mesh.Shapes.Count || (uint)(replaced ?? 0) >= mesh.Shapes.Count)
            throw new InvalidDataException("a correction belongs to a blend shape that its mesh lacks");
        var peak = (float?)correction["peak"] ?? 1;
        // Written as a negation so that NaN is refused as well; a test for peak <= 0 would let it
        // through.
        if (!(peak > 0)) throw new InvalidDataException("the peak of a correction is not positive");
        // The same JSON object holds the correction and the lists of its blend shape.
        return new(first, second, ReadBlendShape(correction, mesh.Positions.Length), peak, replaced);
    }

    JointShape ReadJointShape(JsonNode joint, Mesh mesh) =>
        new((int)joint["bone"]!, ReadDirection(joint["axis"]!), (float)joint["degrees"]!, ReadBlendShape(joint, mesh.Positions.Length));

    HangingShape ReadHangingShape(JsonNode hanging, Mesh mesh) =>
        new((int)hanging["bone"]!, ReadDirection(hanging["to"]!), ReadBlendShape(hanging, mesh.Positions.Length));

    /// <summary>
    /// The numbers are used as stored, without mirroring or normalizing.
    /// </summary>
    static Vector3 ReadDirection(JsonNode axes) => new((float)axes[0]!, (float)axes[1]!, (float)axes[2]!);

    /// <summary>
    /// A missing or unknown index throws, so callers test only the optional lists for null.
    /// </summary>
    Accessor Accessor(JsonNode? index) => model.LogicalAccessors[(int)index!];

    /// <summary>
    /// The values are not compared with the mesh here; callers do that, because they know the
    /// vertex count.
    /// </summary>
    static int[] ReadIndices(Accessor accessor) =>
        VertexStreams.ReadArray(accessor, EncodingType.UNSIGNED_INT,
            static a => Array.ConvertAll(a.AsIndicesArray().ToArray(), static i => (int)i));
}
