using Tovix.Platform;

namespace Tovix3.Dolls;

/// <summary>Poses a test doll with its animator. A controller has the body on its first layer, and the layers "lh" and "rh".</summary>
public sealed class TestAnimationController : Component
{
    const string LeftHandLayer = "lh";
    const string RightHandLayer = "rh";

    public event Action? PoseChosen;

    [Template] public Animator? animator { get; set; }
    /// <summary>The two clip sets.</summary>
    [Template] public List<PoseInfos> clipInfos { get; set; } = [];
    /// <summary>The doll's own handles.</summary>
    [Template] public TestHandlerTrigger[] handlers { get; set; } = [];

    public BodySolver? ik { get; private set; }
    public int clipIndex { get; private set; }
    public string poseDisplayName { get; private set; } = "";

    List<AnimatorLayer> Layers => animator!.Controller!.Layers;

    protected override void Started()
    {
        if (animator == null)
        {
            Log.Error("Cant Find Animator : " + this);
            return;
        }
        ik = animator.Get<BodySolver>();
        init();
    }

    /// <summary>Starts the active clip set, and tries a pose and a gesture of it a second later.</summary>
    public void init()
    {
        animator!.Controller = clipInfos[clipIndex].animatorCTRL;
        Start(TryClips());
    }

    public PoseInfos GetPoseInfos() => clipInfos[0];

    public void SwitchPoseInfos()
    {
        clipIndex = 1 - clipIndex;
        init();
    }

    public void PlayPose(string code) => Show(code, layer: 0, leftHandWeight: 0);
    public void PlayHand(string code) => Show("l" + code, Layers.FindIndex(static layer => layer.Name == LeftHandLayer), leftHandWeight: 1);

    /// <summary>Draws the name of a pose other than the last. The state that is played is always the same.</summary>
    public string RandomPose()
    {
        EnableAnimation(true);
        ik?.Enabled = false;
        var poses = clipInfos[clipIndex].poses;
        PlayPose("p_1_2");
        poseDisplayName = poses[Random.Shared.Next(poses.Count - 1)].stateName;
        Start(ReleaseBones());
        PoseChosen?.Invoke();
        return poseDisplayName;
    }

    public void EnableAnimation(bool b) => animator!.Enabled = b;

    /// <summary>Switches the solver on for an effector that is dragged, and off for one that is rotated.</summary>
    public void SetIKMode(End effector)
    {
        if (effector is End.Body or End.LeftHand or End.RightHand) ik?.Enabled = true;
        else if (effector is End.LeftShoulder or End.RightShoulder) ik?.Enabled = false;
    }

    void Show(string state, int layer, float leftHandWeight)
    {
        Layers.Find(static hand => hand.Name == LeftHandLayer)?.Weight = leftHandWeight;
        Layers.Find(static hand => hand.Name == RightHandLayer)?.Weight = 0;
        animator!.Play(state, layer);
        animator.Speed = 0;
    }

    IEnumerator<Wait> TryClips()
    {
        yield return Wait.Seconds(1);
        RandomPose();
        PlayHand("h_1_1");
    }

    IEnumerator<Wait> ReleaseBones()
    {
        yield return Wait.Seconds(0.5);
        EnableAnimation(false);
    }
}
