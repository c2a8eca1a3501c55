using Tovix.Platform;

namespace RuruzAdi;

/// <summary>One item of a text list.</summary>
public sealed class VerticalItem(SceneObject gameObject)
{
    public SceneObject gameObject { get; } = gameObject;
    public PushButton btn { get; } = gameObject.Get<PushButton>()!;
    public Label btnTe { get; } = gameObject.Below<Label>(hidden: true)!;
    readonly SceneObject selectBg = gameObject.Transform.Child("selectbg")!.Object;

    /// <summary>Its index in the current array of texts.</summary>
    public int dataId { get; internal set; }
    public string des { get; internal set; } = "";

    public bool isSelect
    {
        get;
        internal set => selectBg.Active = field = value;
    }
}

/// <summary>A pooled column of clickable texts. Surplus items are hidden and reused when the list grows again.</summary>
sealed class ItemPool(RectNode parent, int itemCells = 3)
{
    readonly SceneObject prototype = MakePrototype(parent, itemCells);
    readonly List<VerticalItem> items = [];

    public IReadOnlyList<VerticalItem> Items => items;

    static SceneObject MakePrototype(RectNode parent, int cells)
    {
        var item = parent.Cell("child", cells);
        item.Object.Active = false;
        var highlight = item.New("selectbg").Fill();
        highlight.AddImage(Look.Lit, Look.Corner);
        highlight.ToFirst();
        item.Add<PushButton>();
        return item.Object;
    }

    /// <summary>Shows the texts from top to bottom if <paramref name="downward"/> is true, otherwise from bottom to top.</summary>
    public void Fill(string[] texts, bool downward, Action<VerticalItem> tapped)
    {
        while (items.Count < texts.Length) items.Add(new(prototype.Copy(parent)));
        for (var i = 0; i < items.Count; i++)
        {
            var item = items[i];
            item.gameObject.Active = i < texts.Length;
            if (i >= texts.Length) continue;
            item.btn.DropListeners();
            item.btn.Clicked += () => tapped(item);
            item.btnTe.Text = texts[i];
            item.des = texts[i];
            item.dataId = i;
            item.isSelect = false;
            if (downward) ((RectNode)item.gameObject.Transform).ToLast();
            else ((RectNode)item.gameObject.Transform).ToFirst();
        }
    }

    public void Select(Predicate<VerticalItem> chosen)
    {
        foreach (var item in items) item.isSelect = chosen(item);
    }
}
