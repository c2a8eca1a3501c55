using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Shows the name of the bound object between a bind and an unbind button.</summary>
public sealed class BindingButton : BaseButtonCombine
{
    const string Template = "Prefab/UIPrefabs/BindingButton";
    const float width = 358.7f;

    static BindingButton() => Templates.Add(Template, static root =>
    {
        Strip(root, width);
        CommonButton[] buttons = [Place(root, 0), Place(root, 3)];
        var text = Title(root, Grid.Step, cells: 2);
        root.Add<BindingButton>(b =>
        {
            b.buttons = buttons;
            b.textArea = text;
        });
    });

    [Template] CommonButton[] buttons = [];
    [Template] Label textArea = null!;
    IDisposable? subscription;

    public static BindingButton Create(int curRow, ButtonParams bindParam, ButtonParams unbindParam, string des)
    {
        var cell = Templates.Make(Template, null)!.Get<BindingButton>()!;
        cell.SetRow(curRow);
        cell.buttons[0].Init(bindParam);
        cell.buttons[1].Init(unbindParam);
        cell.subscription = cell.Listen(UIEvent.SCENE_OBJECT_BINDED, cell.SetText);
        cell.SetText(des);
        return cell;
    }

    /// <summary>Shows the name. Long names are cut at the front, because they usually differ at the end.</summary>
    public void SetText(string name) => textArea.Text = name.Length < 10 ? name : "..." + name[^8..];

    public override float GetWidth() => width;
    public override void RefeshButton(string btnName, ButtonParams parms) => Refesh(buttons, btnName, parms);

    public override void Clear() => subscription?.Dispose();
}
