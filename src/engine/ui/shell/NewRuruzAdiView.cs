using System.Numerics;
using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>The window with the two menu bars. It displays the rows that the menus post and has no menu logic of its own.</summary>
public sealed class NewRuruzAdiView : Component, ISettle
{
    const string Template = "Prefab/UIPrefabs/tovixlabviewNew";

    // Positions of the bars' centers in canvas units, measured from their anchors.
    internal const float LandscapeRowY = 51.56f;
    internal const float PortraitRowY = 147;
    const float LandscapeX = 671;
    const float PortraitX = 2.5f;
    const float StatusBarY = 60;

    bool isMenuLocked;
    bool hasRefused;   // a change of a row in this frame
    CommonButton? refusedToggle;   // the one that should have caused it
    /// <summary>The last frame whose changes the rows do not show yet.</summary>
    long lastChangeFrame = long.MaxValue;
    int curSelectedIndexBottom;
    Note3DUI? note3d;
    static NewRuruzAdiView? view;

    static NewRuruzAdiView() => Templates.Add(Template, static root =>
    {
        root.Fill();
        var topArea = AddArea(root, "top", growsUpward: false);
        var bottomArea = AddArea(root, "bottom", growsUpward: true);
        var statusBar = AddStatusBar(root);
        root.Add<NewRuruzAdiView>(view =>
        {
            view.TopRows = new(topArea, Menu.Top);
            view.BottomRows = new(bottomArea, Menu.Bottom, UIEvent.CURRENT_SELETCED_ROW_BOTTOM);
            view.bottomBar = statusBar;
        });
    });

    public MenuRows TopRows { get; private set; } = null!;
    public MenuRows BottomRows { get; private set; } = null!;
    /// <summary>The status bar at the lower edge, with the feedback line and the version.</summary>
    public RectNode bottomBar { get; private set; } = null!;

    public static NewRuruzAdiView Create(Transform parent) => Templates.Make(Template, parent)!.Get<NewRuruzAdiView>()!;

    protected override void Created()
    {
        view = this;
        this.Listen(MODEL_EVENT.CHANGE_ORIENTATION, ReSize);
        this.Listen(UIEvent.MAIN_UI_ON_SWITCH_CHANGE, isOn => bottomBar.Object.Active = isOn);
        this.Listen(UIEvent.MAIN_UI_LOCK_MENU, isLock => isMenuLocked = isLock);

        this.Listen(UIEvent.MAIN_UI_ADD_ROW_TOP, (row, data) => UnlessLocked(() => TopRows.Add(row, data), data));
        this.Listen(UIEvent.MAIN_UI_REFRESH_ROW_TOP, (row, data) => UnlessLocked(() => TopRows.Refresh(row, data), data));
        this.Listen(UIEvent.MAIN_UI_REMOVE_ROW_TOP, row => UnlessLocked(() => TopRows.RemoveFrom(row)));
        this.Listen(UIEvent.MAIN_UI_REFRESH_BUTTON_TOP, (row, name, change) => RefreshButton(TopRows[row], name, change));

        this.Listen(UIEvent.MAIN_UI_ADD_ROW_BOTTOM, (row, data) => UnlessLocked(() => BottomRows.Add(row, data)));
        this.Listen(UIEvent.MAIN_UI_REFRESH_ROW_BOTTOM, (row, data) => UnlessLocked(() => BottomRows.Refresh(row, data), data));
        this.Listen(UIEvent.MAIN_UI_REMOVE_ROW_BOTTOM, row => UnlessLocked(() => BottomRows.RemoveFrom(row)));
        this.Listen(UIEvent.MAIN_UI_REFRESH_BUTTON_BOTTOM, (row, name, change) => RefreshButton(BottomRows[row], name, change));

        this.Listen(UIEvent.ENGINE_CHANGED, OnEngineChanged);
        this.Listen(UIEvent.MENU_CHANGED, OnEngineChanged);
        this.Listen(UIEvent.CURRENT_SELETCED_ROW_BOTTOM, (_, row) => curSelectedIndexBottom = (int)row);
        this.Listen(UIEvent.MAIN_UI_REFESH_BOTTOM_SECOND, (isOn, data) => UnlessLocked(() => RefreshBottomSecondRow(isOn, data)));
        this.Listen(UIEvent.MAIN_UI_REFRESH_NEXT_ROW_BOTTOM, (isOn, folder) => UnlessLocked(() => AddNextRowBottom(isOn, (string)folder)));
        this.Listen(UIEvent.MAIN_UI_ADD_ASSET, (_, fullPath) => LabAssetsTools.AddLabAssets((string)fullPath));
        this.Listen(UIEvent.MAIN_UI_SHOW_NOTE3D, ShowNote3DOnUI);
        ReSize(Window.SizePx.Y > Window.SizePx.X);
        Framing.CoveredPixels = CoveredPixels;
    }

    protected override void Destroyed() => Framing.CoveredPixels = null;

    /// <summary>How many rows each bar shows.</summary>
    public static (int Top, int Bottom) OpenRows => view.Alive() ? (view.TopRows.OpenCount, view.BottomRows.OpenCount) : default;

    // The host's buttons lie beside the top row, and the status bar beside the bottom one, so these rows count as wide as the window.
    IEnumerable<Rect> CoveredPixels()
    {
        if (!Object.ActiveInScene) yield break;
        var stepPx = Grid.Step * Transform.WorldScale.X;
        var top = TopRows.Area.Centre.Y - stepPx / 2;
        yield return new(0, 0, stepPx, Screen.Size.Y);
        yield return new(0, 0, Screen.Size.X, BottomRows.Area.Centre.Y + stepPx / 2);
        yield return new(0, top, Screen.Size.X, Screen.Size.Y - top);
        foreach (var row in TopRows.Open.Concat(BottomRows.Open)) yield return PixelsOf(row);
        foreach (var panel in PanelFrame.Open) yield return PixelsOf(panel);
    }

    /// <summary>Whether an open row of a menu overlaps the area, given in pixels.</summary>
    public static bool HasRowOver(Rect areaPx) => EndOfRowOver(areaPx) != null;

    /// <summary>Where the open row of a menu that overlaps the area ends at the right, in pixels.</summary>
    public static float? EndOfRowOver(Rect areaPx) =>
        view.Alive() && view.Object.ActiveInScene ? view.EndOver(view.TopRows, areaPx) ?? view.EndOver(view.BottomRows, areaPx) : null;

    float? EndOver(MenuRows rows, Rect areaPx)
    {
        for (var i = 0; i < MenuBar.RowCount; i++)
            if (rows[i] is { } row && PixelsOf(row) is var rowPx && rowPx.Intersect(areaPx).Size is { X: > 0, Y: > 0 }) return rowPx.Max.X;
        return null;
    }

    Rect PixelsOf(ButtonGroup row) =>
        new(PixelsOf((RectNode)row.Transform).Min, new Vector2(row.GetWidth(), Grid.Step) * Transform.WorldScale.X);

    static Rect PixelsOf(RectNode node) =>
        new(node.ToWorld(new(node.Box.Min, 0)).AsVector2(), node.Box.Size * node.WorldScale.AsVector2());

    public void OnShow() => Object.Active = true;
    public void OnHide() => Object.Active = false;

    // The area is as high as one row and further rows overflow it, so row 0 stays at the edge of the window.
    static RectNode AddArea(RectNode root, string name, bool growsUpward)
    {
        var area = root.New(name);
        area.Size = new(Grid.Bar, Grid.Cell);
        area.Add<Stack>(stack =>
        {
            stack.Column = true;
            stack.Reverse = growsUpward;
            stack.Spacing = Grid.Gap;
        });
        return area;
    }

    static RectNode AddStatusBar(RectNode root)
    {
        var bar = root.New("bottomBar");
        // With this size its content is level with row 0 and ends where a full row would.
        bar.Size = new(2 * (Grid.Gap + Grid.Wide(12)) - Grid.Bar, StatusText.Height + 2 * (StatusBarY - LandscapeRowY));
        bar.Add<Stack>(static stack =>
        {
            stack.Reverse = true;
            stack.Spacing = Grid.Gap;
        });
        VersionViewer.AddTo(bar);
        CommandFeedBack.AddTo(bar);
        return bar;
    }

    void ReSize(bool isPortrait)
    {
        if (isPortrait)
        {
            // Centered, because a row fills the narrowest window and should leave equal margins in wider ones.
            Place(TopRows.Area, new(0.5f, 1), new(PortraitX, -PortraitRowY));
            Place(BottomRows.Area, new(0.5f, 0), new(PortraitX, PortraitRowY));
            Place(bottomBar, new(0.5f, 0), new(PortraitX, StatusBarY));
        }
        else
        {
            Place(TopRows.Area, new(0, 1), new(LandscapeX, -LandscapeRowY));
            Place(BottomRows.Area, new(0, 0), new(LandscapeX, LandscapeRowY));
            Place(bottomBar, new(1, 0), new(-LandscapeX, StatusBarY));
        }
        TopRows.UpdateLayout();
        BottomRows.UpdateLayout();
    }

    static void Place(RectNode area, Vector2 anchor, Vector2 position)
    {
        area.AnchorMin = anchor;
        area.AnchorMax = anchor;
        area.Anchored = position;
    }

    /// <summary>Every change of a row goes through here. Combiners are already scene objects, so refused ones are destroyed.</summary>
    static void UnlessLocked(Action change, object? rowData = null)
    {
        if (!RefusesRows()) change();
        else foreach (var combiner in rowData as BaseButtonCombine[] ?? []) combiner.Object.Destroy();
    }

    /// <summary>Whether the menu is locked. Then the user is told, and the tapped toggle returns to its state.</summary>
    public static bool RefusesRows()
    {
        if (!view.Alive() || !view.isMenuLocked) return false;
        Menu.ShowFeedback("菜单已经上锁，请先解锁");
        view.hasRefused = true;
        view.refusedToggle = ToggleButton.SwitchedOn;
        return true;
    }

    // Only now, because a toggle shows its new state after its handlers have run.
    void RestoreToggles()
    {
        hasRefused = false;
        if (refusedToggle.Alive()) refusedToggle.SwitchState(ButtonState.UnSelected);
        TopRows.LightOpeners();
        BottomRows.LightOpeners();
    }

    void OnEngineChanged()
    {
        lastChangeFrame = Loop.Frame;
        if (!Input.Busy) FollowEngine();
    }

    // A slider that is dragged changes the engine in every frame. The rows are built again when the hand pauses.
    void ISettle.Settle(in Tick frame)
    {
        if (hasRefused) RestoreToggles();
        if (lastChangeFrame < Loop.Frame - 1) FollowEngine();
    }

    void FollowEngine()
    {
        lastChangeFrame = long.MaxValue;
        TopRows.Follow(isMenuLocked);
        BottomRows.Follow(isMenuLocked);
    }

    static void RefreshButton(ButtonGroup? row, string name, ButtonParams change) => UnlessLocked(() => row?.RefeshButton(name, change));

    void RefreshBottomSecondRow(bool isOn, ButtonParams[] buttons)
    {
        if (isOn && BottomRows[0] is { } first && first.GetCurSeletedButtonIndex() != -1) BottomRows.Add(1, buttons);
    }

    /// <summary>Shows the content of a library folder in the row after the one that was clicked.</summary>
    void AddNextRowBottom(bool isOn, string folder)
    {
        var next = curSelectedIndexBottom + 1;
        if (!isOn) BottomRows.RemoveFrom(next);
        else if (LibraryRows.Folder(folder, new(UIEvent.MAIN_UI_REFRESH_NEXT_ROW_BOTTOM), new(UIEvent.MAIN_UI_ADD_ASSET)) is { } row)
            BottomRows.Add(next, row);
    }

    void ShowNote3DOnUI(bool isShow, Vector2 screenPos, string note)
    {
        note3d ??= Note3DUI.Create(Transform, screenPos, note);
        if (!isShow)
        {
            note3d.Hide();
            return;
        }
        note3d.Show();
        note3d.SetText(note);
        // The caption goes on the side of the point that faces the middle of the window.
        var scale = Transform.WorldScale.X;
        var offsetX = screenPos.X >= Window.SizePx.X / 2 ? -(note3d.GetWidth() + 50) : 50;
        note3d.Transform.Position = new(screenPos.X + scale * offsetX, screenPos.Y - scale * 40, 0);
    }
}
