namespace RuruzAdi;

/// <summary>Placeholder: the keys of the menu for scenes.</summary>
public sealed class BottomMenuSceneInfo : Menu
{
    public static readonly ClickKey<string> evtKey = new("BOTTOMMENU_SCENE_EVENT");
    public static readonly ClickKey<string> subEventKey = new("BOTTOMMENU_SCENE_SUB_EVENT");
}
