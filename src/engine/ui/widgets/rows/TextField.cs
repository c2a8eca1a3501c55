using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A caption, two cells wide.</summary>
public sealed class TextField : BaseButtonCombine
{
    const string Template = "Prefab/UIPrefabs/TextField";
    const float width = 173.91f;

    static TextField() => Templates.Add(Template, static root =>
    {
        Strip(root, width);
        var text = Title(root, 0, cells: 2);
        root.Add<TextField>(t => t.title = text);
    });

    [Template] Label title = null!;

    public static TextField Create(string text)
    {
        var cell = Templates.Make(Template, null)!.Get<TextField>()!;
        cell.SetText(text);
        return cell;
    }

    public void SetText(string text) => title.Text = text;

    public override float GetWidth() => width;
    public override void Clear() { }
    public override void RefeshButton(string btnName, ButtonParams parms) { }
}
