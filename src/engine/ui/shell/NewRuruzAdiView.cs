using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The two menu bars: rows above each other, built from what the menus post, counted from the window's edge.</summary>
public sealed class NewRuruzAdiView : Component
{
    const string Template = "Prefab/UIPrefabs/tovixlabviewNew", Locked = "菜单已经上锁，请先解锁";

    static NewRuruzAdiView() => Templates.Add(Template, static root =>
    {
        root.Fill();
        var (top, bottom, bar) = (Area(root, "top", upward: false), Area(root, "bottom", upward: true), root.New("bottomBar"));
        // What stands in its lower right corner is level with the first row, and ends where a full one does.
        bar.Size = new(2 * (Grid.Gap + Grid.Wide(12)) - Grid.Bar, StatusText.Height + 2 * (60 - 51.56f));
        bar.Add<Stack>(static s => (s.Reverse, s.Spacing) = (true, Grid.Gap));
        VersionViewer.AddTo(bar);
        CommandFeedBack.AddTo(bar);
        root.Add<NewRuruzAdiView>(v => (v.top, v.bottom, v.bottomBar) = (new(top), new(bottom), bar));
    });

    // As high as one row, so that the first stands at the edge whatever follows.
    static RectNode Area(RectNode root, string name, bool upward)
    {
        var area = root.New(name);
        area.Size = new(Grid.Bar, Grid.Cell);
        area.Add<Stack>(s => (s.Column, s.Reverse, s.Spacing) = (true, upward, Grid.Gap));
        return area;
    }

    MenuRows top = null!, bottom = null!;
    bool isMenuLocked;
    int curSelectedIndexBottom;
    Note3DUI? note3d;

    /// <summary>A strip at the lower edge, for messages.</summary>
    public RectNode bottomBar { get; private set; } = null!;

    public static NewRuruzAdiView Create(Transform parent) => Templates.Make(Template, parent)!.Get<NewRuruzAdiView>()!;

    protected override void Created()
    {
        this.Listen(MODEL_EVENT.CHANGE_ORIENTATION, ReSize);
        this.Listen(UIEvent.MAIN_UI_ON_SWITCH_CHANGE, (bool isOn) => { bottomBar.Object.Active = isOn; });
        this.Listen(UIEvent.MAIN_UI_LOCK_MENU, (bool isLock) => { isMenuLocked = isLock; });

        this.Listen(UIEvent.MAIN_UI_ADD_ROW_TOP, (int row, object data) => Change(() => Add(top, row, data)));
        this.Listen(UIEvent.MAIN_UI_REFRESH_ROW_TOP, (int row, object data) => Change(() => Set(top, row, data)));
        this.Listen(UIEvent.MAIN_UI_REMOVE_ROW_TOP, (int row) => Change(() => top.RemoveFrom(row)));
        this.Listen(UIEvent.MAIN_UI_REFRESH_BUTTON_TOP, (int row, string name, ButtonParams parms) => Change(() => top[row]?.RefeshButton(name, parms)));

        this.Listen(UIEvent.MAIN_UI_ADD_ROW_BOTTOM, (int row, ButtonParams[] data) => Change(() => Add(bottom, row, data)));
        this.Listen(UIEvent.MAIN_UI_REFRESH_ROW_BOTTOM, (int row, object data) => Change(() => Set(bottom, row, data)));
        this.Listen(UIEvent.MAIN_UI_REMOVE_ROW_BOTTOM, (int row) => Change(() => bottom.RemoveFrom(row)));
        this.Listen(UIEvent.MAIN_UI_REFRESH_BUTTON_BOTTOM, (int row, string name, ButtonParams parms) => Change(() => bottom[row]?.RefeshButton(name, parms)));

        this.Listen(UIEvent.CURRENT_SELETCED_ROW_BOTTOM, (bool _, object row) => { curSelectedIndexBottom = (int)row; });
        this.Listen(UIEvent.MAIN_UI_REFESH_BOTTOM_SECOND, (bool isOn, ButtonParams[] data) => Change(() => AddSecond(isOn, data)));
        this.Listen(UIEvent.MAIN_UI_REFRESH_NEXT_ROW_BOTTOM, (bool isOn, object folder) => Change(() => AddFolder(isOn, (string)folder)));
        this.Listen(UIEvent.MAIN_UI_ADD_ASSET, (bool _, object fullPath) => LabAssetsTools.AddLabAssets((string)fullPath));
        this.Listen(UIEvent.MAIN_UI_SHOW_NOTE3D, ShowNote3DOnUI);
        ReSize(Window.SizePx.Y > Window.SizePx.X);
    }

    void ReSize(bool isPortrait)
    {
        if (isPortrait)
        {
            // In the middle: a row fills the narrowest window and leaves equal edges in wider ones.
            Place(top.Area, new(0.5f, 1), new(2.5f, -147));
            Place(bottom.Area, new(0.5f, 0), new(2.5f, 147));
            Place(bottomBar, new(0.5f, 0), new(2.5f, 60));
        }
        else
        {
            Place(top.Area, new(0, 1), new(671, -51.56f));
            Place(bottom.Area, new(0, 0), new(671, 51.56f));
            Place(bottomBar, new(1, 0), new(-671, 60));
        }
        top.Refresh();
        bottom.Refresh();
    }

    static void Place(RectNode area, Vector2 anchor, Vector2 at) => (area.AnchorMin, area.AnchorMax, area.Anchored) = (anchor, anchor, at);

    /// <summary>All that changes rows goes through here.</summary>
    void Change(Action change)
    {
        if (isMenuLocked) EventManager.Post(UIEvent.IMMEDIATE_COMMAND, Locked);
        else change();
    }

    void Add(MenuRows rows, int row, object data)
    {
        if (row < 0) return;
        rows.RemoveFrom(row + 1);
        Set(rows, row, data);
    }

    void Set(MenuRows rows, int row, object data)
    {
        // Buttons of the bottom bar tell which row is in use before they say what they want.
        if (rows == bottom && data is ButtonParams[]) rows.Set(row, data, [UIEvent.CURRENT_SELETCED_ROW_BOTTOM], [row]);
        else rows.Set(row, data);
    }

    void AddSecond(bool isOn, ButtonParams[] data)
    {
        if (isOn && bottom[0] is { } root && root.GetCurSeletedButtonIndex() != -1) Add(bottom, 1, data);
    }

    // The library is browsed like the menus: a folder opens the next row.
    void AddFolder(bool isOn, string folder)
    {
        var next = curSelectedIndexBottom + 1;
        if (!isOn) bottom.RemoveFrom(next);
        else if (LabAssetsTools.GetAssets(folder) is { } entries) Add(bottom, next, entries.Select(ButtonOf).ToArray());
    }

    static ButtonParams ButtonOf(LabAssetsItem item) => item.isTail
        ? new(Short(item.displayName), ButtonType.SmallButton, ButtonState.Enable, newEvent: UIEvent.MAIN_UI_ADD_ASSET, eventParms: item.fullPath)
        : new(item.displayName, ButtonType.ExtendToggle, ButtonState.UnSelected, newEvent: UIEvent.MAIN_UI_REFRESH_NEXT_ROW_BOTTOM, eventParms: item.fullPath);

    static string Short(string name) => name.Length > 12 ? "..." + name[^8..] : name;

    void ShowNote3DOnUI(bool isShow, Vector2 screenPos, string note)
    {
        note3d ??= Note3DUI.Create(Transform, screenPos, note);
        if (!isShow) { note3d.Hide(); return; }
        note3d.Show();
        note3d.SetText(note);
        // Beside the spot, towards the middle of the window.
        var scale = Transform.WorldScale.X;
        var x = screenPos.X >= Window.SizePx.X / 2 ? -(note3d.GetWidth() + 50) : 50;
        note3d.Transform.Position = new(screenPos.X + scale * x, screenPos.Y - scale * 40, 0);
    }

    public void OnShow() => Object.Active = true;
    public void OnHide() => Object.Active = false;
}
