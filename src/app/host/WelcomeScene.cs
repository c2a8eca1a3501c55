using Tovix3;

namespace Tovix.App;

/// <summary>What a new user sees first: one figure that waves and smiles at the viewer, from about eye level.</summary>
static class WelcomeScene
{
    const string Figure = "ch/movable/mira";

    /// <summary>Starts loading the figure in the background. Call it before the window opens to shorten startup.</summary>
    public static void Preload() => AssetsCom.Preload(Figure);

    /// <summary>
    /// Fills the first scene of a run, which must be empty. Commands would select and outline the figure, make all of its handles, and
    /// follow the user's preferences for new ones. They would also take frames, in which the scene were seen without the figure.
    /// </summary>
    public static void Build()
    {
        const float TowardViewer = -23;
        const float Smile = 70;
        if (AssetsCom.Get.AddActorCheckLoad("mira", Figure)?.Get<ArchiveActor>() is not { } figure) return;
        AssetsCom.Get.PlayPose(new()
        {
            Id = "basic",
            Path = "pose/ch/movable/basic",
            Pose = "waving",
            Type = PlayPose.Types.PoseType.Body,
            Actors = { figure.index },
        });
        figure.Transform.LocalEuler = new(0, TowardViewer, 0);
        foreach (var shape in figure.rig.mpr.shapeDict.Values)
            if (shape.shape_name is "mouthSmileLeft" or "mouthSmileRight") shape.Set(Smile);
        var view = CameraCom.FindByIndex(0)!.Transform;
        view.Position = new(-1.3f, 1.27f, 3.77f);
        view.Euler = new(5, 161, 0);
        SceneView.ShowSurroundings(cameraIndex: 1);
        SceneView.EndPreparation();
    }
}
