using System.Numerics;
using Tovix.Platform;
using Tovix3;
using VuVOD;
using Xunit;

namespace Tovix.Tests;

public sealed class NewObjectInViewTests : ViewTest
{
    static readonly Rect FreeArea = new(15, 60, 290, 125);   // as with four rows open at the bottom

    static new void Run(Action test) => ViewTest.Run(() =>
    {
        var original = Framing.FreeArea;
        Framing.FreeArea = static () => FreeArea;
        try { test(); }
        finally { Framing.FreeArea = original; }
    });

    static void AssertClearOfTheBars(Vector3 point)
    {
        var pixel = LayerCom.Get.mainCamera.ToPixel(point);
        Assert.True(pixel.Z > 0 && FreeArea.Contains(pixel.AsVector2()), $"{point} is at {pixel}");
    }

    [Theory]
    [InlineData(3), InlineData(0.5f)]
    public void New_figures_do_not_push_the_earlier_ones_out_of_view(float eyeHeight) => Run(() =>
    {
        CameraCom.Get.AlignViewToTran2(Maths.Look(new(0, 1 - eyeHeight, -6), Vector3.UnitY), new(0, eyeHeight, 6));
        for (var i = 0; i < 3; i++)
        {
            Send(Method.AddActor, new AddActor { Id = "mira", Path = "ch/movable/mira" });
            Frames(40);
        }
        Assert.True(ViewTransform.Position.Y > 0, "the camera is under the ground");
        foreach (var figure in Ring.Get.GetGoEntities<ArchiveActor>())
            foreach (var offset in (Vector3[])[Vector3.Zero, new(0.7f, 1.7f, 0), new(-0.7f, 1.7f, 0)])
                AssertClearOfTheBars(figure.Transform.Position + offset);
    });

    [Theory]
    [InlineData(0, false), InlineData(12, true)]
    public void The_view_moves_for_a_new_prop_only_if_it_would_be_out_of_sight(int zoomNotches, bool moves) => Run(() =>
    {
        Wheel(zoomNotches);
        Frames(90);
        var before = ViewTransform.Position;
        Send(Method.AddProp, new AddProp { Id = "ball", Path = "pro/ball" });
        Frames(40);
        AssertClearOfTheBars(Ring.Get.GetGoEntity<ArchiveProp>()!.Transform.Position);
        Assert.Equal(moves, ViewTransform.Position != before);
    });
}
