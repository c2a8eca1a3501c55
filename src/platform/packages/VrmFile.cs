using System.Buffers.Binary;
using System.Numerics;
using System.Text.Json.Nodes;

namespace Tovix.Platform;

/// <summary>
/// A VRM avatar, version 0 or 1: a binary glTF model with an extension that names its humanoid bones and its face presets.
/// </summary>
public sealed class VrmFile
{
    // A 12-byte file header is followed by the JSON chunk's length, type and text.
    const int JsonLengthOffset = 12;
    const int JsonOffset = 20;

    readonly ModelReader model;
    readonly JsonNode extension;
    readonly bool isVersion0;

    /// <summary>Decodes the file; safe on any thread. Throws if it is not a VRM file.</summary>
    public VrmFile(byte[] bytes)
    {
        model = ModelReader.Read(bytes, new());
        var jsonLength = BinaryPrimitives.ReadInt32LittleEndian(bytes.AsSpan(JsonLengthOffset));
        var extensions = JsonNode.Parse(bytes.AsSpan(JsonOffset, jsonLength))?["extensions"];
        isVersion0 = extensions?["VRMC_vrm"] == null;
        extension = extensions?[isVersion0 ? "VRM" : "VRMC_vrm"] ?? throw new InvalidDataException("it has no VRM extension");
    }

    /// <summary>
    /// Adds the avatar to the scene, facing +Z. Its root has a <see cref="Humanoid"/>, a <see cref="LookAtHead"/> and
    /// <see cref="FacePresets"/>.
    /// </summary>
    public SceneObject Create(string name) => CreateInSteps(name).Last()!;

    /// <summary>Does the work of <see cref="Create"/> in small steps. The last one returns the avatar; the others return null.</summary>
    public IEnumerable<SceneObject?> CreateInSteps(string name)
    {
        foreach (var template in model.BuildInSteps(null)) yield return template == null ? null : Show(template.Transform, name);
    }

    SceneObject Show(Transform content, string name)
    {
        var root = new SceneObject(name);
        content.SetParent(root.Transform, keepWorld: false);
        try
        {
            // Version 0 avatars face the other way.
            if (isVersion0) content.TurnAround(Vector3.Zero, Vector3.UnitY, 180);
            root.Add<Humanoid>().BindSkeleton(ReadBones());
            root.Add<LookAtHead>();
            ReadPresets(root.Add<FacePresets>());
            return root;
        }
        catch
        {
            root.DestroyNow();
            throw;
        }
    }

    Transform?[] ReadBones()
    {
        var listed = extension["humanoid"]?["humanBones"];
        var entries = isVersion0
            ? Items(listed).Select(static entry => ((string?)entry["bone"], entry))
            : Members(listed).Select(static member => (Version0BoneName(member.Name), member.Value))!;
        var bones = new Transform?[HumanBones.Count];
        foreach (var (name, entry) in entries)
            if (Enum.TryParse<HumanBone>(name, ignoreCase: true, out var bone) && Enum.IsDefined(bone))
                bones[(int)bone] = model.ObjectOfNode(IndexIn(entry, "node"))?.Transform;
        return bones[(int)HumanBone.Hips] != null ? bones : throw new InvalidDataException("its bone map has no hips");
    }

    // Version 0 names bones as HumanBone does. Version 1 starts the thumb with a metacarpal.
    static string? Version0BoneName(string name) =>
        name.Replace("ThumbProximal", "ThumbIntermediate").Replace("ThumbMetacarpal", "ThumbProximal");

    void ReadPresets(FacePresets presets)
    {
        foreach (var group in Items(extension["blendShapeMaster"]?["blendShapeGroups"]))
        {
            var name = (string?)group["presetName"] is { } preset and not ("" or "unknown") ? preset : (string?)group["name"] ?? "";
            foreach (var bind in Items(group["binds"]))
                foreach (var target in model.ObjectsOfMesh(IndexIn(bind, "mesh"))) Bind(name, target, bind, weightScale: 1);
        }
        var expressions = extension["expressions"];
        foreach (var (name, expression) in Members(expressions?["preset"]).Concat(Members(expressions?["custom"])))
            foreach (var bind in Items(expression["morphTargetBinds"]))
                Bind(name, model.ObjectOfNode(IndexIn(bind, "node")), bind, weightScale: 100);

        void Bind(string name, SceneObject? target, JsonNode bind, float weightScale)
        {
            var shape = IndexIn(bind, "index");
            if (target?.Get<SkinnedRenderer>() is { Mesh: { } mesh } renderer && (uint)shape < mesh.Shapes.Count)
                presets.Bind(name, renderer, shape, Math.Clamp(((float?)bind["weight"] ?? 0) * weightScale, 0, 100));
        }
    }

    static int IndexIn(JsonNode entry, string key) => (int?)entry[key] ?? -1;

    static IEnumerable<JsonNode> Items(JsonNode? array) => (array as JsonArray ?? []).OfType<JsonObject>();

    static IEnumerable<(string Name, JsonNode Value)> Members(JsonNode? parent) =>
        (parent as JsonObject ?? []).Where(static member => member.Value is JsonObject).Select(static m => (m.Key, m.Value!));
}
