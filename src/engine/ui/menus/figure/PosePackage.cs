using Tovix3;
using Tovix3.Native;
using static RuruzAdi.Menu;

namespace RuruzAdi;

/// <summary>The pose package that the pose or gesture menu has open. Row 2 lists the packages, row 3 the categories of this one.</summary>
/// <param name="categoryKey">Posted by the category buttons.</param>
/// <param name="clipsOf">Selects the clips of a package that the menu offers.</param>
sealed class PosePackage(ClickKey<string> categoryKey, Func<PoseInfos, List<ClipInfo>> clipsOf)
{
    string? requestedId;

    public string poseId { get; private set; } = "";
    public PoseInfos? poseLib { get; private set; }
    /// <summary>The clips by category, in the order of the package.</summary>
    public OrderedDictionary<string, List<ClipInfo>> selfPoseDic { get; } = [];

    /// <summary>The packages that the selected figure lists. Of several selected figures the last one counts.</summary>
    public static ButtonParams[] PackageRow(ClickKey<string> key)
    {
        var ids = AssetsCom.SelectedActors.LastOrDefault()?.Object.Below<TovixActor>()?.pose_lib ?? [];
        return [.. ids.Select((id, i) => Branch($"动作包{i + 1}").Posts(key, id))];
    }

    /// <summary>Handles a package button: fetches the package and then shows its categories.</summary>
    public void Open(bool isOn, string id)
    {
        requestedId = isOn ? id : null;
        Bottom.Open(3, isOn, CategoryRow);
        if (!isOn) return;
        var show = Bottom.WhileOpen(2, () => ShowCategories(id));
        LabAssetsTools.FetchLabAssets("pose/ch/movable/" + id, file =>
        {
            AssetsCom.Get.AddPose(id, file);
            if (requestedId == id) show();
        });
    }

    /// <summary>A command that plays a pose of this package on the selected figures.</summary>
    public PlayPose CreateRequest(string pose, PlayPose.Types.PoseType type) =>
        new() { Id = poseId, Pose = pose, Path = AssetsCom.Get.GetPosePathByID(poseId) ?? "", Type = type };

    void ShowCategories(string id)
    {
        poseId = id;
        poseLib = AssetsCom.Get.GetPoseInfoByID(id);
        selfPoseDic.Clear();
        foreach (var category in (poseLib == null ? [] : clipsOf(poseLib)).GroupBy(static clip => clip.type))
            selfPoseDic.Add(category.Key, [.. category]);
        if (selfPoseDic.Count == 0) ShowFeedback("这个动作包里没有可用的内容");
        EngineChangeCom.Get.Report();
    }

    /// <summary>The clips of a category. Those that the package gives no name are numbered.</summary>
    public ButtonParams[] ClipRow<T>(string category, string word, ClickKey<T> key, Func<ClipInfo, T> parameter) where T : notnull =>
    [
        .. selfPoseDic[category].Select((clip, i) =>
            ListItem(clip.name == "" ? $"{word}\n{i + 1}" : clip.name).Posts(key, parameter(clip))),
    ];

    /// <summary>Null until the package has been fetched.</summary>
    ButtonParams[]? CategoryRow() => poseId != requestedId ? null :
        [.. selfPoseDic.Keys.Select(name => Branch(name[(name.LastIndexOf('·') + 1)..]).Posts(categoryKey, name))];
}
