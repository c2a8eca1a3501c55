using Tovix.Platform;
using Tovix3;
using static Tovix3.Command.Types;
using static Tovix3.Native.NativeBridge;

namespace Tovix.App;

/// <summary>What a new user sees first: one figure that waves and smiles at the viewer, from about eye level.</summary>
static class WelcomeScene
{
    // Nodes are numbered in the order of their creation: the two cameras, the light, then the figure.
    const int FreeViewNode = 1;
    const int FigureNode = 4;
    const string Figure = "ch/movable/mira";

    static readonly (ChannelAxis Channel, float Value)[] viewpoint =
    [
        (ChannelAxis.MoveX, -1.3f),
        (ChannelAxis.MoveY, 1.27f),
        (ChannelAxis.MoveZ, 3.77f),
        (ChannelAxis.RotateX, 5),
        (ChannelAxis.RotateY, 161),
    ];

    /// <summary>Starts loading the figure in the background. Call it before the window opens to shorten startup.</summary>
    public static void Preload() => AssetsCom.Preload(Figure);

    /// <summary>Fills the first scene of a run, which must be empty. That takes a few frames.</summary>
    public static void Build(Action? finished = null)
    {
        PlayHighlightAnim.canShow = false;   // Otherwise the figure would be outlined for a second, as if the user had selected it.
        // The user's preferences could make a new figure follow the pointer.
        var preferences = PreferenceSettingCom.NewSetType;
        SetCreatePreferences(0);
        Send(Method.AddActor, new AddActor { Id = "mira", Path = Figure });
        SetCreatePreferences(preferences);
        Send(Method.PlayPose, new PlayPose
        {
            Id = "basic",
            Path = "pose/ch/movable/basic",
            Pose = "waving",
            Type = PlayPose.Types.PoseType.Body,
            Actors = { FigureNode },
        });
        Tovix3TestCom.ShowSurroundings(cameraIndex: 1);
        PlaceFreeView();
        Drawing.CapturesOnly = true;   // A picture without the figure would be seen as a flash.
        Loop.Post(() => Finish(finished));
    }

    static void SetCreatePreferences(int flags) =>
        Send(Method.EditCreateSettings, new EditCreateSettings { OperType = EditCreateSettings.Types.OperType.SetData, OptValue = flags });

    static void Finish(Action? finished)
    {
        if (HasCommands)
        {
            Loop.Post(() => Finish(finished));   // The figure appears when all commands have been dispatched, which can take two frames.
            return;
        }
        Drawing.CapturesOnly = false;
        foreach (var actor in SceneObject.All<ArchiveActor>()) Greet(actor);
        PlayHighlightAnim.canShow = true;
        OperStackCom.Get.IsPaused = false;
        Send(Method.OperHistory, new OperHistory { OperType = OperHistory.Types.OperType.Clear });
        finished?.Invoke();
    }

    // Not by commands: they would first select the figure, and so make all of its handles.
    static void Greet(ArchiveActor figure)
    {
        const float TowardViewer = -23;
        const float Smile = 70;
        figure.Transform.LocalEuler = new(0, TowardViewer, 0);
        foreach (var shape in figure.rig.mpr.shapeDict.Values)
            if (shape.shape_name is "mouthSmileLeft" or "mouthSmileRight") shape.Set(Smile);
    }

    // The view takes over a camera's position when it switches to that camera.
    static void PlaceFreeView()
    {
        Send(Method.SetCamera, new SetCamera { Id = "c_1" });
        Send(Method.SelectObject, new SelectObject { Object = FreeViewNode });
        foreach (var (channel, value) in viewpoint)
            Send(Method.EditChannelBoxNode, new EditChannelBoxNode
            {
                OperType = EditChannelBoxNode.Types.OperType.SetCurValue,
                CAxis = channel,
                OptValue = value,
            });
        Send(Method.UnSelectObject, new UnSelectObject { Object = -1 });
        Send(Method.SetCamera, new SetCamera { Id = "c_0" });
    }
}
