namespace RuruzAdi;

/// <summary>Plays the animation of a prop.</summary>
public sealed class TopMenuPropAnimationInfo
{
    public const string evtKey = "MAIN_UI_ON_PROP_ANIMAITON_EVENT";
    public const string valueKey = "MAIN_UI_ON_PROP_ANIMAITON_VALUE";
}
