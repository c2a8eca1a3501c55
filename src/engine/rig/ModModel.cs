using Tovix.Platform;
using Tovix3;
using Zarn;

namespace RuruzAdi;

/// <summary>Figure settings that the menus can toggle. A figure reads them when it is created.</summary>
public sealed class ModModel : SceneSingleton<ModModel>
{
    readonly List<Material> _matList = [];

    /// <summary>Whether to show the spine, finger and toe handles and the bones of the hands and feet.</summary>
    public bool isShowSpine { get; set; } = true;
    public bool isOpenFkLimit { get; set; }
    /// <summary>Whether hair and clothes are simulated. The figures have no such bones yet.</summary>
    public bool isOpenFkPhysics { get; set; }
    /// <summary>The state of the older main window's IK switch.</summary>
    public bool isNewIkMode { get; set; } = true;
    /// <summary>The object that the older panels work on; null once it has been destroyed.</summary>
    public SceneObject? model { get => field.Alive() ? field : null; set; }
    /// <summary>The toolkit's gizmo on <see cref="model"/>, if there is one.</summary>
    public ObjectTransformGizmo? gizmo { get; set; }

    /// <summary>Without a current model, the first child of the object named "root" becomes the current one.</summary>
    public SceneObject? GetCurrentModel() => model ??= SceneObject.Find("root")?.Transform.Children.FirstOrDefault()?.Object;

    public ClipPlayer? GetAnimation() => GetCurrentModel()?.Get<ClipPlayer>();

    /// <summary>The materials that <see cref="UpdateMatList"/> last collected. They are collected now if there are none.</summary>
    public List<Material> GetMatList()
    {
        if (_matList.Count == 0) UpdateMatList();
        return _matList;
    }

    public void ClearMatList() => _matList.Clear();

    /// <summary>Collects the current model's materials, once for each renderer that uses them. Returns null without a model.</summary>
    public List<Material>? UpdateMatList()
    {
        if (GetCurrentModel() is not { } current) return null;
        _matList.Clear();
        _matList.AddRange(current.AllBelow<MeshRenderer>().SelectMany(static renderer => renderer.Materials));
        _matList.AddRange(current.AllBelow<SkinnedRenderer>().SelectMany(static renderer => renderer.Materials));
        return _matList;
    }
}
