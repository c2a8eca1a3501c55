/*
 * Builds a colour field with three buttons from a template that the static constructor registers,
 * and passes the user's picks to the callback given to Create. Buttons and field post
 * COLOR_BOARD_OPEARATION with a label, and OnColorBoardOpeartion acts on it. A touch makes two
 * rounds: first as Touched with a point in field units, then as Picked with the colour for the
 * callback. The static open field holds the current board, and Update watches its opener.
 */
using System.Numerics;
using ColorUiTools;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>
/// The colour chooser of the menus. Only one is open at a time, and it reports colours only to its creator. It closes when the
/// toggle that opened it is turned off or destroyed, or when another board opens.
/// </summary>
public sealed class ColorBoard : Component, IUpdate
{
    const string Template = "Prefab/UIPrefabs/ColorBoard";
    const string Pure = "纯色";
    const string Cancel = "取消";
    const string Close = "关闭";
    const string Touched = "点击";
    const string Picked = "取色";
    const float width = 728;
    const float height = 367;
    static readonly Vector2 fieldSize = new(width, height);

    static ColorBoard? open;

    static ColorBoard() => Templates.Add(Template, static root =>
    {
        root.AsPlate().Get<Image>()!.Color = Look.Black;   // Opaque, because it covers other text.
        // At the right edge, where it hides neither the figure nor the menus.
        root.AnchorMin = root.AnchorMax = root.Pivot = new(1, 0.5f);
        root.Anchored = new(-Grid.Step, 0);
        var area = root.New("image").Fix(width, height);
        var hues = ColoredTape.Make(area, E_DrawDirection.Horizontal, (0, 1), ColoredTape.Hues);
        // The upper half fades from white to clear, the lower half from clear to black. A quarter
        // of the way down, white covers by 0.5, so red (1, 0, 0) becomes (1, 0.5, 0.5).
        ColoredTape[] shades =
        [
            ColoredTape.Make(area, E_DrawDirection.Vertical, (0, 0.5f), Vector4.One, new(1, 1, 1, 0)),
            ColoredTape.Make(area, E_DrawDirection.Vertical, (0.5f, 1), Vector4.Zero, Vector4.UnitW),
        ];
        // Layers blend in this order, so the opaque hues must come first or they would cover the
        // shades.
        var field = ColorField.Make(area, followsOutside: false, [hues, .. shades]);
        var row = root.Row();
        CommonButton[] buttons = [Button(row, 2), Button(row, 3), Button(row, 3)];
        root.Add<ColorBoard>(b =>
        {
            b.field = field;
            b.shades = shades;
            b.pureColorBtn = buttons[0];
            b.cancelBtn = buttons[1];
            b.closeBtn = buttons[2];
        });
    });

    static CommonButton Button(RectNode row, int cells)
    {
        var button = CommonButton.Bare(row);
        ((RectNode)button.Transform).Size = new(Grid.Wide(cells), Grid.Cell);
        return button;
    }

    ColorField field = null!;
    ColoredTape[] shades = [];
    CommonButton pureColorBtn = null!;
    CommonButton cancelBtn = null!;
    CommonButton closeBtn = null!;
    RectNode? opener;
    Action<Vector4>? picked;

    /// <summary>Opens a board that marks the current colour. The callback receives every colour that the user picks.</summary>
    public static ColorBoard Create(Transform parent, Vector4 current, Action<Vector4> picked)
    {
        // The posted messages do not say which board they come from, so a second open board would
        // react to the same touches and buttons.
        open?.Object.Destroy();
        open = Templates.Make(Template, parent)!.Get<ColorBoard>()!;
        open.opener = UiEvents.Selected;
        open.Mark(current);
        open.picked = picked;
        return open;
    }

    public void Mark(Vector4 color) => field.Mark(color);

    protected override void Created()
    {
        static ButtonParams Params(string name, ButtonType type, ButtonState state) =>
            new(name, type, state, newEvent: UIEvent.COLOR_BOARD_OPEARATION, eventParms: new object[] { name });

        pureColorBtn.Refesh(Params(Pure, ButtonType.SingleToggle, ButtonState.UnSelected));
        cancelBtn.Refesh(Params(Cancel, ButtonType.SingleButton, ButtonState.Enable).WithoutEffect());
        closeBtn.Refesh(Params(Close, ButtonType.SingleButton, ButtonState.Enable));
        this.Listen(UIEvent.COLOR_BOARD_OPEARATION, OnColorBoardOpeartion);
        field.Picked += _ => Post(Touched, field.Spot * fieldSize);
    }

    static void Post(string label, object value) =>
        EventManager.Post(UIEvent.COLOR_BOARD_OPEARATION, true, new object[] { label, value });

    void OnColorBoardOpeartion(bool isOn, object message)
    {
        switch (message as object[])
        {
            case [Pure, ..]:
                // Without the shades only the bare hues remain. Refresh updates the shown colour
                // but does not raise Picked, so the creator hears of the change only at the next
                // pick.
                foreach (var shade in shades) shade.Enabled = !isOn;
                field.Refresh();
                break;
            case [Close, ..]:
                Object.Destroy();
                break;
            case [Touched, Vector2 point]:
                // Undoes the scaling done in Created: the centre travels as (364, 183.5) and comes
                // back as (0.5, 0.5). Setting Spot also recomputes Color, which the next line
                // reads.
                field.Spot = point / fieldSize;
                Post(Picked, field.Color);
                break;
            case [Picked, Vector4 color]:
                picked?.Invoke(color);
                break;
        }
    }

    void IUpdate.Update(in Frame frame)
    {
        // An opener without a Toggle keeps the board open for as long as it lives; with no opener
        // at all, this check closes nothing.
        if (opener != null && (!opener.Alive() || opener.Get<Toggle>() is { IsOn: false })) Object.Destroy();
    }

    protected override void Destroyed()
    {
        // Create may already have stored a newer board here, which must not be cleared.
        if (open == this) open = null;
    }
}
