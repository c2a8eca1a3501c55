using System.Text.Json;
using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>The configuration of the blend shape window, and the blend shapes of its model.</summary>
public sealed class FloatViewModel : SceneSingleton<FloatViewModel>
{
    public const string ModelName = "HumenIK_v1";

    readonly Dictionary<string, List<SkinnedRenderer>> shapeDict = [];
    Dictionary<string, JsonElement> configs = [];
    SceneObject? target;

    /// <summary>A JSON object whose members are arrays of records.</summary>
    public string config
    {
        get;
        set
        {
            field = value;
            configs = Json.Read<Dictionary<string, JsonElement>>(value, "The blend shape configuration") ?? [];
        }
    } = "{}";

    /// <summary>The controls that the slider list shows.</summary>
    public List<BS_CONFIG> show_configs { get; set; } = [];

    /// <summary>Returns null if the configuration has no such member.</summary>
    public List<T>? GetConfig<T>(string name) =>
        configs.TryGetValue(name, out var rows) ? Json.Read<List<T>>(rows.GetRawText(), name) : null;

    public List<BS_TYPE_CONFIG> GetBodyTypeConfig() => GetConfig<BS_TYPE_CONFIG>("body_config") ?? [];
    public List<BS_TYPE_CONFIG> GetHeadTypeConfig() => GetConfig<BS_TYPE_CONFIG>("head_config") ?? [];

    public void SetShapeModel(SceneObject? model)
    {
        target = model;
        shapeDict.Clear();
        foreach (var skin in model?.AllBelow<SkinnedRenderer>() ?? [])
            foreach (var shape in skin.Mesh?.Shapes ?? [])
                if (!shapeDict.TryAdd(shape.Name, [skin])) shapeDict[shape.Name].Add(skin);
    }

    /// <summary>The meshes by shape name. The model is looked up again once it has been destroyed, for example with its scene.</summary>
    Dictionary<string, List<SkinnedRenderer>> Shapes()
    {
        if (!target.Alive()) SetShapeModel(SceneObject.Find(ModelName));
        return shapeDict;
    }

    /// <summary>Returns the weight, from 0 to 100, on the first mesh that has the shape.</summary>
    public float GetBlendShapeValue(string name) => Shapes().GetValueOrDefault(name)?[0].GetShape(name) ?? 0;

    public void SetBlendshape(string name, float value)
    {
        foreach (var skin in Shapes().GetValueOrDefault(name) ?? []) skin.SetShape(name, value);
    }

    /// <summary>Sets all weights to zero, also on meshes that the model has got since it was looked up.</summary>
    public void Clear()
    {
        Shapes();
        SetShapeModel(target);
        foreach (var name in shapeDict.Keys) SetBlendshape(name, 0);
    }
}
