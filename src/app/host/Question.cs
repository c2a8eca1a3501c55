using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3.Native;

namespace Tovix.App;

/// <summary>
/// A modal question. Enter presses its first button, and Escape the cancel button, which it always has. All other keys do nothing
/// meanwhile.
/// </summary>
sealed class Question : Control, IKeyDown
{
    const int WidthCells = 6;
    const int MaxListRows = 7;
    static readonly Vector4 shade = new(0, 0, 0, 0.45f);

    readonly TaskCompletionSource<string?> answer = new();
    bool isList;
    string? firstChoice;

    /// <summary>Takes away a question that nobody has answered. The action that has asked it ends there.</summary>
    /// <param name="keepsList">Leave one that offers scenes to open. It does not depend on the present one.</param>
    public static void CancelOpen(bool keepsList = false)
    {
        if (SceneObject.All<Question>().FirstOrDefault() is not { } open || keepsList && open.isList) return;
        open.Object.Destroy();
        open.answer.TrySetCanceled();
    }

    /// <summary>
    /// Offers up to two choices side by side. Returns the chosen one, or null for cancel. Where a script acts, nobody is asked, and the
    /// last choice is taken: the one that goes on without delay.
    /// </summary>
    public static Task<string?> Ask(string text, params string[] choices)
    {
        if (Request.Sender != Sender.Person) return Task.FromResult<string?>(choices[^1]);
        var (question, plate) = Create(text);
        var row = plate.Row();
        var cells = WidthCells / (choices.Length + 1);
        question.firstChoice = choices[0];
        foreach (var choice in choices) question.AddButton(row, choice, cells);
        question.AddButton(row, null, cells);
        return question.answer.Task;
    }

    /// <summary>Offers any number of files in a scrolling list. Returns the chosen one, or null for cancel.</summary>
    public static Task<string?> Pick(string text, IReadOnlyCollection<string> paths)
    {
        var (question, plate) = Create(text);
        question.isList = true;
        var viewport = plate.New("list").Fix(Grid.Wide(WidthCells), Grid.Wide(Math.Min(paths.Count, MaxListRows)));
        var list = viewport.Row(column: true);
        list.AnchorMin = list.AnchorMax = list.Pivot = Vector2.UnitY;
        foreach (var path in paths) question.AddButton(list, path, WidthCells, Path.GetFileNameWithoutExtension(path));
        viewport.Add<ScrollView>(scroll =>
        {
            scroll.Viewport = viewport;
            scroll.Content = list;
        });
        question.AddButton(plate, null, WidthCells).Face!.Color = Look.Black;
        return question.answer.Task;
    }

    public override Image? Face => null;

    static (Question, RectNode Plate) Create(string text)
    {
        UiEvents.EndEditing();
        var root = LayerModel.GetLayer(TXUILayer.TOUCH).New("question").Fill();
        root.AddImage(shade, hitTarget: true);
        var plate = root.Plate();
        plate.Text(text, WidthCells).BestFit = ((int)Look.SmallestSize, (int)Look.HeadingSize);
        UiEvents.Selected = root;
        return (root.Add<Question>(), plate);
    }

    PushButton AddButton(RectNode parent, string? choice, int cells, string? caption = null)
    {
        var button = parent.Button(caption ?? choice ?? "取消", cells);
        button.Clicked += () => Close(choice);
        return button;
    }

    public override void DropListeners() { }

    bool IKeyDown.KeyDown(Key key)
    {
        if (key == Key.Escape) Close(null);
        if (key is Key.Enter or Key.KeypadEnter && firstChoice != null) Close(firstChoice);
        return true;
    }

    void Close(string? choice)
    {
        Object.Destroy();
        answer.TrySetResult(choice);
    }
}
