using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A title and exactly three buttons.</summary>
public sealed class TripleButton : BaseButtonCombine
{
    const string Template = "Prefab/UIPrefabs/TripleButton";
    const float width = 358.7f;

    static TripleButton() => Templates.Add(Template, static root =>
    {
        Strip(root, width);
        var title = Title(root, 0);
        CommonButton[] buttons = [Place(root, 1), Place(root, 2), Place(root, 3)];
        root.Add<TripleButton>(t =>
        {
            t.titleText = title;
            t.buttons = buttons;
        });
    });

    [Template] Label titleText = null!;
    [Template] CommonButton[] buttons = [];

    public static TripleButton Create(
        string titleText, int curRow, ButtonParams[] buttonParams, IWidgetKey[]? events = null, object[]? parameters = null)
    {
        var cell = Templates.Make(Template, null)!.Get<TripleButton>()!;
        cell.Init(titleText, curRow, buttonParams, events, parameters);
        return cell;
    }

    void Init(string title, int row, ButtonParams[] buttonParams, IWidgetKey[]? events, object[]? parameters)
    {
        if (buttonParams.Length != buttons.Length)
        {
            const string Message = "TripleButton只能接受三个ButtonParams参数";
            Log.Error(Message);
            EventManager.Post(UIEvent.IMMEDIATE_COMMAND, Message);
            return;
        }
        titleText.Text = title;
        SetRow(row);
        for (var i = 0; i < buttonParams.Length; i++) buttons[i].Init(buttonParams[i], events, parameters);
    }

    public override float GetWidth() => width;
    public override void Clear() { }
    public override void RefeshButton(string btnName, ButtonParams parms) => Refesh(buttons, btnName, parms);
}
