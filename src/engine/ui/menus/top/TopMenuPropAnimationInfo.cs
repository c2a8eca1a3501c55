using Tovix3;
using Tovix3.Native;
using static Tovix3.PropAnimationOperation.Types;

namespace RuruzAdi;

/// <summary>Plays the animation of the selected prop.</summary>
public sealed class TopMenuPropAnimationInfo
{
    public static readonly EventKey<bool, object> evtKey = new("MAIN_UI_ON_PROP_ANIMAITON_EVENT");
    public static readonly EventKey<int, object> valueKey = new("MAIN_UI_ON_PROP_ANIMAITON_VALUE");

    public TopMenuPropAnimationInfo()
    {
        EventManager.AddEventListener(evtKey, static (bool isOn, object _) => Send(new() { OperTpye = OperType.SetPlaying, IsPlaying = isOn }));
        EventManager.AddEventListener(valueKey, static (int percent, object _) => Send(new() { OperTpye = OperType.SetProgress, Progress = percent * 0.01f }));
    }

    public static bool IsPlaying => Prop is { } prop && PropCom.Get.GetAnimationData(prop.GetIndex()).IsPlaying;

    static ArchiveBase? Prop => ObjSelectCom.Get.Selected is [var first, ..] ? first.transform.Get<ArchiveBase>() : null;

    static void Send(PropAnimationOperation request)
    {
        if (Prop is not { } prop) return;
        request.Index = prop.GetIndex();
        NativeBridge.Send(Method.PropAnimationOperation, request);
    }
}
