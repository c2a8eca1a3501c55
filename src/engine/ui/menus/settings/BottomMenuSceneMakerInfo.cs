namespace RuruzAdi;

/// <summary>Tools for scenes.</summary>
public sealed class BottomMenuSceneMakerInfo
{
    public const string evtKey = "BOTTOMMENU_SCENE_MAKER_EVENT";
    public const string subEventKey = "BOTTOMMENU_SCENE_MAKER_SUB_EVENT";
}
