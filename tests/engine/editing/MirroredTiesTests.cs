/*
 * Checks that props held by a figure keep their place in relation to it when the figure is
 * mirrored or scaled, also after a reload or an undo. Places are measured in the space of the
 * figure or its hand, so that where the figure stands does not matter. After a reload the nodes
 * are fetched again, and the local functions then read the new ones through the captured
 * variables.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

public class MirroredTiesTests : FigureTest
{
    // Each prop is compared with its mirror image: no part of it may be far from the place where the image has one.
    [Theory]
    [InlineData("throwing"), InlineData("drinking"), InlineData("playingGuitar"), InlineData("reading"), InlineData("writing")]
    [InlineData("carrying")]
    public void What_a_pose_holds_changes_sides_with_it(string pose) => Run(() =>
    {
        OpenLibrary();
        var mira = AddActor(at: new(1, 0, 2));
        mira.Transform.Euler = new(0, 70, 0);
        Play(pose, actors: mira);
        // Single also demands that the pose brings exactly one prop.
        var prop = All<ArchiveProp>().Single();
        var before = Points();
        Select(mira);
        mira.rig.MirrorFullbody();
        ReportEdit();
        // In the figure's own space a mirror image is the same point with X negated. Mirroring a
        // second time must therefore give the first points again.
        AssertNear(before.ConvertAll(static p => p with { X = -p.X }), Points());
        SaveAndReload();
        (mira, prop) = (All<ArchiveActor>().Single(), All<ArchiveProp>().Single());
        AssertNear(before.ConvertAll(static p => p with { X = -p.X }), Points());
        mira.rig.MirrorFullbody();
        Frames();
        AssertNear(before, Points());

        // Every seventh vertex of each mesh is enough to compare shapes and keeps the pairwise
        // search small.
        List<Vector3> Points() =>
        [
            .. from renderer in prop.Object.AllBelow<MeshRenderer>()
               from point in renderer.Mesh!.Positions.Where(static (_, i) => i % 7 == 0)
               select mira.rig.Transform.ToLocal(renderer.Transform.ToWorld(point)),
        ];
    });

    [Fact]
    public void A_spear_stays_in_the_hand_of_a_figure_that_is_scaled() => Run(() =>
    {
        OpenLibrary();
        var mira = AddActor();
        var spear = AddProp("pro/handheld/spear");
        AttachTo(spear, mira, BonePath.RightHand);
        var grip = Grip();
        mira.Transform.LocalScale = new(1, 0.5f, 1);
        ReportEdit();
        Near(grip, Grip());
        SaveAndReload();
        (mira, spear) = (All<ArchiveActor>().Single(), All<ArchiveProp>().Single());
        Frames();
        Near(grip, Grip());
        mira.Transform.LocalScale = new(2);
        ReportEdit();
        Near(grip, Grip());
        Undo();
        // The undo takes back only the second scaling, from 2 to the earlier (1, 0.5, 1).
        Assert.Equal(0.5f, mira.Transform.LocalScale.Y);
        Near(grip, Grip());

        // The part is searched among hidden ones too, and its place is expressed in the space of
        // the hand bone.
        Vector3 Grip() => Bone(mira, BonePath.RightHand).ToLocal(
            spear.Object.AllBelow<Transform>(hidden: true).First(static part => part.Object.Name == "handhold").Position);
    });

    /// <summary>
    /// Takes the nearest actual point for each expected one and judges by the worst of these
    /// distances. The order of the points doesn't matter, but an empty list makes Max or Min throw.
    /// </summary>
    static void AssertNear(List<Vector3> expected, List<Vector3> actual)
    {
        var worst = expected.Max(point => actual.Min(other => Vector3.Distance(point, other)));
        Assert.True(worst < 0.05f, $"off by {worst} m");
    }
}
