/*
 * Holds event names for an actor's pose buttons; PoseRow posts under evtKey.
 */
namespace RuruzAdi;

/// <summary>Poses of a figure.</summary>
public sealed class BMActorActionInfo
{
    public const string evtKey = "MAIN_UI_BOTTOM_EVENT_BMActorActionInfo_BtnClick";
    public const string saveEvtKey = "MAIN_UI_BOTTOM_EVENT_BMActorActionInfo_SaveSelfDIYBtnClick";
}
