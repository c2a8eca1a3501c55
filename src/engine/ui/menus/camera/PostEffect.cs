using Google.Protobuf;
using Google.Protobuf.Reflection;
using Google.Protobuf.WellKnownTypes;
using Tovix3;
using static Tovix3.EditCameraPostEffects.Types;

namespace RuruzAdi;

/// <summary>One post effect of the chosen camera as the menus see it: its message, and the keys that its buttons post.</summary>
/// <param name="keyStem">The part of the key names that differs between effects.</param>
public sealed class PostEffect(MsgType type, MessageDescriptor message, string keyStem)
{
    public ClickKey<string> SwitchKey { get; } = new($"MAIN_UI_BOTTOM_EVENT_BMCameraAdjColorInfo_{keyStem}EvtKey");
    public ValueKey<string> InputKey { get; } = new($"BMCameraAdjColorInfo_viewFastEvtKey_{keyStem}InputKey");
    public NumberKey<string> DecimalKey { get; } = new($"BMCameraAdjColorInfo_viewFastEvtKey_{keyStem}DecimalKey");

    /// <summary>A copy of the effect's settings; null if there is no chosen camera.</summary>
    public IMessage? Read() => BMCameraInfo.Chosen?.GetVolumeData(type) is { } data ? message.Parser.ParseFrom(data.Value) : null;

    public void Change(Action<IMessage> change)
    {
        if (Read() is not { } settings) return;
        change(settings);
        Send(type, Any.Pack(settings));
        BMCameraInfo.TellWhereToSee(BMCameraInfo.Chosen!.cameraIndex);
    }

    /// <summary>Sends an effect's settings to the chosen camera, which must exist.</summary>
    public static void Send(MsgType effect, Any settings) => Menu.Send(Method.EditCameraPostEffects, new EditCameraPostEffects
    {
        CameraIndex = BMCameraInfo.Chosen!.cameraIndex,
        OperTpye = OperType.SetData,
        MType = effect,
        Msg = settings,
    });
}
