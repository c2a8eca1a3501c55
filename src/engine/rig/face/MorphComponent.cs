using System.Globalization;
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;

namespace Tovix3;

/// <summary>Controls a figure's facial blend shapes.</summary>
public sealed class MorphComponent : Component
{
    // Event keys. Only the figure that is being posed listens to them.
    public static readonly EventKey<Vector2, List<string>> UPDATE_MORPH = new();   // drag delta, selected shape numbers
    public static readonly EventKey SAVE_MORPH = new();
    public static readonly EventKey RESTORE_MORPH = new();

    static List<ShapeConfig>? configs;

    Dictionary<string, SkinConfig>? skinConfigs;
    List<FaceShapeConfig>? faceConfigs;
    Dictionary<string, FaceShapeConfig>? faceDict;

    /// <summary>The blend shapes by name. If a name repeats, later shapes use the key "objectName_shapeName".</summary>
    public Dictionary<string, ShapeNode> shapeDict { get; } = [];

    public TovixActor? GetActor() => Get<TovixActor>();

    public void Init()
    {
        foreach (var skin in Object.AllBelow<SkinnedRenderer>())
            for (var i = 0; i < skin.Mesh?.Shapes.Count; i++)
            {
                var node = new ShapeNode(skin, i);
                if (!shapeDict.TryAdd(node.shape_name, node)) shapeDict[$"{skin.Object.Name}_{node.shape_name}"] = node;
            }
    }

    public void BindEvent()
    {
        EventManager.AddEventListener(UPDATE_MORPH, UpdateMorph);
        EventManager.AddEventListener(SAVE_MORPH, SaveDefault);
        EventManager.AddEventListener(RESTORE_MORPH, ResetDefault);
    }

    public void UNBindEvent()
    {
        EventManager.RemoveEventListener(UPDATE_MORPH, UpdateMorph);
        EventManager.RemoveEventListener(SAVE_MORPH, SaveDefault);
        EventManager.RemoveEventListener(RESTORE_MORPH, ResetDefault);
    }

    /// <summary>Adjusts the numbered shapes. Throws at an unknown number; earlier shapes keep their new weights.</summary>
    public void UpdateMorph(Vector2 value, List<string> numbers)
    {
        foreach (var number in numbers)
        {
            var config = GetShapeConfig()[int.Parse(number, NumberStyles.None, CultureInfo.InvariantCulture) - 1];
            LogTools.Log($"Shape:{number}:{config.name}");
            if (!shapeDict.TryGetValue(config.name, out var node)) continue;   // not every figure has a face
            node.SetValue(value.Y, config.is_reverse);
            LogTools.Log($"{number}:{node.shape_name}:{node.weight}");
        }
    }

    /// <summary>The weights that belong to the body's pose, by shape name. They hide the face's own weights.</summary>
    public IDictionary<string, float> Posed
    {
        get => shapeDict.Where(static shape => shape.Value.Posed != null).ToDictionary(static s => s.Key, static s => s.Value.Posed!.Value);
        set
        {
            foreach (var (name, node) in shapeDict) node.Posed = value.TryGetValue(name, out var weight) ? weight : null;
        }
    }

    /// <summary>The face's own weights that are not zero, by shape name.</summary>
    public Dictionary<string, float> GetWeights() => NotZero(static shape => shape.GetValue());

    /// <summary>Sets the face's own weights. Shapes that are not named return to zero.</summary>
    public void SetWeights(IReadOnlyDictionary<string, float> weights)
    {
        var posed = Posed;
        foreach (var (name, node) in shapeDict) node.Set(weights.GetValueOrDefault(name) is var weight and > 0 ? weight : 0);
        Posed = posed;
    }

    /// <summary>The default weights that are not zero, by shape name.</summary>
    public Dictionary<string, float> GetDefaults() => NotZero(static shape => shape.defaultWeight);

    public void SetDefaults(IReadOnlyDictionary<string, float> weights)
    {
        foreach (var (name, node) in shapeDict) node.defaultWeight = weights.GetValueOrDefault(name);
    }

    Dictionary<string, float> NotZero(Func<ShapeNode, float> weight) =>
        shapeDict.Select(shape => (shape.Key, Weight: weight(shape.Value))).Where(static shape => shape.Weight != 0).ToDictionary();

    public void SaveDefault()
    {
        foreach (var node in shapeDict.Values) node.defaultWeight = node.GetValue();
    }

    public void ResetDefault()
    {
        foreach (var node in shapeDict.Values) node.Set(node.defaultWeight);
    }

    public static List<ShapeConfig> GetShapeConfig() => configs ??= FKComponet.LoadTable<ShapeConfig>("shape_config");

    /// <summary>
    /// Returns the skin objects by body part. If the package has no such table, the first call returns null, and later ones an empty map.
    /// </summary>
    public Dictionary<string, SkinConfig>? GetSkinConfig()
    {
        if (skinConfigs != null) return skinConfigs;
        skinConfigs = [];
        if (GetActor()?.GetConfig<SkinConfig>("shape_config") is not { } table) return null;
        foreach (var row in table) skinConfigs[row.skin_type] = row;
        return skinConfigs;
    }

    public List<FaceShapeConfig> GetFaceConfig() => faceConfigs ??= GetActor()?.GetConfig<FaceShapeConfig>("shape_map") ?? [];

    public Dictionary<string, FaceShapeConfig> GetFaceDict()
    {
        if (faceDict != null) return faceDict;
        faceDict = [];
        foreach (var row in GetFaceConfig()) faceDict[row.shape_name] = row;
        return faceDict;
    }
}
