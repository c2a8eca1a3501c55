using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A title, a wide text input and a button.</summary>
public sealed class TextArea : BaseButtonCombine
{
    const string Template = "Prefab/UIPrefabs/TextArea";
    const float width = 820.65f;
    const int Cells = 9;

    static TextArea() => Templates.Add(Template, static root =>
    {
        Strip(root, width);
        var title = Title(root, 0);
        var field = root.Field("", Cells - 2);
        ((RectNode)field.Transform.Parent!).Anchored = new(Grid.Step, 0);
        var button = Place(root, Cells - 1);
        root.Add<TextArea>(t =>
        {
            t.titleArea = title;
            t.textArea = field;
            t.button = button;
        });
    });

    [Template] Label titleArea = null!;
    [Template] TextInput textArea = null!;
    [Template] CommonButton button = null!;
    object[]? parameters;

    /// <summary>Creates the cell. The events are posted with the text whenever it changes, and can undo it.</summary>
    public static TextArea Create(string title, string beginText, ButtonParams parms, bool enable,
        EventKey<string, object>[]? events = null, object[]? parameters = null)
    {
        var cell = Templates.Make(Template, null)!.Get<TextArea>()!;
        cell.titleArea.Text = title;
        cell.textArea.SetSilently(beginText);
        cell.textArea.Enabled = enable;
        if (!enable) cell.titleArea.Color = ButtonDefines.disableTextColor;
        cell.button.Refesh(parms);
        cell.parameters = parameters;
        if (events != null && parameters != null && events.Length == parameters.Length)
            cell.textArea.Changed += text =>
            {
                for (var i = 0; i < events.Length; i++) EventManager.Post(events[i], text, parameters[i]);
            };
        return cell;
    }

    // What is typed for one parameter must not go to another.
    internal override bool Matches(BaseButtonCombine other) =>
        base.Matches(other) && (parameters ?? []).SequenceEqual(((TextArea)other).parameters ?? []);

    public override float GetWidth() => width;
    public override void Clear() => button.Clear();
    public override void RefeshButton(string btnName, ButtonParams parms) => Refesh([button], btnName, parms);
}
