using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A text input, three cells wide, that posts its text when editing ends.</summary>
public sealed class InputArea : BaseButtonCombine
{
    const string Template = "Prefab/UIPrefabs/InputArea";
    const float width = 266.3f;

    static InputArea() => Templates.Add(Template, static root =>
    {
        Strip(root, width);
        var field = root.Field("");
        ((RectNode)field.Transform.Parent!).Fill();
        root.Add<InputArea>(area => area.inputField = field);
    });

    [Template] TextInput inputField = null!;

    public static InputArea Create(string beginText, EventKey<string, object> eventKey, object eventParms)
    {
        var cell = Templates.Make(Template, null)!.Get<InputArea>()!;
        cell.inputField.SetSilently(beginText);
        cell.inputField.Ended += text => EventManager.Post(eventKey, text, eventParms);
        return cell;
    }

    public override float GetWidth() => width;
    public override void Clear() { }
    public override void RefeshButton(string btnName, ButtonParams parms) { }
}
