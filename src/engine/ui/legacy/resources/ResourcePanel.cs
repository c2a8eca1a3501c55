using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A stack of buttons for numbered entries, for texts, or for the cached files of one kind.</summary>
public sealed class ResourcePanel : Component
{
    [Template] public int EntryCells { get; set; } = 3;
    [Template] public RES_TYPE res_type { get; set; }
    /// <summary>Receives the button that was tapped. Its object is named after its index.</summary>
    public Action<PushButton>? onClickCell { get; set; }

    public void SetCellNumber(int count, string prefix) => SetCellNumber([.. Enumerable.Range(0, count).Select(i => $"{prefix}_{i}")]);

    public void SetCellNumber(IReadOnlyList<string> texts) => ShowEntries(texts, (button, _) => onClickCell?.Invoke(button));

    /// <summary>Lists the cached files of <see cref="res_type"/> when its tab is switched on. A tap on a figure adds it.</summary>
    public void UpdateView(bool isOn)
    {
        if (!isOn || !DataModel.Instance.localDict.TryGetValue(res_type.ToString(), out var files)) return;
        var records = files.ConvertAll(ResObject.Of);
        ShowEntries(records.ConvertAll(static record => record.file_name), (_, index) =>
        {
            if (res_type == RES_TYPE.actor) EventManager.Post(MODEL_EVENT.ADD_ACTOR, records[index]);
        });
    }

    void ShowEntries(IReadOnlyList<string> texts, Action<PushButton, int> clicked)
    {
        while (Transform.Children.Count < texts.Count) ((RectNode)Transform).Button("", EntryCells).Slim();
        foreach (var (index, entry) in Transform.Children.Index())
        {
            entry.Object.Active = index < texts.Count;
            if (index >= texts.Count) continue;
            entry.Object.Name = index.ToString();
            entry.Object.Below<Label>(hidden: true)!.Text = texts[index];
            var button = entry.Get<PushButton>()!;
            button.DropListeners();
            button.Clicked += () => clicked(button, index);
        }
    }
}
