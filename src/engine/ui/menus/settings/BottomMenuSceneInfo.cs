namespace RuruzAdi;

/// <summary>
/// The keys of a scene menu. This class holds nothing else: no button posts them and no handler listens. Scenes are edited in
/// <see cref="BottomMenuSceneMakerInfo"/>.
/// </summary>
public sealed class BottomMenuSceneInfo : Menu
{
    public static readonly ClickKey<string> evtKey = new("BOTTOMMENU_SCENE_EVENT");
    public static readonly ClickKey<string> subEventKey = new("BOTTOMMENU_SCENE_SUB_EVENT");
    public static readonly ValueKey<string> valueKey = new("BOTTOMMENU_SCENE_VALUE");
}
