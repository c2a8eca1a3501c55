using RuruzAdi;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

public sealed class ModelManagerTests : FigureTest
{
    [Fact]
    public void Requests_reach_only_the_current_model_and_survive_its_deletion() => Run(() =>
    {
        var mira = AddActor();
        var other = AddActor();
        var rest = JointRotations(mira);
        Play("running", actors: [mira, other]);
        var running = JointRotations(other);

        EventManager.Post(MODEL_EVENT.SELECT_TARGET, Bone(mira, BonePath.Head));
        EventManager.Post(MODEL_EVENT.RESET_T_POSE);
        EventManager.Post(MODEL_EVENT.SHOW_HIDE_ACTOR);
        AssertSamePose(rest, mira);
        AssertSamePose(running, other);
        Assert.Equal((false, true), (mira.Object.Active, other.Object.Active));

        mira.Delete();
        Frames();
        EventManager.Post(MODEL_EVENT.RESET_T_POSE);
        AssertSamePose(running, other);
    });
}
