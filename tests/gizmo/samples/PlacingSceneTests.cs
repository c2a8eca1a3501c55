/*
 * Drives a placing scene with a simulated pointer and keys, and checks where its props end up.
 * Each test gives its body to Run together with PlacingScene.Build, finds objects by name and
 * turns world points into pixels, so that a drag starts on the crate and ends over a known spot.
 * The last test only hovers, to check that resting frames allocate nothing.
 */
using System.Numerics;
using Tovix.Platform;
using Xunit;

namespace Zarn.Tests;

public sealed class PlacingSceneTests : BenchTest
{
    static Transform Crate => Named("Crate");

    [Theory]
    [InlineData("Ramp", 0, 0.5f, 0)]
    [InlineData("Globe", -0.2f, 0.3f, -0.346f)]
    [InlineData("Hills", 4.5f, 0.3f, 1.5f)]
    public void A_dragged_prop_lies_flat_on_the_surface_under_the_pointer(string surface, float x, float y, float z) => Run(() =>
    {
        var pixel = PixelOf(Named(surface).ToWorld(new(x, y, z)));
        Assert.True(Physics.Ray(Camera.RayAt(pixel), out var hit));
        Drag(PixelOf(Crate.Position), pixel);
        Assert.InRange(Maths.Angle(hit.Normal, Crate.Up), 0, 6);
        // Half a unit below the centre is the middle of the underside. The angle alone would also
        // accept a crate that floats or is sunk in.
        Assert.InRange(Vector3.Distance(hit.Point, Crate.ToWorld(new(0, -0.5f, 0))), 0, 0.3f);
    }, PlacingScene.Build);

    [Fact]
    public void With_Ctrl_a_prop_ends_flush_against_its_neighbour() => Run(() =>
    {
        var beside = Named("Block").Position - Vector3.UnitX;
        KeyDown(Key.LeftCtrl);
        // The drop point is off by 0.2 in X and 0.1 in Z, so without snapping the crate would fail
        // the check to 3 decimals.
        Drag(PixelOf(Crate.Position), PixelOf(beside + new Vector3(-0.2f, -0.5f, -0.1f)));
        Assert.Equal(0, Vector3.Distance(beside, Crate.Position), 3);
    }, PlacingScene.Build);

    [Fact]
    public void The_keys_line_up_and_spawn() => Run(() =>
    {
        TapKeys(Key.L);
        Assert.Equal(Crate.Position.Z, Named("Table").Position.Z, 3);
        Bench.LookFrom(new(2.5f, 8, -4), Named("Block").ToWorld(new(0, 0.5f, 0)));
        Frames();
        TapKeys(Key.N);
        Assert.Equal(0, Vector3.Distance(Named("Block").Position + Vector3.UnitY, Named("Crate0").Position), 3);
    }, PlacingScene.Build);

    [Fact]
    public void Resting_on_a_prop_allocates_nothing() => Run(() =>
    {
        MoveTo(PixelOf(Crate.Position));
        AssertFramesAllocateNothing();
    }, PlacingScene.Build);

    static Transform Named(string name) => SceneObject.Find(name)!.Transform;
}
