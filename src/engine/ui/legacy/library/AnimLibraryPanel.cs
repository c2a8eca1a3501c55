using static RuruzAdi.PanelTools;

namespace RuruzAdi;

/// <summary>The animation library. It reads, saves, creates and deletes keyframe animations; its other entries only show tips.</summary>
public sealed class AnimLibraryPanel : PopupPanel
{
    // The file itself and not its position in the list, which changes with every save.
    FileInfo? chosenFile;

    static AnimLibraryPanel() => LegacyWindow.RegisterLow<AnimLibraryPanel>();

    protected override void Init() => rect.Toolbar("动画库",
        TipButton("随机动画"),
        TipButton("初始动画"),
        TipList("自带动画", LibraryLists.BuiltIn),
        TipList("操作动画", Operations),
        TipList("自制动画", SavedAnimations),
        TipList("动画面板", "时间线", "通道盒", "曲线编辑", "片段编辑", "动画层", "序列器"),
        TipList("动画捕捉", "动作录制", "表情录制", "手指录制"),
        TipList("调节功能", "镜像动画"));

    protected override void TurnedOn() => chosenFile = null;

    ListChoice[] Operations() =>
    [
        Announced("删除", DeleteChosenFile),
        Announced("保存", Save),
        Announced("新建", static () => EventManager.Post(AnimateEvent.CREATE_ANIMATION)),
    ];

    IEnumerable<ListChoice> SavedAnimations() => AnimModel.Instance.GetSavesList(isRefresh: true).Select(file => Announced(file.Name, () =>
    {
        EventManager.Post(AnimateEvent.READ_ANIMATION, file);
        chosenFile = file;
    }));

    static ListChoice Announced(string label, Action act) => new(label, () =>
    {
        EventManager.Tips(label);
        act();
    });

    // This panel asks for no name. One that was typed elsewhere would overwrite that file, so the save gets a time stamp.
    static void Save()
    {
        var model = AnimModel.Instance;
        var typedName = model.saveName;
        model.saveName = "";
        EventManager.Post(AnimateEvent.SAVE_ANIMATION);
        model.saveName = typedName;
    }

    void DeleteChosenFile()
    {
        if (chosenFile == null) return;
        chosenFile.Delete();
        chosenFile = null;
        EventManager.Tips("删除成功");
    }
}
