using System.Numerics;
using ColorUiTools;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>
/// The menus' colour chooser. There is one at a time, and only who opened it hears its colours. It closes with the toggle
/// that was pressed for it, with that toggle's row, and for the next one.
/// </summary>
public sealed class ColorBoard : Component, IUpdate
{
    const string Template = "Prefab/UIPrefabs/ColorBoard", Pure = "纯色", Cancel = "取消", Close = "关闭";
    const float width = 728, height = 367;

    static ColorBoard? open;

    static ColorBoard() => Templates.Add(Template, static root =>
    {
        root.AsPlate().Get<Image>()!.Color = Look.Black;   // it lies on other texts
        // At the right, where it leaves figure and menus free.
        root.AnchorMin = root.AnchorMax = root.Pivot = new(1, 0.5f);
        root.Anchored = new(-Grid.Step, 0);
        var area = root.New("image").Fix(width, height);
        var hues = ColoredTape.Make(area, E_DrawDirection.Horizontal, (0, 1), ColoredTape.Hues);
        ColoredTape[] shades = [ColoredTape.Make(area, E_DrawDirection.Vertical, (0, 0.5f), Vector4.One, new(1, 1, 1, 0)), ColoredTape.Make(area, E_DrawDirection.Vertical, (0.5f, 1), Vector4.Zero, Vector4.UnitW)];
        var field = ColorField.Make(area, keepsFollowing: false, [hues, .. shades]);
        var row = root.Row();
        CommonButton[] buttons = [Button(row, 2), Button(row, 3), Button(row, 3)];
        root.Add<ColorBoard>(b => (b.field, b.shades, b.pureColorBtn, b.cancelBtn, b.closeBtn) = (field, shades, buttons[0], buttons[1], buttons[2]));
    });

    static CommonButton Button(RectNode row, int cells)
    {
        var button = CommonButton.Bare(row);
        ((RectNode)button.Transform).Size = new(Grid.Wide(cells), Grid.Cell);
        return button;
    }

    ColorField field = null!;
    ColoredTape[] shades = [];
    CommonButton pureColorBtn = null!, cancelBtn = null!, closeBtn = null!;
    RectNode? opener;

    /// <summary>Told of every colour that the user touches.</summary>
    public static ColorBoard Create(Transform parent, Action<Vector4> picked)
    {
        open?.Object.Destroy();
        open = Templates.Make(Template, parent)!.Get<ColorBoard>()!;
        open.opener = UiEvents.Selected;
        open.field.Picked += picked;
        return open;
    }

    protected override void Created()
    {
        static ButtonParams Record(string name, ButtonType type, ButtonState state) =>
            new(name, type, state, newEvent: UIEvent.COLOR_BOARD_OPEARATION, eventParms: new object[] { name });

        pureColorBtn.Refesh(Record(Pure, ButtonType.SingleToggle, ButtonState.UnSelected));
        cancelBtn.Refesh(Record(Cancel, ButtonType.SingleButton, ButtonState.Enable));
        closeBtn.Refesh(Record(Close, ButtonType.SingleButton, ButtonState.Enable));
        this.Listen(UIEvent.COLOR_BOARD_OPEARATION, OnColorBoardOpeartion);
        field.Spot = new(0.5f);
    }

    void OnColorBoardOpeartion(bool isOn, object message)
    {
        switch ((message as object[])?.FirstOrDefault())
        {
            case Pure:
                foreach (var shade in shades) shade.Enabled = !isOn;
                field.Refresh();
                break;
            case Close:
                Object.Destroy();
                break;
        }
    }

    void IUpdate.Update(in Frame frame)
    {
        if (opener != null && (!opener.Alive() || opener.Get<Toggle>() is { IsOn: false })) Object.Destroy();
    }

    protected override void Destroyed()
    {
        if (open == this) open = null;
    }
}
