namespace RuruzAdi;

/// <summary>Placeholder: the keys of the menu for scene tools.</summary>
public sealed class BottomMenuSceneMakerInfo : Menu
{
    public static readonly ClickKey<string> evtKey = new("BOTTOMMENU_SCENE_MAKER_EVENT");
    public static readonly ClickKey<string> subEventKey = new("BOTTOMMENU_SCENE_MAKER_SUB_EVENT");
}
