namespace RuruzAdi;

/// <summary>Kept free for scenes.</summary>
public sealed class BottomMenuSceneInfo
{
    public static readonly EventKey<bool, object> evtKey = new("BOTTOMMENU_SCENE_EVENT");
    public static readonly EventKey<bool, object> subEventKey = new("BOTTOMMENU_SCENE_SUB_EVENT");
}
