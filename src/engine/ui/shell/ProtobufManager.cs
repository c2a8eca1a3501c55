/*
 * Turns posted UI events into engine messages or direct calls on engine components. BindEvent
 * connects the event keys to handlers, so an event has no effect here until it has run. Several
 * handlers pack their argument into one message and pass it to Send, while others, such as camera
 * undo and hiding, call a component in process and send nothing. The class keeps no changing
 * state: handlers read the selection, window size and view mode when they run. Saving and loading
 * are linked only by the quick-save file.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix3;
using Tovix3.Native;
using Tovix3.Painting;
using Tovix3.Tools;
using VuVOD;
using static Tovix3.Native.NativeBridge;
using static Tovix3.SetSublineControllerStyle.Types;
using static Tovix3.SetViewMode.Types;
using GizmoSpace = Tovix3.SetSublineTransformSpace.Types.TransformSpace;

namespace RuruzAdi;

/// <summary>Translates events of the toolbar and the legacy panels into commands, as if the host had sent them.</summary>
public sealed class ProtobufManager : BaseManager
{
    /// <summary>
    /// Saving overwrites this one path and loading reads it back, so there is a single quick-save
    /// slot.
    /// </summary>
    static string QuickSavePath => Paths.Data + "/Tmp/TmpTovixScene.tovix3d";
    static string CapturePath => Paths.Data + "/Tmp/TmpCaptureTo2D.png";

    /// <summary>Older keys that ask some panel to look at the engine again. All panels do, after each change.</summary>
    static readonly EventKey[] refreshKeys =
    [
        UIEvent.UPDATE_STATISTICS_INFO, UIEvent.OVER_VIEW_UPDATE_SELECT, UIEvent.OVER_VIEW_REFRESH, UIEvent.CHANNEL_BOX_UPDATE_SELECT,
        UIEvent.CHANNEL_BOX_UPDATE_DATA, UIEvent.DISPLAY_LAYER_UPDATE_SELECT, UIEvent.CONTROL_PANEL_REFESH,
        UIEvent.CONTROL_PANEL_UPDATE_DATA, UIEvent.TIME_LINE_PANEL_REFRESH, CAM_EVENT.UPDATE_CAMERA_BY_DELETE_UI,
    ];

    public override void BindEvent()
    {
        this.Listen(MODEL_EVENT.ADD_ACTOR, Tovix3TestCom.AddActor);
        this.Listen(MainEvent.VIEW_ANGLE, OnChangeViewHis);
        this.Listen(MainEvent.SAVE_SHOT, OnClickCapture);
        this.Listen(MODEL_EVENT.UPDATE_GIDZM, OnUpdateGizmo);
        this.Listen(MODEL_EVENT.UPDATE_COOR, OnUpdateCoord);
        this.Listen(MODEL_EVENT.UPDATE_IK, OnUpdateIK);
        this.Listen(MODEL_EVENT.UPDATE_CONTROL_STYLE, OnUpdateControlStyle);
        this.Listen(MODEL_EVENT.UPDATE_VIEWMODE, OnUpdateViewMode);
        this.Listen(MODEL_EVENT.CHANGE_ORIENTATION, static _ =>
        {
            // Without a page the camera's picture fills the window.
            if (LayerCom.Get.IsViewModeCamera && PaintingCom.Get.tempPaintingMsg == null) OnUpdateViewMode(ViewMode.Camera);
            else Tovix3TestCom.Get?.AfterWaitForOrientation();
        });
        this.Listen(MODEL_EVENT.DEL_OBJ, OnClickDelActor);
        this.Listen(MODEL_EVENT.SHOW_HIDE_ACTOR, OnClickShowHide);
        this.Listen(MODEL_EVENT.ON_COPY_OBJ, OnClickCopyObj);
        this.Listen(MainEvent.HISTORY_CONTROL, OnChangeCtrlHis);
        this.Listen(MODEL_EVENT.UPDATE_LOCK_IK, OptModelIkCom.SetIKLockStatus);
        this.Listen(UIEvent.SELECT_PAINTING, OnSelectPainting);
        this.Listen(ProtoEvent.SAVE_3D, OnClickSaveTovixScene);
        this.Listen(ProtoEvent.LOAD_3D, OnClickLoadTovixScene);
        this.Listen(ProtoEvent.CREATE_PLANE, OnCreatePlane);
        // The keys differ only in the logged name; whichever is posted ends in the same report.
        foreach (var key in refreshKeys)
            this.Listen(key, () =>
            {
                Log.Info($"{key}");
                EngineChangeCom.Get.Report();
            });
        this.Listen(MODEL_EVENT.UPDATE_SELECT_MODE, static _ => EngineChangeCom.Get.Report());
        this.Listen(MODEL_EVENT.UPDATE_SublineOptMode_UI, static _ => EngineChangeCom.Get.Report());
    }

    public override void Init() => PathTools.CheckDirectory(QuickSavePath);

    /// <summary>
    /// The number from the event is cast without a range check, here and in the next three
    /// handlers, so posters must use the numeric values of the message's enum.
    /// </summary>
    static void OnUpdateGizmo(int mode) =>
        Send(Method.SetSublineOptMode, new SetSublineOptMode { Mode = (SublineOptMode)mode });

    static void OnUpdateCoord(int space) =>
        Send(Method.SetSublineTransformSpace, new SetSublineTransformSpace { Space = (GizmoSpace)space });

    static void OnUpdateIK(int mode) =>
        Send(Method.SetBoneShowMode, new SetBoneShowMode { Mode = (SetBoneShowMode.Types.BoneShowMode)mode });

    static void OnUpdateControlStyle(int style) =>
        Send(Method.SetSublineControllerStyle, new SetSublineControllerStyle { Style = (ControllerStyle)style });

    static void OnClickSaveTovixScene() => Send(Method.SaveTovixScene, new SaveTovixScene { Path = QuickSavePath });

    static void OnCreatePlane() => AssetsCom.Get.AddEmptyPlane();

    static void OnSelectPainting(int index) => Log.Info($"选择作品{index}");

    /// <summary>
    /// Only 0 steps back; any other number steps forward.
    /// </summary>
    static void OnChangeCtrlHis(int forward) => Send(Method.OperHistory, new OperHistory
    {
        OperType = forward == 0 ? OperHistory.Types.OperType.Last : OperHistory.Types.OperType.Next,
    });

    /// <summary>
    /// Camera moves have their own history, apart from the one that OperHistory steps through.
    /// Again 0 means undo and anything else redo.
    /// </summary>
    static void OnChangeViewHis(int forward)
    {
        if (forward == 0) OperStackCom.Get.UndoCamera();
        else OperStackCom.Get.RedoCamera();
    }

    /// <summary>
    /// Both sides are twice the window's width in pixels: a window 1080 wide gives 2160 x 2160.
    /// </summary>
    static void OnClickCapture()
    {
        var width = 2 * Window.SizePx.X;   // The capture is square, whatever the window's aspect ratio.
        LogTools.Log("截图保存 : " + CapturePath);
        Send(Method.CapturePainting, new CapturePainting { Size = new() { Width = width, Height = width }, Path = CapturePath });
    }

    /// <summary>
    /// Sends the mode together with the pixel rectangle it draws in. Default uses the whole window;
    /// Camera uses the page, or the window if there is no page or its width is 0; other modes send
    /// an all-zero rectangle. A page at (100.4, 50.6) sized 799.7 x 600.2 becomes (100, 51) and 800
    /// x 600, as corner and size are rounded separately.
    /// </summary>
    static void OnUpdateViewMode(ViewMode mode)
    {
        Tovix3TestCom.Get?.SetFocusMode(false);
        var window = new Rect(Vector2.Zero, Window.SizePx);
        var viewport = mode switch
        {
            ViewMode.Default => window,
            // On whole pixels, or the page would be resampled and look blurred.
            ViewMode.Camera when Tovix3TestCom.Get?.ResizePagesize() is { Size.X: > 0 } page =>
                new(Vector2.Round(page.Min), Vector2.Round(page.Size)),
            ViewMode.Camera => window,
            _ => default,
        };
        Send(Method.SetViewMode, new SetViewMode
        {
            Mode = mode,
            MixedStartPos = new() { X = viewport.Min.X, Y = viewport.Min.Y },
            MixedViewSize = new() { Width = viewport.Size.X, Height = viewport.Size.Y },
        });
        EventManager.Post(LayerEvent.SHOW_SCENE_GIZMO, mode != ViewMode.Camera);
    }

    /// <summary>
    /// Without a quick save, the request carries just a random id from 1 to 9999 and no path. With
    /// one, the id stored in the file replaces the random one; if the file yields no scene, the
    /// random id stays but the path is still sent.
    /// </summary>
    static void OnClickLoadTovixScene()
    {
        var request = new LoadTovixScene { ArchiveUUID = Random.Shared.Next(1, 10000).ToString() };
        if (File.Exists(QuickSavePath))
        {
            Log.Info("TovixTestCom Load Exist Archive : " + QuickSavePath);
            if (ProtocalTools.ReadMsgFromFile<TovixScene>(QuickSavePath) is { } scene) request.ArchiveUUID = scene.ArchiveUUID;
            request.Path = QuickSavePath;
        }
        Send(Method.LoadTovixScene, request);
        EventManager.Post(LayerEvent.SHOW_SCENE_GIZMO, true);
    }

    static void OnClickDelActor()
    {
        Log.Info("Del Object");
        Send(Method.DelObject, new DelObject());
    }

    /// <summary>
    /// Flips the visibility of the selected node and does nothing without one. Active is read again
    /// after the flip, so the early return means the node has just been shown. After hiding, the IK
    /// and transform controls are detached, or they would still target an invisible object.
    /// </summary>
    static void OnClickShowHide()
    {
        if (Ring.Get.GetGoEntity<SelectedTarget>()?.Get<ArchiveBase>() is not { } node) return;
        node.SetArchiveActive(!node.Object.Active, isHideInDisplayLayer: false);
        EngineChangeCom.Get.Report();
        if (node.Object.Active) return;
        OptModelIkCom.Get.SetTarget(null);
        ModelSublineCom.Get.SetTarget(null, null, updatePos: true);
    }

    /// <summary>
    /// The message names no object, so the selection is checked here first: anything but an actor
    /// is ignored.
    /// </summary>
    static void OnClickCopyObj()
    {
        if (Ring.Get.GetGoEntity<SelectedTarget>()?.Get<ArchiveBase>() is { nodeType: NodeType.Actor })
            Send(Method.CopyObject, new CopyObject { OperType = CopyObject.Types.OperType.CopySelf });
    }
}
