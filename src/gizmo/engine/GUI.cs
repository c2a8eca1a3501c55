namespace Zarn;

/// <summary>
/// Immediate-mode drawing over the window. A pass calls its callback once per frame and shows exactly what that call drew, tinted by
/// <see cref="GUIEx.Color"/>. It reuses the images and labels of the last frame, so drawing the same again repaints nothing.
/// </summary>
public sealed class GUI : Component, ISettle
{
    const float TextSizePx = 15;
    const float LineHeightPx = 22;
    const float MarginPx = 10;

    static GUI? current;

    readonly Pool<Image> images = new();
    readonly Pool<Label> labels = new();
    Component owner = null!;
    Action draw = null!;

    RectNode Root => field ??= (RectNode)RectNode.Make("GUI", Transform).Add<Canvas>().Transform;

    /// <summary>Gives a component a pass that runs while it is on. Its object holds the canvas and must stay at the origin.</summary>
    public static void AddPass(Component owner, Action draw) => owner.Add<GUI>(pass =>
    {
        pass.owner = owner;
        pass.draw = draw;
    });

    /// <summary>The rectangle is in pixels from the upper left. Outside a pass nothing is drawn.</summary>
    public static void DrawTexture(Rect rect, Texture? texture)
    {
        if (texture != null) current?.images.Next(current.Root, rect).Texture = texture;
    }

    /// <summary>Adds a line of text at the upper left, below the earlier ones.</summary>
    public static void Label(string text)
    {
        if (current == null) return;
        var rect = new Rect(MarginPx, MarginPx + current.labels.Used * LineHeightPx, Screen.Size.X - 2 * MarginPx, LineHeightPx);
        var label = current.labels.Next(current.Root, rect);
        label.Text = text;
        label.Size = TextSizePx;
        label.Align = Align.Left;
    }

    void ISettle.Settle(in Frame frame)
    {
        current = this;
        if (owner is { IsOn: true }) Guard.Raise(draw);
        current = null;
        images.HideUnused();
        labels.HideUnused();
    }

    sealed class Pool<T> where T : Graphic, new()
    {
        readonly List<T> items = [];

        public int Used { get; private set; }

        public T Next(RectNode root, Rect rect)
        {
            if (Used == items.Count) items.Add(root.New(typeof(T).Name).Add<T>());
            var item = items[Used++];
            item.Enabled = true;
            item.Color = GUIEx.Color;
            item.Node.AnchorMin = item.Node.AnchorMax = item.Node.Pivot = Vector2.UnitY;
            item.Node.Anchored = new(rect.Min.X, -rect.Min.Y);
            item.Node.Size = rect.Size;
            return item;
        }

        public void HideUnused()
        {
            for (var i = Used; i < items.Count; i++) items[i].Enabled = false;
            Used = 0;
        }
    }
}
