namespace Zarn;

/// <summary>Groups settings into tabs for an editor. It holds data only.</summary>
public sealed class EditorToolbar(EditorToolbarTab[] tabs, int numTabsPerRow, Vector4 activeTabColor)
{
    public int ActiveTabIndex { get; set; }
    public Vector4 ActiveTabColor { get; set; } = activeTabColor;
    public int NumTabsPerRow { get; set => field = Math.Max(value, 1); } = numTabsPerRow;
    public int NumTabs => tabs.Length;
    public EditorToolbarTab ActiveTab => tabs[ActiveTabIndex];

    public EditorToolbarTab GetTabByIndex(int index) => tabs[index];
}
