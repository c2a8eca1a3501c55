/*
 * Plays through the tutorial and demo scenes as a user would, with clicks, drags and keys, and
 * checks the selected cubes and the gizmo that acts on them. Open builds one tutorial in a 640 by
 * 400 window, Click selects a cube by name, and WorkGizmo is looked up anew at each use, so it
 * follows a change of tool. Held keys and buttons carry over from step to step, so the order of
 * input within a test matters.
 */
using System.Numerics;
using Tovix.Platform;
using Xunit;

namespace Zarn.Tests;

public class TutorialTests : GizmoTest
{
    static GizmoTutorial Tutorial => Bench.Get<GizmoTutorial>()!;
    static Gizmo WorkGizmo => Tutorial.WorkGizmo.Gizmo;

    [Fact]
    public void A_clicked_cube_is_moved_turned_and_put_back() => Open<Tut_1_Enabling_and_Disabling_Gizmos>(() =>
    {
        var cube = Click("GreenCube");
        var start = cube.Position;
        var grabbed = Grab(WorkGizmo, GizmoHandleId.PXCap, new Vector3(6.2f, 0, 0));
        // Moves the pointer to where the grabbed point would be after 1.3 units along X, so the
        // cube must follow by the same distance.
        MoveTo(PixelOf(grabbed + new Vector3(1.3f, 0, 0)));
        TapKeys(Key.LeftCtrl, Key.Z);   // not during a drag
        Release();
        AssertNear(start + new Vector3(1.3f, 0, 0), cube.Position);

        TapKeys(Key.E);
        // Ctrl stays down until the end of the test. It applies to the turn, which must end at 30
        // degrees, and makes the later Z and Y taps undo and redo.
        KeyDown(Key.LeftCtrl);
        Grab(WorkGizmo, GizmoHandleId.YRotationSlider, new Vector3(3.9f, 0, -5.2f));
        MoveTo(Input.Pointer - new Vector2(85, 0));
        Release();
        AssertNear(Maths.AngleAxis(30, Vector3.UnitY), cube.Rotation);

        TapKeys(Key.Z);
        TapKeys(Key.Z);
        // The first undo takes back the turn and the second the move. The comparison is exact,
        // because undo has to restore the old values and not merely come close.
        Assert.Equal((start, Quaternion.Identity, start), (cube.Position, cube.Rotation, WorkGizmo.Transform.Position3D));
        TapKeys(Key.Y);
        AssertNear(start + new Vector3(1.3f, 0, 0), WorkGizmo.Transform.Position3D);
        Tap(new(20, 20));
        Assert.False(WorkGizmo.IsEnabled);
    });

    [Fact]
    public void Ctrl_adds_to_the_selection_and_the_keys_choose_space_and_pivot() => Open<Tut_4_Mesh_and_Center_Pivots>(() =>
    {
        var red = Click("RedCube");
        KeyDown(Key.LeftCtrl);
        var yellow = Click("YellowCube");
        // A tap on empty space with Ctrl held must keep the selection: the gizmo still has to sit
        // midway between the two cubes, near X = 0.
        Tap(new(20, 20));
        KeyUp(Key.LeftCtrl);
        Assert.InRange(WorkGizmo.Transform.Position3D.X, -0.2f, 0.2f);

        TapKeys(Key.L, Key.P, Key.T);
        Assert.NotNull(WorkGizmo.UniversalGizmo);
        // With the mesh pivot the gizmo sits on the cube clicked last.
        AssertNear(yellow.Position, WorkGizmo.Transform.Position3D);
        AssertNear(yellow.Rotation, WorkGizmo.Transform.Rotation3D);
        Assert.Equal(["Transform Space: Local", "Transform Pivot: ObjectMeshPivot"], SceneObject.All<Label>().Select(label => label.Text));

        TapKeys(Key.R);
        KeyDown(Key.LeftCtrl);
        // Ctrl on a selected cube removes it, which leaves red as the pivot. The tap is 14 pixels
        // off the centre in both directions, because the gizmo itself is at the centre.
        Tap(PixelOf(yellow.Position) - new Vector2(14, 14));
        AssertNear(red.Position, WorkGizmo.Transform.Position3D);
    });

    [Fact]
    public void The_green_cube_has_its_hinge_on_the_left() => Open<Tut_5_CustomObjectLocalPivot>(() =>
    {
        var cube = Click("GreenCube");
        TapKeys(Key.E);
        // The hinge is half a unit to the left of the cube's centre.
        AssertNear(cube.Position - new Vector3(0.5f, 0, 0), WorkGizmo.Transform.Position3D);
    });

    [Fact]
    public void Cubes_turn_about_the_sphere() => Open<Tut_6_CustomWorldPivot>(() =>
    {
        Click("BlueCube");
        TapKeys(Key.E);
        AssertNear(SceneObject.Find("Sphere")!.Transform.Position, WorkGizmo.Transform.Position3D);
    });

    [Fact]
    public void The_demo_removes_and_recreates_its_move_gizmos() => Run(() =>
    {
        Assert.Equal(2, MoveGizmos());
        TapKeys(Key.Space);
        Assert.Equal(0, MoveGizmos());
        Press(MouseButton.Right);
        // While the right button is held, A belongs to the camera, so the gizmos must stay away.
        // Without the button the same key brings them back.
        TapKeys(Key.A);   // flies to the left
        Release(MouseButton.Right);
        Assert.Equal(0, MoveGizmos());
        KeyDown(Key.A);
        Frames(5);
        Assert.Equal(2, MoveGizmos());

        static int MoveGizmos() => Engine.Gizmos.Count(gizmo => gizmo.MoveGizmo != null);
    }, SampleScenes.BuildDemo);

    [Fact]
    public void Flying_upwards_does_not_choose_the_rotation_gizmo() => Open<Tut_1_Enabling_and_Disabling_Gizmos>(() =>
    {
        Press(MouseButton.Right);
        TapKeys(Key.E);
        Assert.Equal(GizmoTutorial.GizmoId.Move, Tutorial.WorkGizmoId);
    });

    [Theory]
    [InlineData(Key.None), InlineData(Key.V), InlineData(Key.LeftShift)]
    public void Resting_on_a_gizmo_of_the_demo_allocates_nothing(Key held) => Run(() =>
    {
        KeyDown(held);
        MoveTo(PixelOf(SceneObject.Find("Sphere")!.Transform.Position));
        AssertFramesAllocateNothing();
        // Proves that the pointer was on a gizmo; otherwise the allocation check would pass
        // without testing the hover.
        Assert.True(Engine.IsAnyGizmoHovered);
    }, SampleScenes.BuildDemo);

    [Fact]
    public void The_labels_allocate_nothing() => Open<Tut_4_Mesh_and_Center_Pivots>(AssertFramesAllocateNothing);

    /// <summary>
    /// The window gets its size before the scene is built, and both happen before the test body, so
    /// pixel distances in the bodies refer to 640 by 400.
    /// </summary>
    static void Open<T>(Action test) where T : GizmoSample, new() => Run(test, bench =>
    {
        Screen.Resize(640, 400);
        SampleScenes.BuildTutorial<T>(bench);
    });

    /// <summary>
    /// Taps the pixel of the object's centre, so nothing may cover it there. The transform is
    /// returned so that a test can follow the cube afterwards.
    /// </summary>
    static Transform Click(string name)
    {
        var target = SceneObject.Find(name)!.Transform;
        Tap(PixelOf(target.Position));
        return target;
    }
}
