/*
 * Shows the saved animations from the list that AnimModel caches. OnRefresh rescans the folder and
 * sets the row count, after which FillRow reads the cached list for each row. Creating, saving and
 * reading are posted as events for AnimateManager to handle, while deleting is done here.
 */
using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The list of saved animations. Depending on the mode, a tap on a row reads or deletes its file.</summary>
public sealed class AnimationDataPanel : BaseSimpleView
{
    const int Cells = 4;

    RecyclingList list = null!;
    Toggle readToggle = null!;
    Toggle delToggle = null!;

    static AnimationDataPanel() => LegacyWindow.Register<AnimationDataPanel>(Vector2.UnitY, LegacyWindow.BesideToolbar);

    /// <summary>
    /// Rows use the cached list, so that scrolling does not scan the folder for each one.
    /// </summary>
    static List<FileInfo> Saves => AnimModel.Instance.GetSavesList(isRefresh: false);

    protected override void Init()
    {
        rect.Title("动画存档", Cells, rect);
        var name = rect.Row();
        name.Line("名称", cells: 1);
        name.Field(AnimModel.Instance.saveName, Cells - 1).Slim().Ended += static text => AnimModel.Instance.saveName = text;

        var buttons = rect.Row();
        buttons.Button("新建").Clicked += OnCreateClip;
        buttons.Button("存档").Clicked += OnSave;
        var modes = buttons.Add<ToggleGroup>();
        readToggle = buttons.Toggle("读取", modes);
        delToggle = buttons.Toggle("删除", modes);
        // Reading is the initial mode, so a tap deletes nothing until the user switches.
        readToggle.IsOn = true;

        list = rect.List(Cells, lines: 6, static content => content.Button("").Node);
        list.Fill = FillRow;
    }

    public override void OnShow()
    {
        base.OnShow();
        OnRefresh();
    }

    public void OnRefresh() => list.Count = AnimModel.Instance.GetSavesList(isRefresh: true).Count;

    void FillRow(RectNode row, int index)
    {
        if (index >= Saves.Count) return;   // Another panel has rescanned the folder.
        row.Object.Below<Label>()!.Text = Path.GetFileNameWithoutExtension(Saves[index].Name);
        // The click captures the file and not the index, which could point to another file after a
        // rescan.
        var file = Saves[index];
        var button = row.Get<PushButton>()!;
        // Rows are recycled. Without this, a tap would also act on the files that the row showed
        // earlier.
        button.DropListeners();
        button.Clicked += () => OnRead(file);
    }

    void OnRead(FileInfo file)
    {
        if (readToggle.IsOn) EventManager.Post(AnimateEvent.READ_ANIMATION, file);
        if (!delToggle.IsOn) return;
        PathTools.DeleteFile(file.FullName);
        OnRefresh();
        EventManager.Tips("删除成功");
    }

    public void OnSave()
    {
        EventManager.Post(AnimateEvent.SAVE_ANIMATION);
        // The rescan follows the post to pick up the new file, so it counts on the save running
        // within Post.
        OnRefresh();
    }

    public static void OnCreateClip() => EventManager.Post(AnimateEvent.CREATE_ANIMATION);
}
