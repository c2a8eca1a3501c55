/*
 * Works as a hover menu without clicks. OnShow with a pixel position places the panel and clears
 * the choice, the boxes report the pointer entering and leaving, and OnHide posts the event for
 * the box that was selected last.
 */
using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Quick actions around a point of the window. The one under the pointer runs when the panel is hidden.</summary>
public sealed class ToolPanel : BaseView
{
    const int None = -1;
    const int ResetIk = 1;
    const int LockIk = 2;
    static readonly Vector4 idle = new Vector4(92, 92, 92, 255) / 255;
    static readonly Vector4 highlight = new Vector4(82, 133, 166, 255) / 255;

    sealed class Box : Component, IPointerEnter, IPointerExit
    {
        public int Number;

        /// <summary>
        /// Looked up at each pointer event, so a box must stay somewhere below a ToolPanel.
        /// </summary>
        ToolPanel Panel => Object.Above<ToolPanel>()!;

        void IPointerEnter.PointerEnter(PointerEvent e) => Panel.OnEnter(Number);
        void IPointerExit.PointerExit(PointerEvent e) => Panel.OnExit();
    }

    readonly List<Box> boxes = [];
    int selected = None;

    static ToolPanel() => LegacyWindow.Register<ToolPanel>(new(0.5f), Vector2.Zero);

    protected override void Init()
    {
        var row = rect.Row();
        // The gap is where the pointer is when the panel appears.
        row.Get<Stack>()!.Spacing = Grid.Cell / 2;
        AddBox("重置IK", ResetIk);
        AddBox("锁定IK", LockIk);
        Select(None);

        void AddBox(string caption, int number) => boxes.Add(row.Cell(caption, cells: 2).Add<Box>(box => box.Number = number));
    }

    public void OnShow(Vector2 pixel)
    {
        OnShow();
        rect.Position = new(pixel, 0);
        Select(None);
    }

    public override void OnHide()
    {
        // Taken before the base call, since hiding could trigger a pointer exit that resets the
        // selection and loses the action. With None, neither event is posted.
        var action = selected;
        base.OnHide();
        LogTools.Log("快捷菜单:" + action);
        Select(None);
        if (action == ResetIk) EventManager.Post(MODEL_EVENT.IK_RESET);
        if (action == LockIk) EventManager.Post(MODEL_EVENT.IK_LOCK);
    }

    void OnEnter(int number)
    {
        Select(number);
        LogTools.Log("选择快捷面板" + number);
    }

    void OnExit()
    {
        Select(None);
        LogTools.Log("离开快捷面板");
    }

    void Select(int number)
    {
        selected = number;
        // None matches no box number, so selecting it paints all boxes idle.
        foreach (var box in boxes) box.Get<Image>()!.Color = box.Number == number ? highlight : idle;
    }
}
