/*
 * Mostly packs values into a command and hands it to Send; the rest changes render settings
 * directly, writes a pose file or logs a scene. The methods are static and keep nothing between
 * calls. SaveTovixScene writes to ScenePath, where LoadTovixScene looks at the start.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3.Tools;
using VuVOD;
using static Tovix3.Native.NativeBridge;
using static Tovix3.PlayPose.Types;
using static Tovix3.SetViewMode.Types;

namespace Tovix3;

// Single commands and render settings that a developer wants to try without going through the menus.
public sealed partial class Tovix3TestCom
{
    /// <summary>
    /// Serves both as the id in the command and as the name of the .txp file.
    /// </summary>
    const string TestPoseId = "pose_cp1_006";

    /// <summary>
    /// Both sides come from the window's width: 1920 x 1080 gives 3840 x 3840.
    /// </summary>
    static Size SquareCaptureSize => new() { Width = 2 * Screen.Size.X, Height = 2 * Screen.Size.X };

    public static void Capture() =>
        Send(Method.CapturePainting, new CapturePainting { Size = SquareCaptureSize, ShowGuides = true, ShowBgColor = true });

    /// <summary>Gives the selected figures a pose of the test package.</summary>
    public static void PlayPose(string code, PoseType type = PoseType.Body) => Send(Method.PlayPose, new PlayPose
    {
        Id = TestPoseId,
        Path = PathTools.GetStreamAsset($"Tovix3TestRes/Pose/{TestPoseId}.txp"),
        Pose = code,
        Type = type,
    });

    public static void PlayFacePose() => PlayPose("2", PoseType.PoseFace);

    /// <summary>
    /// A command carries a single Type, so each hand needs its own, with the same code.
    /// </summary>
    public static void PlayHandPoses()
    {
        PlayPose("h_1_1", PoseType.LeftHand);
        PlayPose("h_1_1", PoseType.RightHand);
    }

    public static void DelTarget(GoEntity entity)
    {
        Log.Info($"Del Object[{entity.id}]");
        // The engine deletes the selection, whichever object the command names.
        Send(Method.UnSelectObject, new UnSelectObject { Object = -1 });
        // Has to come before DelObject, which would otherwise act on whatever was selected
        // earlier.
        Send(Method.SelectObject, new SelectObject { Object = entity.id });
        Send(Method.DelObject, new DelObject { Object = entity.id });
    }

    public static void ModifyRenderFeature() => RenderFeatureUtils.SetRendererFeatureActive("ScreenSpaceAmbientOcclusion", true);

    public static void ChangeShadowDistance(float distance) => Drawing.Surroundings.ShadowDistance = distance;

    /// <param name="len">0 for no distortion, 1 for a wide angle, 2 for a fisheye.</param>
    public static void SelectLens(int len) => Ring.Get.Execute<Volume>(volume =>
    {
        if (volume.Profile?.Find<LensDistortion>() == null)
        {
            // Only this volume is skipped; Execute still visits the others.
            Log.Info("Cant Find LensDistortion!!!");
            return;
        }
        // A shared profile outlives the scene.
        var lens = (volume.OwnProfile ??= volume.Shared!.Copy()).Get<LensDistortion>();
        // For 0 the effect is switched off and its values stay as they were. The volume's own
        // profile is copied once, so later calls change that same copy.
        lens.Active = len != 0;
        if (!lens.Active) return;
        // A length of 1 gives 0.37 and 2 gives 0.69. Another value except 0 leaves the effect
        // active with no intensity, but still with the scale below.
        lens.Intensity.Value = len switch { 1 => 0.37f, 2 => 0.69f, _ => 0 };
        lens.Scale.Value = 1.23f;
        lens.Intensity.Override = lens.Scale.Override = true;
    });

    public static void ShowFixedMixedView()
    {
        var sizePx = new Vector2(100);
        // The start is the window size less the view size, so the view ends at the window's far
        // corner: 1920 x 1080 gives a start of (1820, 980).
        SendViewMode(ViewMode.Mixed, new(Screen.Size - sizePx, sizePx));
    }

    /// <summary>
    /// The viewport goes into the Mixed fields whatever the mode is, as in ChangeFocusMode, which
    /// fills them for the camera mode.
    /// </summary>
    public static void SendViewMode(ViewMode mode, Rect viewport, bool focusMode = false) => Send(Method.SetViewMode, new SetViewMode
    {
        Mode = mode,
        MixedStartPos = new() { X = viewport.Min.X, Y = viewport.Min.Y },
        MixedViewSize = new() { Width = viewport.Size.X, Height = viewport.Size.Y },
        FocusMode = focusMode,
    });

    /// <summary>Saves the scene as the developer's scene file, which every later start opens.</summary>
    public static void SaveTovixScene()
    {
        PathTools.CheckDirectory(ScenePath);
        // The end of the save is reported to Recv as SaveTovixSceneDone, not by the return of this
        // method.
        Send(Method.SaveTovixScene, new SaveTovixScene { Path = ScenePath });
    }

    public static void SaveSelectedPose()
    {
        // Does nothing without a selected actor; of several, the first is saved.
        if (AssetsCom.SelectedActors.FirstOrDefault() is not { } actor) return;
        var path = OutputPath("PoseTmp.pose");
        var pose = actor.rig.ArchivePose(SaveTovixPose.Types.OperTarget.Pose);
        PathTools.CheckDirectory(path);
        ProtocalTools.WriteMsgToFile(path, ProtocalTools.ArchivePoseLibItem("PoseTmp", pose));
    }

    public static void DumpScene(TovixScene scene)
    {
        Log.Info("************** SaveTovixSceneDone ****************");
        Log.Info("UUID : " + scene.ArchiveUUID);
        foreach (var id in scene.Ids) Log.Info("Resource ID : " + id);
        // Shares the label "Resource ID" with the list above, so a node can be matched to its
        // resource in the log.
        foreach (var node in scene.Nodes) Log.Info($"Node[{node.Index}] ==> Resource ID : {node.Id} Type : {node.Type}");
        Log.Info("************** End ****************");
    }
}
