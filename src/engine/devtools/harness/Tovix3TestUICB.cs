/*
 * Turns each control of the test strip into a command for the engine, sent over the native bridge
 * directly or through Tovix3TestCom. The load and save handlers share one scene file in the
 * temporary folder, so a load opens an empty scene until that file exists. Only the view mode
 * handler keeps state from click to click.
 */
using Tovix.Platform;
using static Tovix3.Native.NativeBridge;
using static Tovix3.SetViewMode.Types;
using GizmoSpace = Tovix3.SetSublineTransformSpace.Types.TransformSpace;

namespace Tovix3;

/// <summary>The callbacks of the test strip. Each sends one command, as a host's own controls would.</summary>
public sealed class Tovix3TestUICB : Component
{
    /// <summary>
    /// The mode that this strip sent last. It is not read back from the engine, so a mode set
    /// elsewhere does not move the cycle.
    /// </summary>
    ViewMode mode;

    static string ScenePath => Tovix3TestCom.TmpFolder + "/TmpTovixScene.tovix3d";

    public static void OnInitSceneSelected(int index) => Log.Info(index.ToString());

    /// <summary>Sends a page without a size, which the engine has to refuse.</summary>
    public static void OnOpenPainting() => Send(Method.OpenPainting, new OpenPainting());

    public static void OnClickLoadAsset() => Tovix3TestCom.Get.LoadAssets();
    public static void OnClickLoadTovixScene() => Tovix3TestCom.LoadSceneOrEmpty(ScenePath);
    public static void OnClickSaveTovixScene() => Send(Method.SaveTovixScene, new SaveTovixScene { Path = ScenePath });
    public static void OnClickPlayPose() => Tovix3TestCom.PlayPose("p_2_2");

    public static void OnClickDelCurTarget()
    {
        const int Selection = 0;
        Log.Info($"Del {Selection}");
        Send(Method.DelObject, new DelObject { Object = Selection });
    }

    public static void OnClickCapture()
    {
        var path = Tovix3TestCom.TmpFolder + "/TmpCaptureTo2D.png";
        var size = new Size { Width = Screen.Size.X, Height = 0.6f * Screen.Size.Y };
        Send(Method.CapturePainting, new CapturePainting { Size = size, ShowGuides = true, ShowBgColor = true, Path = path });
        Log.Info("截图地址 : " + path);
    }

    /// <summary>Goes on to the next view mode.</summary>
    public void OnClickOpenPting()
    {
        (mode, var part) = mode switch
        {
            ViewMode.Default => (ViewMode.Camera, new Rect(0, 0.2f, 1, 0.6f)),
            ViewMode.Camera => (ViewMode.Mixed, new Rect(0.8f, 0.7f, 0.2f, 0.2f)),
            _ => (ViewMode.Default, new Rect(0, 0, 1, 1)),
        };
        // The fractions become pixels here: in a 1000 x 2000 window, Camera gets a 1000 x 1200
        // rectangle at (0, 400).
        Tovix3TestCom.SendViewMode(mode, new(part.Min * Screen.Size, part.Size * Screen.Size));
    }

    /// <summary>
    /// The index is cast unchecked, here and in the two handlers below, so the toggles must follow
    /// the numeric order of the enum.
    /// </summary>
    public static void OnSublineTogChange(int index) =>
        Send(Method.SetSublineOptMode, new SetSublineOptMode { Mode = (SublineOptMode)index });

    public static void OnIKFKTogChange(int index) =>
        Send(Method.SetBoneShowMode, new SetBoneShowMode { Mode = (SetBoneShowMode.Types.BoneShowMode)index });

    public static void OnSpaceTogChange(int index) =>
        Send(Method.SetSublineTransformSpace, new SetSublineTransformSpace { Space = (GizmoSpace)index });
}
