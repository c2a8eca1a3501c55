/*
 * Fills row 3 with the lens controls of the camera chosen in BMCameraInfo and sends each change as
 * a command. Nothing is cached here: the row and the handlers read the camera's record when they
 * run. The numbers go out through BMCameraInfo.EditPicture, whereas the lens type is packed as a
 * post effect in NextLensType.
 */
using Google.Protobuf.WellKnownTypes;
using Tovix3;
using static Tovix3.EditCameraNode.Types;

namespace RuruzAdi;

/// <summary>The lens of the chosen camera: its type, field of view, distortion and shadow distance.</summary>
public sealed class BMCameraShotInfo : Menu
{
    public static readonly ClickKey<string> evtKey = new("MAIN_UI_BOTTOM_EVENT_BMCameraShotInfo_BtnClick");
    public static readonly ClickKey<string> subEvtKey = new("MAIN_UI_BOTTOM_EVENT_BMCameraShotInfo_SubBtnClick");
    static readonly ValueKey<string> inputKey = new("BMCameraShotInfo_viewFastEvtKey_inputKey");

    // Indexed by LensType.
    static readonly string[] cameraTypeNames = ["标准", "广角", "鱼眼", "全景"];

    public BMCameraShotInfo()
    {
        On(evtKey, static (isOn, label) =>
        {
            if (isOn) ReportClick(label);
            Bottom.Open(3, isOn, LensRow);
        });
        OnTap(subEvtKey, "镜头类型", NextLensType);
        On(inputKey, "视野", static value => BMCameraInfo.EditPicture(new() { OperType = OperType.SetLensFov, OptValue = value }));
        On(inputKey, "畸变", static value => BMCameraInfo.EditPicture(new() { OperType = OperType.SetLensDistortion, OptValue = value }));
        On(inputKey, "距离", static value => BMCameraInfo.EditPicture(new() { OperType = OperType.SetLensDis, OptValue = value }));
    }

    /// <summary>A type that this version does not know counts as the standard lens.</summary>
    static int LensTypeOf(CameraNode node) => System.Enum.IsDefined(node.Lens) ? (int)node.Lens : 0;

    /// <summary>
    /// Looks the record up on each call, because restoring a camera replaces it. Without a live
    /// chosen camera the result is null instead of a row.
    /// </summary>
    static BaseButtonCombine[]? LensRow() => BMCameraInfo.curCameraNode is not { } node ? null :
    [
        Many(Push(cameraTypeNames[LensTypeOf(node)]).Posts(subEvtKey, "镜头类型")),
        Many(Push("视野"), Value(node.Area, inputKey, "视野"), Toggle("key").Disabled()),
        Many(Push("畸变").Disabled(), Value(node.LensDistortion, inputKey, "畸变"), Toggle("key").Disabled()),
        Many(Push("距离"), Value(node.LensShadowsDis, inputKey, "距离"), Toggle("key").Disabled()),
    ];

    static void NextLensType()
    {
        BaseButton.FinishEarlierEdits();   // two events in one frame go two types on
        // Read only after the earlier edits are finished; a record read before could still hold
        // the old type, and two taps would then send the same one.
        if (BMCameraInfo.curCameraNode is not { } node) return;
        ReportClick("镜头类型");
        // Wraps round after the last name: type 3 gives (3 + 1) % 4 = 0. An unknown type counts as
        // 0, so a tap sends 1.
        var next = (LensTypeOf(node) + 1) % cameraTypeNames.Length;
        var request = new EditCameraPostEffects
        {
            CameraIndex = node.CameraIndex,
            OperTpye = EditCameraPostEffects.Types.OperType.SetData,
            MType = EditCameraPostEffects.Types.MsgType.CameraLensType,
            Msg = Any.Pack(new CameraLensType { LType = (CameraLensType.Types.LensType)next }),
        };
        Send(Method.EditCameraPostEffects, request);
        // This command bypasses EditPicture, so the hint has to be given here.
        BMCameraInfo.TellWhereToSee(node.CameraIndex);
    }
}
