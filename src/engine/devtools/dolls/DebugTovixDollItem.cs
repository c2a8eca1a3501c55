/*
 * Fills a doll's row with a caption and a button for each table entry, and passes clicks on to the
 * doll's controller or to the board. DebugBoard copies the row and then calls SetBoard and SetObj.
 * The click handlers read the two fields those calls set, so both must run before the first click.
 */
using RuruzAdi;
using Tovix.Platform;

namespace Tovix3.Dolls;

/// <summary>A doll's row on the <see cref="DebugBoard"/>.</summary>
public sealed class DebugTovixDollItem : Component
{
    /// <summary>
    /// Indexed by the controller's clipIndex, which flips between 0 and 1, so the order here has to
    /// follow clipInfos.
    /// </summary>
    static readonly string[] ClipSetLabels = ["斗笠", "便装"];

    static readonly (string Caption, Action<DebugTovixDollItem> Run)[] Buttons =
    [
        ("Random pose", static item => item.RandomPose()),
        ("Clip set", static item => item.SwtichPoseInfo()),
        ("Blend shapes", static item => item.ShowBlendShape()),
        ("Handles", static item => item.HumanIK()),
        ("Delete", static item => item.Del()),
    ];

    Label poseName = null!;
    TestAnimationController ctrl = null!;
    DebugBoard board = null!;

    protected override void Created()
    {
        var row = (RectNode)Transform;
        poseName = row.Line("", cells: 2);
        foreach (var (caption, run) in Buttons) row.Button(caption, cells: 2).Slim().Clicked += () => run(this);
    }

    public void SetBoard(DebugBoard board) => this.board = board;

    public void SetObj(SceneObject obj)
    {
        ctrl = obj.Get<TestAnimationController>()!;
        ctrl.PoseChosen += DisplayRefresh;
        DisplayRefresh();
    }

    public void DisplayRefresh() => poseName.Text = $"{ctrl.poseDisplayName}_{ClipSetLabels[ctrl.clipIndex]}";

    public void RandomPose() => ctrl.RandomPose();

    public void SwtichPoseInfo()
    {
        ctrl.SwitchPoseInfos();
        // PoseChosen fires only about a second later, when TryClips draws a pose, so without this
        // call the caption would show the old clip set until then.
        DisplayRefresh();
    }

    public void ShowBlendShape()
    {
        EventManager.Post(DebugBoard.SHOW_BLENDSHAPE, ctrl.Object);
        board.Object.Active = false;
    }

    public void HumanIK()
    {
        board.Object.Active = false;
        board.HumanIK(true);
        board.CameraForce(ctrl.Object);   // the handles may still belong to another doll, or to a deleted one
    }

    public void Del()
    {
        board.DelTovixDoll(ctrl.Object);
        Object.Destroy();
    }
}
