using Tovix3;
using static Tovix3.EditCameraNode.Types.OperType;
using static Tovix3.Native.NativeBridge;

namespace Tovix.App;

/// <summary>Chooses the camera of a loaded scene, and what it shows and lets the user select.</summary>
static class SceneView
{
    /// <param name="showsPages">Whether the shot camera of a new scene gets sky and grid, too, although the view is free.</param>
    public static void OnSceneReplaced(bool showsPages)
    {
        Send(Method.SetSelectionType, new SetSelectionType { SelTypes = { ObjSelectCom.UsualTypes } });
        // Keep the view mode: camera view continues with the first camera of the new scene.
        var isShot = LayerCom.Get.IsViewModeCamera;
        Send(Method.SetCamera, new SetCamera { Id = isShot ? "c_1" : "c_0" });
        if (ArchiveCom.Get.lastLoad != SceneSource.New) return;
        ShowSurroundings(cameraIndex: 0);
        if (isShot || showsPages) ShowSurroundings(cameraIndex: 1);
        EndPreparation();
    }

    /// <summary>Preparing a scene is no edit, so undo must not lead back before it.</summary>
    public static void EndPreparation() =>
        Send(Method.OperHistory, new OperHistory { OperType = OperHistory.Types.OperType.Clear });

    /// <summary>
    /// Shows sky and grid. A new camera has a grey gradient instead, which suits the panels of a page, but in which a new user would be
    /// lost.
    /// </summary>
    public static void ShowSurroundings(int cameraIndex)
    {
        Send(Method.EditCameraNode, new EditCameraNode { CameraIndex = cameraIndex, OperType = SetIsShowBg, OptBool = false });
        Send(Method.EditCameraNode, new EditCameraNode { CameraIndex = cameraIndex, OperType = SetIsShowGrid, OptBool = true });
    }
}
