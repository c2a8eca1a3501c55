/*
 * Runs two sample scenes. In the first, a click moves a tag between cubes and the tagged cube
 * spins; in the second, a dictionary sample reports its lookup to the log, where the test reads
 * it.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Tovix3.DataTypes;
using VuVOD;
using VuVOD.Test;
using Xunit;

namespace Tovix.Tests;

public sealed class SampleTests : EngineTest
{
    [Fact]
    public void A_click_moves_the_tag_and_only_tagged_cubes_spin() => Run(() =>
    {
        var lab = Lab.Open("entities");
        Frames(3);
        var blue = lab.Transform.Child("testCube")!;
        var white = lab.Transform.Child("testCube1")!;
        Assert.Equal(0.1f, lab.Transform.Child("flatCube")!.LocalScale.Y);
        Click(white.Position);
        Assert.Equal(white, Ring.Get.GetGoEntity<TestHitTag>()?.Transform);
        // Blue has not turned at all so far, because it has not carried the tag.
        Assert.Equal(Quaternion.Identity, blue.Rotation);
        Click(blue.Position);
        // A click that misses must leave the tag where it is, on the blue cube.
        Click(new(0, 2.5f, -1));   // hits nothing
        Assert.Equal(blue, Assert.Single(Ring.Get.GetGoEntities<TestHitTag>()).Transform);
        var stopped = white.Rotation;
        var turning = blue.Rotation;
        Frames(10);
        Assert.Equal(stopped, white.Rotation);
        // Ten frames turn the tagged cube by 1 in total, while the white one, which lost the tag,
        // stands still.
        Assert.Equal(1, Maths.Angle(turning, blue.Rotation), 0.05f);

        static void Click(Vector3 position)
        {
            // Clicks go through screen input, so the world position is projected to a pixel first.
            // The frames afterwards let the tag move and the cube start turning.
            var pixel = LayerCom.Get.mainCamera.ToPixel(position);
            Ui.Tap(new(pixel.X, pixel.Y));
            Frames(30);
        }
    });

    [Fact]
    public void In_an_empty_dictionary_the_new_entry_is_also_the_first() => Run(() =>
    {
        new SceneObject().Add<TestInspectableDictionary>();
        Frames();
        // The sample is judged by its log line, so the wording of that message is part of the
        // test.
        Assert.Contains(Log.Recent, line => line.Text == "Dictionary TryGetValue with key: TestEntry2, was found with value: 3.");
    });
}
