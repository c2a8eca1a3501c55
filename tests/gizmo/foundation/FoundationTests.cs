/*
 * Checks small building blocks separately: the scene singleton lookup, the serializable
 * dictionary, hover priorities and color fades. Tests that need scene objects run inside
 * Stage.Run, the others on plain instances.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Xunit;

namespace Zarn.Tests;

public class FoundationTests
{
    [Fact]
    public void A_scene_singleton_is_found_only_while_it_is_unambiguous() => Stage.Run(() =>
    {
        Assert.Null(ZarnUndoRedo.Get);
        var first = new SceneObject().Add<ZarnUndoRedo>();
        Assert.Same(first, ZarnUndoRedo.Get);
        var second = new SceneObject().Add<ZarnUndoRedo>();
        var third = new SceneObject().Add<ZarnUndoRedo>();
        // An instance once found is kept while it lives, even with rivals. After it is destroyed a
        // new lookup succeeds only if exactly one candidate is left.
        Assert.Same(first, ZarnUndoRedo.Get);
        first.Destroy();
        Assert.Null(ZarnUndoRedo.Get);
        second.Destroy();
        Assert.Same(third, ZarnUndoRedo.Get);
    });

    [Fact]
    public void A_serializable_dictionary_is_copied_without_its_destroyed_keys() => Stage.Run(() =>
    {
        var holder = new SceneObject().Add<Holder>();
        var gone = new SceneObject();
        holder.Numbers.Add(gone, 1);
        holder.Numbers.Add(holder.Object, 2);
        gone.Destroy();
        var copy = holder.Object.Copy();
        // The key that pointed at the copied object must point at the copy. The destroyed key is
        // gone from the copy and, as the next check shows, from the source as well.
        Assert.Equal(new() { [copy] = 2 }, copy.Get<Holder>()!.Numbers.Dictionary);
        Assert.Equal(new() { [holder.Object] = 2 }, holder.Numbers.Dictionary);
    });

    [Fact]
    public void Priorities_do_not_wrap_around()
    {
        var top = new Priority { Value = Priority.Highest };
        var other = new Priority();
        Assert.True(top > other);
        // There is nothing above Highest, so the value must stop there and end up equal.
        other.MakeHigherThan(top);
        Assert.True(other == top);
    }

    /// <summary>
    /// With 0.2 seconds, two updates of 0.1 take alpha from 1 to 0.5 and then 0. With a duration of
    /// zero the first update must land on the target at once.
    /// </summary>
    [Theory]
    [InlineData(0.2f, 2)]
    [InlineData(0, 1)]
    public void A_fade_ends_once_on_its_target_color(float seconds, int steps)
    {
        var color = new ColorRef();
        var fade = new ColorTransition(color) { FadeOutColor = Vector4.Zero, DurationInSeconds = seconds };
        var ends = 0;
        fade.TransitionEnd += _ => ends++;
        fade.BeginFadeOut(startFromCurrentColor: true);
        for (var step = 1; step <= steps; step++)
        {
            fade.Update(0.1f);
            Assert.Equal(1 - (float)step / steps, color.Value.W, 1e-5f);
        }
        // The fade is already at its target, so whether the last Update or this call completes it,
        // the event may be raised only once.
        fade.End();
        Assert.Equal((1, ColorTransition.State.CompleteFadeOut), (ends, fade.TransitionState));
    }

    sealed class Holder : Component
    {
        [Template] public SerializableDictionary<SceneObject, int> Numbers { get; set; } = new();
    }
}
