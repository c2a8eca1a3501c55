/*
 * Registers a window template whose toggles post SELECT_TYPE for a chosen object type, so that
 * listeners act as if such an object were selected. Init builds one toggle per entry of `datas`
 * and the orientation button. The view also listens to SELECT_TYPE to follow real selections, and
 * then sets the toggle silently so that it does not post the event again.
 */
using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>A developer window that shows the menus of any object type without selecting such an object.</summary>
public sealed class DebugView : BaseView
{
    const int Columns = 3;
    const int Rows = 6;   // The title, four rows of types and the orientation switch.

    static readonly (ObjType Type, string Caption)[] datas =
    [
        (ObjType.Camera, "单选\n摄像机"),
        (ObjType.Light, "单选\n灯光"),
        (ObjType.Path, "单选\n路径"),
        (ObjType.Locator, "单选\n定位器"),
        (ObjType.Group, "单选\n组"),
        (ObjType.Actor, "单选\n角色"),
        (ObjType.Prop, "单选\n道具"),
        (ObjType.Scene, "单选\n场景"),
        (ObjType.Quad, "单选\n面片"),
        (ObjType.Effect, "单选\n特效"),
        (ObjType.None, "无选定"),
        (ObjType.MultiSelect, "多选"),
    ];

    readonly Dictionary<ObjType, Toggle> toggles = [];
    readonly OrientationSwitch orientation = new();

    static DebugView() => Templates.Add("ui/debugview/debugview", static root =>
    {
        PanelFrame.AddTo(root, PanelSlot.Debug, Grid.Wide(Columns) + 2 * Grid.Gap, Grid.Wide(Rows) + 2 * Grid.Gap);
        root.Add<DebugView>();
    });

    protected override void BindEvent() => this.Listen(MODEL_EVENT.SELECT_TYPE, type => toggles.GetValueOrDefault(type)?.SetSilently(true));

    protected override void Init()
    {
        rect.AddTitleBar("调试", OnCloseView);
        var group = Add<ToggleGroup>();
        foreach (var (i, (type, caption)) in datas.Index())
        {
            var toggle = toggles[type] = rect.Toggle(caption, group);
            // Fills rows from the top while Y counts from the bottom. Entry 4 lands in column 4 %
            // 3 = 1 and at height 6 - 2 - 4 / 3 = 3 steps; height 0 is left to the orientation
            // button.
            toggle.Node.Anchored = new(Grid.Gap + i % Columns * Grid.Step, Grid.Gap + (Rows - 2 - i / Columns) * Grid.Step);
            // Set before the handler is attached, so building the window posts no selection.
            toggle.IsOn = type == ObjType.None;
            toggle.Changed += isOn => OnToggleChange(type, isOn);
        }
        var changeOriBtn = rect.Button("横竖屏切换", Columns);
        changeOriBtn.Node.Anchored = new(Grid.Gap);
        changeOriBtn.Clicked += OnChangeOrientation;
    }

    public override void OnShow()
    {
        base.OnShow();
        rect.ToLast();
    }

    /// <summary>Switches on the toggle of that type, if there is one.</summary>
    public void SetShowType(ObjType type)
    {
        // Unlike the listener in BindEvent, this goes through Changed, so a toggle that goes on
        // posts SELECT_TYPE.
        if (toggles.TryGetValue(type, out var toggle)) toggle.IsOn = true;
    }

    static void OnToggleChange(ObjType type, bool isOn)
    {
        if (isOn) EventManager.Post(MODEL_EVENT.SELECT_TYPE, type);
    }

    static void OnCloseView()
    {
        EventManager.Post(UIEvent.SHOW_DEBUG_VIEW, false);
        EventManager.Post(UIEvent.MAIN_UI_UPDATE_TOP_SHOW);
    }

    void OnChangeOrientation()
    {
        EventManager.Post(UIEvent.SHOW_LEFT_BAR, false);
        orientation.Turn();
        OnCloseView();
    }
}
