namespace RuruzAdi;

/// <summary>Kept free for scenes.</summary>
public sealed class BottomMenuSceneInfo
{
    public const string evtKey = "BOTTOMMENU_SCENE_EVENT";
    public const string subEventKey = "BOTTOMMENU_SCENE_SUB_EVENT";
}
