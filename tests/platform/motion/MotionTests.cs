/*
 * Checks curves, the clips made of them, and the ClipPlayer and Animator components that play
 * clips on a small figure. A clip binds each curve to an object path and a property, and posing
 * writes the sampled values into the transforms. The expected numbers follow from the Wave clip:
 * with its default reach, x equals the time in seconds and the arm turns 90 degrees per second.
 * Frames run at about 60 per second, so tests that play in real steps compare with ranges.
 */
using System.Numerics;
using Xunit;

namespace Tovix.Platform.Tests;

public class MotionTests
{
    static Curve Line(params (float Time, float Value)[] keys)
    {
        var curve = new Curve();
        foreach (var (time, value) in keys) curve.Add(time, value);
        return curve;
    }

    /// <summary>A two-second clip in which "arm" moves from x = 0 to x = reach and rotates 180 degrees about Y.</summary>
    static Clip Wave(string name, ClipWrap wrap, float reach = 2)
    {
        var clip = new Clip(name) { Wrap = wrap };
        clip.Bind("arm", "localPosition.x", Line((0, 0), (2, reach)));
        clip.Bind("arm", "localEulerAngles.y", Line((0, 0), (2, 180)));
        // No object has this name, so posing must pass over the binding without failing.
        clip.Bind("missing", "localPosition.x", Line((0, 0), (2, 2)));
        return clip;
    }

    static (SceneObject Root, Transform Arm) Figure()
    {
        var root = new SceneObject("figure");
        return (root, new SceneObject("arm", root.Transform).Transform);
    }

    [Fact]
    public void Curves_go_smoothly_through_their_keys_and_hold_their_ends()
    {
        // The keys are added out of order and must come out sorted by time.
        var curve = Line((2, 4), (0, 0), (1, 1), (3, 9));
        Assert.Equal([0, 1, 2, 3], curve.Keys.Select(k => k.Time));
        // A time that is already taken is refused and the old value stays, as the check at time 1
        // below shows; NaN is refused too.
        Assert.False(curve.Add(1, 7));
        Assert.False(curve.Add(float.NaN, 7));
        foreach (var (time, value) in (ReadOnlySpan<(float, float)>)[(-5, 0), (0, 0), (1, 1), (2, 4), (3, 9), (8, 9)])
            Assert.Equal(value, curve.At(time), 1e-5f);
        var last = curve.At(0);
        for (var t = 0.01f; t < 2.98f; t += 0.01f)
        {
            var now = curve.At(t);
            var next = curve.At(t + 0.01f);
            // Compares the slopes of two neighbouring steps. Straight lines between the keys would
            // change slope from 1 to 3 at time 1, a difference of 0.02 and ten times the limit.
            Assert.True(Math.Abs(next - 2 * now + last) < 0.002f, $"a kink at {t}");
            last = now;
        }
        Assert.Equal(0.5f, Line((0, 0), (2, 1)).At(1), 1e-6f);
        Assert.Equal(0, new Curve().At(1));
    }

    [Fact]
    public void A_clip_poses_the_objects_it_finds_and_binding_again_replaces() => Stage.Run(() =>
    {
        var (root, arm) = Figure();
        // Only x is bound, so 9 must be overwritten while 5 and 6 stay.
        arm.LocalPosition = new(9, 5, 6);
        var clip = Wave("wave", ClipWrap.Once);
        clip.Pose(root.Transform, 1);
        Assert.Equal(new Vector3(1, 5, 6), arm.LocalPosition);
        Assert.Equal(90, arm.LocalEuler.Y, 1e-2f);
        // The same path and property again replaces the first curve; its only key makes it 7 at
        // any time.
        clip.Bind("arm", "localPosition.x", Line((0, 7)));
        // The empty path stands for the object that is posed itself.
        clip.Bind("", "localScale.z", Line((0, 3)));
        clip.Pose(root.Transform, 1);
        Assert.Equal((7, 3), (arm.LocalPosition.X, root.Transform.LocalScale.Z));

        // Quaternion components are sampled separately and then normalized.
        var rotation = new Clip("turn");
        foreach (var (part, from, to) in (ReadOnlySpan<(string, float, float)>)[("x", 0, 0), ("y", 0, 1), ("z", 0, 0), ("w", 1, 0)])
            rotation.Bind("arm", "localRotation." + part, Line((0, from), (1, to)));
        // Halfway, y and w are both 0.5, a length of about 0.71. Normalized, they are a turn of 90
        // degrees about Y.
        rotation.Pose(root.Transform, 0.5f);
        Assert.Equal(1, arm.LocalRotation.Length(), 1e-5f);
        Assert.Equal(90, arm.LocalEuler.Y, 1e-2f);

        var again = Json.Read<Clip>(Json.Write(clip))!;
        Assert.Equal((clip.Name, clip.Wrap, clip.Length, clip.Curves.Count), (again.Name, again.Wrap, again.Length, again.Curves.Count));
        Assert.Equal(clip.Curves[1].Curve.At(0.3f), again.Curves[1].Curve.At(0.3f));
    });

    [Fact]
    public void A_player_runs_its_default_clip_and_can_be_scrubbed_while_paused() => Stage.Run(() =>
    {
        var (root, arm) = Figure();
        var player = root.Add<ClipPlayer>(p => p.Default = Wave("spin", ClipWrap.Loop));
        var state = player["spin"]!;
        // About half a second, so x is near 0.5.
        Stage.Frames(31);
        Assert.InRange(arm.LocalPosition.X, 0.4f, 0.6f);
        state.Speed = 0;
        state.Progress = 0.75f;
        // Setting Progress poses at once, without a frame: 0.75 of a reach of 2 is 1.5.
        Assert.Equal(1.5f, arm.LocalPosition.X, 1e-4f);
        // A player at speed 0 must not write in later frames, so the position set by hand stays 0.
        arm.LocalPosition = default;
        Stage.Frames(3);
        Assert.Equal((0, 0.75f, 2), (arm.LocalPosition.X, state.Progress, state.Length));
        state.Progress = 1;
        // At exactly 1 a looping clip still shows its end, not its start.
        Assert.Equal(2, arm.LocalPosition.X, 1e-4f);
        state.Speed = 1;
        Stage.Frames(31);
        Assert.InRange(state.Progress, 1.2f, 1.3f);   // it counts the loops
        Assert.InRange(arm.LocalPosition.X, 0.4f, 0.6f);

        var copy = root.Copy();
        Stage.Frames(20);
        // The copy plays from the beginning instead of taking over the progress: 20 frames are
        // about 0.33 seconds.
        Assert.InRange(copy.Transform.Children[0].LocalPosition.X, 0.2f, 0.4f);
        player.Default = null;
        player.Add(Wave("once", ClipWrap.Once), "fk");
        // Without a default there is nothing to play. The added clip is found by the name given to
        // Add, not by its own.
        Assert.False(player.Play());
        Assert.True(player.Play("fk"));
        // About 2.5 seconds, longer than the clip, which must stop at exactly 1.
        Stage.Frames(150);
        Assert.Equal(1, player["fk"]!.Progress);
    });

    /// <summary>
    /// Builds two layers. "lifted" raises both the arm and the root, but the mask of its layer lets
    /// only the arm through.
    /// </summary>
    static AnimatorController Controller()
    {
        var still = new Clip("still");
        still.Bind("arm", "localPosition.x", Line((0, 10)));
        var lifted = new Clip("lifted");
        lifted.Bind("arm", "localPosition.y", Line((0, 4)));
        lifted.Bind("", "localPosition.y", Line((0, 4)));
        return new()
        {
            Layers =
            [
                new() { Name = "Base", States = [new("wave", Wave("wave", ClipWrap.Loop)), new("still", still)] },
                new() { Name = "Arms", Mask = ["arm"], States = [new("lifted", lifted)] },
            ],
        };
    }

    [Fact]
    public void A_paused_animator_leaves_manual_poses_alone() => Stage.Run(() =>
    {
        var (root, arm) = Figure();
        var animator = root.Add<Animator>();
        arm.LocalPosition = Vector3.One;
        Stage.Frames(2);
        // Without a controller, Play reports failure and leaves the pose alone.
        Assert.False(animator.Play("wave"));
        Assert.Equal(Vector3.One, arm.LocalPosition);

        animator.Controller = Controller();
        animator.Speed = 0;
        Stage.Frames(2);
        Assert.Equal(Vector3.One, arm.LocalPosition);
        Assert.True(animator.Play("wave", progress: 0.5f));
        // Play poses at once even at speed 0: x is half of 2, y comes from the second layer, and z
        // is bound by neither and stays 1.
        Assert.Equal(new(1, 4, 1), arm.LocalPosition);
        Assert.Equal(0, root.Transform.LocalPosition.Y);   // masked out
        arm.LocalPosition = Vector3.One;
        Stage.Frames(2);
        Assert.Equal((Vector3.One, 0.5f), (arm.LocalPosition, animator.Progress()));
        animator.Speed = 1;
        // The speed is back to 1, so now only Enabled keeps the animator from writing.
        animator.Enabled = false;
        Stage.Frames(2);
        Assert.Equal(Vector3.One, arm.LocalPosition);
        Assert.False(animator.Play("no such state"));
        Assert.False(animator.Play("wave", layer: 5));
    });

    [Fact]
    public void Progress_grows_across_loops_and_a_cross_fade_is_gradual() => Stage.Run(() =>
    {
        var (root, arm) = Figure();
        var animator = root.Add<Animator>(a => a.Controller = Controller());
        // About 3 seconds of a two-second clip: progress 1.5, with x near 1 in the second loop.
        Stage.Frames(180);
        Assert.InRange(animator.Progress(), 1.4f, 1.6f);
        Assert.InRange(arm.LocalPosition.X, 0.8f, 1.2f);
        Assert.True(animator.Fade("still", 0.5));
        var last = arm.LocalPosition.X;
        for (var i = 0; i < 29; i++)
        {
            Stage.Frames();
            // The fade lasts about 30 frames. In the first 29, x may never fall and must stay
            // short of 10, which rules out a jump.
            Assert.InRange(arm.LocalPosition.X, last, 9.99f);
            last = arm.LocalPosition.X;
        }
        Stage.Frames(3);
        Assert.Equal(10, arm.LocalPosition.X);
        Assert.Equal("still", animator.State()!.Name);
    });
}
