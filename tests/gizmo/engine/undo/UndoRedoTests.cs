/*
 * Checks the undo service together with the actions that feed it. An action's Execute records it
 * with the service, after which Undo and Redo walk through the recorded steps. Objects made by an
 * undone action are only deactivated, and they are destroyed once that action can no longer be
 * redone.
 */
using System.Numerics;
using Tovix.Platform;
using Xunit;

namespace Zarn.Tests;

public class UndoRedoTests : GizmoTest
{
    static ZarnUndoRedo Undo => ZarnUndoRedo.Get!;

    [Fact]
    public void Duplicates_keep_parent_and_layer_and_go_once_they_cannot_be_redone() => Run(() =>
    {
        var parent = AddCube();
        var original = AddCube(new(1, 2, 3));
        original.SetParent(parent);
        original.Object.Layer = 7;
        var child = new SceneObject("child", original);
        // The child comes along with its parent's copy, so listing both must still yield a single
        // clone.
        var action = new DuplicateObjectsAction([child, original.Object]);
        action.Execute();
        var clone = Assert.Single(action.DuplicateResult);
        Assert.Equal((parent, 7, original.Position), (clone.Transform.Parent, clone.Layer, clone.Transform.Position));

        Undo.Undo();
        Assert.False(clone.Active);
        Undo.Redo();
        Assert.True(clone.Active);
        Undo.Undo();
        // Recording a new action discards what could be redone, and the undone clone goes with it.
        Spawn();
        Assert.False(clone.Alive());
    });

    [Fact]
    public void The_limit_drops_the_oldest_action_but_not_its_objects() => Run(() =>
    {
        Undo.ActionLimit = 2;
        SceneObject[] spawned = [Spawn(), Spawn(), Spawn()];
        // Five calls exceed the two recorded steps, and the surplus ones must do nothing. The
        // first spawn was pushed out by the third, so it stays active.
        for (var i = 0; i < 5; i++) Undo.Undo();
        Assert.Equal([true, false, false], spawned.Select(item => item.ActiveInScene));
        // The limit is raised to 1, and setting it also drops both undone spawns, whose objects
        // are destroyed. The first object survives because its action was still in effect when
        // dropped.
        Undo.ActionLimit = 0;
        Assert.Equal(1, Undo.ActionLimit);
        Assert.Equal([true, false, false], spawned.Select(item => item.Alive()));
    });

    [Fact]
    public void Gizmo_poses_can_be_undone_unless_the_service_is_off() => Run(() =>
    {
        var gizmo = Engine.CreateGizmo();
        // Has to be taken before the writes below: the action changes nothing when executed and
        // relies on the two snapshots.
        var before = LocalGizmoTransformSnapshot.GetSnapshotCollection([gizmo]);
        gizmo.Transform.Position3D = Vector3.One;
        gizmo.Transform.Rotation2DDegrees = 40;
        new PostGizmoTransformsChangedAction(before, LocalGizmoTransformSnapshot.GetSnapshotCollection([gizmo])).Execute();
        Undo.Undo();
        Undo.SetEnabled(false);
        Undo.Redo();
        Assert.Equal((Vector3.Zero, 0f), (gizmo.Transform.Position3D, gizmo.Transform.Rotation2DDegrees));
        Undo.SetEnabled(true);
        Undo.Redo();
        Assert.Equal(40, gizmo.Transform.Rotation2DDegrees, 1e-3f);
    });

    static SceneObject Spawn()
    {
        var item = new SceneObject();
        new PostObjectSpawnAction([item]).Execute();
        return item;
    }
}
