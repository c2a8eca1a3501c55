using Tovix.Platform;

namespace RuruzAdi;

/// <summary>One text of a list.</summary>
public sealed class VerticalItem(SceneObject gameObject)
{
    public SceneObject gameObject { get; } = gameObject;
    public PushButton btn { get; } = gameObject.Get<PushButton>()!;
    public Label btnTe { get; } = gameObject.Below<Label>(hidden: true)!;
    readonly SceneObject selectBg = gameObject.Transform.Child("selectbg")!.Object;

    /// <summary>Its place among the texts given last.</summary>
    public int dataId { get; internal set; }
    public string des { get; internal set; } = "";

    public bool isSelect
    {
        get;
        internal set => selectBg.Active = field = value;
    }
}

/// <summary>A column of texts to tap. Items are kept when the list becomes shorter, and shown again when it grows.</summary>
sealed class ItemPool(RectNode parent)
{
    readonly SceneObject sample = MakeSample(parent);
    readonly List<VerticalItem> items = [];

    public IReadOnlyList<VerticalItem> Items => items;

    static SceneObject MakeSample(RectNode parent)
    {
        var item = parent.Cell("child", 3);
        item.Object.Active = false;
        var highlight = item.New("selectbg").Fill();
        highlight.Add<Image>(i => (i.Color, i.Corner) = (Look.Lit, Look.Corner));
        highlight.ToFirst();
        item.Add<PushButton>();
        return item.Object;
    }

    /// <param name="texts">From top to bottom, or the other way round.</param>
    /// <param name="downward">The first text stands on top.</param>
    public void Fill(string[] texts, bool downward, Action<VerticalItem> tapped)
    {
        while (items.Count < texts.Length) items.Add(new(sample.Copy(parent)));
        for (var i = 0; i < items.Count; i++)
        {
            var item = items[i];
            item.gameObject.Active = i < texts.Length;
            if (i >= texts.Length) continue;
            item.btn.DropListeners();
            item.btn.Clicked += () => tapped(item);
            (item.btnTe.Text, item.des, item.dataId, item.isSelect) = (texts[i], texts[i], i, false);
            if (downward) ((RectNode)item.gameObject.Transform).ToLast();
            else ((RectNode)item.gameObject.Transform).ToFirst();
        }
    }

    public void Select(Predicate<VerticalItem> chosen)
    {
        foreach (var item in items) item.isSelect = chosen(item);
    }
}
