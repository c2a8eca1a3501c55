namespace RuruzAdi;

/// <summary>Tools for scenes.</summary>
public sealed class BottomMenuSceneMakerInfo
{
    public static readonly EventKey<bool, object> evtKey = new("BOTTOMMENU_SCENE_MAKER_EVENT");
    public static readonly EventKey<bool, object> subEventKey = new("BOTTOMMENU_SCENE_MAKER_SUB_EVENT");
}
