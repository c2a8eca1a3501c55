/*
 * Builds a one-cell-high note label from a template and places it at a screen position. The static
 * constructor registers the template before the first Create can ask for it, and the template
 * links the label that SetText writes to.
 */
using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The on-screen label of a 3D note.</summary>
public sealed class Note3DUI : Component
{
    const string Template = "Prefab/UIPrefabs/Note3DUI";
    const float width = 347.82f;

    static Note3DUI() => Templates.Add(Template, static root =>
    {
        root.Fix(width, Grid.Cell);
        // The pivot is the middle of the left edge, so the note extends to the right of the
        // position given to Create.
        root.Pivot = new(0, 0.5f);
        root.AddImage(Look.Plate, Look.Corner);
        var text = root.New("text").Fill(Grid.Gap).Add<Label>(l =>
        {
            l.BestFit = (ButtonDefines.fontSize18, ButtonDefines.fontSize24);
            l.Align = Align.Left;
        });
        root.Add<Note3DUI>(n => n.text = text);
    });

    [Template] Label text = null!;

    public static Note3DUI Create(Transform parent, Vector2 screenPos, string text)
    {
        var note = Templates.Make(Template, parent)!.Get<Note3DUI>()!;
        note.Transform.Position = new(screenPos, 0);
        note.SetText(text);
        return note;
    }

    public void SetText(string note) => text.Text = note;
    public float GetWidth() => width;
    public void Hide() => Object.Active = false;
    public void Show() => Object.Active = true;
}
