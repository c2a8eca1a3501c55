/*
 * Holds a tab's text, tooltip, toolbar and list of settings; assigning null keeps the previous
 * value, and adding the same settings again is ignored.
 */
namespace Zarn;

public sealed class EditorToolbarTab(string text, string tooltip)
{
    readonly List<Settings> targetSettings = [];

    public string Text { get; set => field = value ?? field; } = text ?? "";
    public string Tooltip { get; set => field = value ?? field; } = tooltip ?? "";
    public EditorToolbar? TargetToolbar { get; set => field = value ?? field; }
    public int NumTargetSettings => targetSettings.Count;

    public void AddTargetSettings(Settings settings)
    {
        if (!targetSettings.Contains(settings)) targetSettings.Add(settings);
    }
}
