using Tovix3;
using static RuruzAdi.Menu;
using static Tovix3.Native.NativeBridge;

namespace RuruzAdi;

/// <summary>The pose package that a menu has open. Its kinds of poses stand in row 3, below them in row 2 the packages.</summary>
sealed class PosePackage
{
    string? awaited;

    public string poseId { get; private set; } = "";
    public PoseInfos? poseLib { get; private set; }
    /// <summary>Its poses by kind, in the order of the package.</summary>
    public OrderedDictionary<string, List<ClipInfo>> selfPoseDic { get; } = [];

    // One that comes late must not open its row over a menu to which the user has gone meanwhile.
    public PosePackage() => EventManager.AddEventListener(UIEvent.MAIN_UI_REMOVE_ROW_BOTTOM, (int row) => { if (row <= 3) awaited = null; });

    /// <summary>Those that the selected figure brings; of several figures the last counts.</summary>
    public static ButtonParams[] OfSelected(IWidgetKey key) =>
        [.. (AssetsCom.SelectedActors.LastOrDefault()?.Object.Below<TovixActor>()?.pose_lib ?? []).Select((id, i) => Opens($"动作包{i + 1}", key, id))];

    /// <summary>Fetches a package and shows its kinds of poses.</summary>
    /// <param name="poses">Which of its poses the menu is for.</param>
    /// <param name="key">Posted by the kinds.</param>
    public void Open(string id, Func<PoseInfos, List<ClipInfo>> poses, IWidgetKey key)
    {
        awaited = id;
        LabAssetsTools.AddLabAssets("pose/ch/movable/" + id, (_, file, _) =>
        {
            AssetsCom.Get.AddPose(id, file);
            if (awaited != id) return;
            (poseId, poseLib) = (id, AssetsCom.Get.GetPoseInfoByID(id));
            selfPoseDic.Clear();
            foreach (var clip in poseLib == null ? [] : poses(poseLib))
                if (!selfPoseDic.TryAdd(clip.type, [clip])) selfPoseDic[clip.type].Add(clip);
            RefreshBottom(3, [.. selfPoseDic.Keys.Select(kind => Opens(kind[(kind.LastIndexOf('·') + 1)..], key, kind))]);
            if (selfPoseDic.Count == 0) EventManager.Post(UIEvent.IMMEDIATE_COMMAND, "这个动作包里没有可用的内容");
        });
    }

    /// <summary>For the selected figures.</summary>
    public PlayPose Request(string pose, PlayPose.Types.PoseType type) =>
        new() { Id = poseId, Pose = pose, Path = AssetsCom.Get.GetPosePathByID(poseId) ?? "", Type = type };

    /// <summary>What can be done with a chosen pose. Only the user's own can be changed.</summary>
    public static ButtonParams[] Uses(IWidgetKey key, bool isPreview, bool isSelfMade)
    {
        ButtonParams[] changes = [Acts("复制", key), Acts("删除", key)];
        return [Acts("使用", key), Preview(key, isPreview), .. isSelfMade ? changes : changes.Select(static b => b.Off())];
    }

    public static ButtonParams Preview(IWidgetKey key, bool isOn) => new("预览", ButtonType.SingleToggle, StateOf(isOn), newEvent: key, eventParms: "预览");

    public static ButtonParams Acts(string name, IWidgetKey key, object? parameter = null) => Does(name, key, parameter) with { beginState = ButtonState.UnSelected };

    /// <summary>While it is on, poses are only tried on.</summary>
    public static void SetPreview(bool isOn) =>
        Send(Method.SetIsPreviewPose, new SetIsPreviewPose { OperType = SetIsPreviewPose.Types.OperType.SetData, OptBool = isOn });

    /// <summary>Afterwards, because a preview that begins has to know the pose before, and one that ends brings it back.</summary>
    public static void PlaySelfMade(IReadOnlyList<Frame> poses, int index) => Afterwards(nameof(PlaySelfMade), () =>
    {
        if (index < poses.Count) AssetsCom.Get.PlayLocalPose(poses[index]);
    });
}
