/*
 * Checks requests that edit several selected nodes at once, and the mode in which a tap names a
 * binding target. The scenes are rows of plain cubes built in code and registered as props, so
 * known positions can be compared exactly. A test selects nodes, sends an edit and reads
 * transforms, tranInfo and, in some cases, the messages collected in Received. That list is
 * cleared just before the step whose messages are to be judged.
 */
using System.Numerics;
using Google.Protobuf;
using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using VuVOD;
using Xunit;
using Edits = Tovix3.EditCurSelectNodes.Types.OperType;

namespace Tovix.Tests;

/// <summary>Edits of the whole selection, and picking a binding target by tapping it.</summary>
public sealed class SelectionEditTests : ViewTest
{

    /// <summary>
    /// The prop node sits on the root and the visible, tappable cube on a child scaled to 0.4.
    /// Tests rely on this: they shift Children[0] to displace the model against its node, and look
    /// for the renderer and collider below the root.
    /// </summary>
    static ArchiveProp Cube(string name, Vector3 position)
    {
        var item = new SceneObject(name);
        item.Transform.Position = position;
        var node = item.Add<ArchiveProp>();
        var model = new SceneObject("model", item.Transform);
        model.Transform.LocalScale = new(0.4f);
        model.Add<MeshRenderer>(static renderer =>
        {
            renderer.Mesh = Shapes.Cube();
            renderer.Materials = [new("Lit")];
        });
        model.Add<BoxCollider>();
        AssetsCom.Get.CreateEntity(item, node, "test/cube", -1);
        return node;
    }

    /// <summary>
    /// Places the view 5 units in front of the row, so that all three cubes can be tapped. The view
    /// is set directly, and the input code's angles are then updated to match it.
    /// </summary>
    static (ArchiveProp a, ArchiveProp b, ArchiveProp c) AddThreeCubes()
    {
        ViewTransform.Position = new(0, 0, -5);
        ViewTransform.Rotation = Quaternion.Identity;
        InputCom.Get.UpdateCameraAngleData();
        var row = (Cube("a", new(-1, 0, 0)), Cube("b", Vector3.Zero), Cube("c", new(1, 0, 0)));
        Frames(2);
        return row;
    }

    static void Edit(Edits edit, bool isOn = false, float value = 0)
    {
        Send(Method.EditCurSelectNodes, new EditCurSelectNodes { OperType = edit, OptBool = isOn, OptValue = value });
        Frames(2);
    }

    [Fact]
    public void Reset_returns_selected_nodes_to_their_initial_placement() => Run(() =>
    {
        var (a, b, c) = AddThreeCubes();
        ObjSelectCom.Get.ClearAndAddSelectEntitys([a, b]);
        foreach (var node in (ArchiveBase[])[a, b, c])
        {
            // The index as depth gives each node a different place, so a mix-up between nodes
            // would show.
            node.Transform.Position = new(2, 3, node.index);
            node.Transform.Euler = new(0, 40, 0);
            node.Transform.LocalScale = new(3);
        }
        // The nodes were moved directly and not through the selection, so the root of the
        // selection is brought up to date before the edits.
        ObjSelectCom.Get.ResetRootPos();

        Edit(Edits.ResetRotate);
        Near(Vector3.Zero, a.Transform.Euler);
        // Resetting the rotation must leave the scale of 3 alone.
        Near(new(3), a.Transform.LocalScale);
        Received.Clear();
        Edit(Edits.ResetAll);
        Near(new(-1, 0, 0), a.Transform.Position);
        Near(Vector3.Zero, b.Transform.Position);
        Near(Vector3.One, b.Transform.LocalScale);
        // The third cube was not selected and must stay where the loop had put it.
        Near(new(2, 3, c.index), c.Transform.Position);
        // Two nodes were reset, but the change is reported in one message.
        Assert.Single(Received, static h => h.Main == Method.OnTransformChangeBy3D);
    });

    /// <summary>
    /// The null case stands for pasting copied properties, which goes through CopyObject and not
    /// through EditCurSelectNodes.
    /// </summary>
    [Theory]
    [InlineData(Edits.ResetAll), InlineData(Edits.ResetMove), InlineData(Edits.ResetAxis), InlineData(Edits.AlignX), InlineData(null)]
    public void Only_a_host_moves_locked_objects(Edits? edit) => Run(() =>
    {
        var (locked, lockedInLayer, free) = AddThreeCubes();
        var target = Cube("target", new(5, 0, 0));
        // A node can be locked by itself or through its display layer, and both must hold a person
        // back.
        locked.SetIsLock(true);
        lockedInLayer.tranInfo.IsLockInDisplayLayer = true;
        foreach (var node in (ArchiveBase[])[locked, lockedInLayer, free])
        {
            // Gives each edit something to do: AlignX has a target at X = 5, and the step up by 1
            // is there for the resets to take back.
            node.tranInfo.AlignIndex = target.index;
            node.Transform.Position += Vector3.UnitY;
        }
        Assert.Equal([false, false, true], Moved(SendByPerson));
        Assert.Equal([true, true, true], Moved(Send));

        // Tries the edit on each node alone and tells which ones changed place. The target's
        // properties are copied first, always as host, so that only the edit itself depends on the
        // sender.
        bool[] Moved(Action<Method, IMessage> send) => [.. new[] { locked, lockedInLayer, free }.Select(node =>
        {
            ObjSelectCom.Get.ClearAndAddSelectEntitys([target]);
            Send(Method.CopyObject, new CopyObject { OperType = CopyObject.Types.OperType.CopyProperty });
            Frames(2);
            ObjSelectCom.Get.ClearAndAddSelectEntitys([node]);
            // Moves the model away from its node, so that ResetAxis has an offset to remove.
            node.Transform.Children[0].LocalPosition = Vector3.UnitZ;
            var position = node.Transform.Position;
            var tips = new List<string>();
            using var listener = EventManager.AddEventListener(UIEvent.SHOW_TIPS, (tip, _) => tips.Add(tip));
            if (edit == null)
                send(Method.CopyObject, new CopyObject { OperType = CopyObject.Types.OperType.PasteProperty });
            else send(Method.EditCurSelectNodes, new EditCurSelectNodes { OperType = edit.Value });
            Frames(2);
            var hasMoved = node.Transform.Position != position;
            // A refused edit shows exactly one tip, and one that moves the node shows none.
            Assert.Equal(hasMoved ? 0 : 1, tips.Count);
            // Puts the node back, so that the host's round starts from the same place as the
            // person's.
            if (hasMoved) node.Transform.Position = position;
            return hasMoved;
        })];
    });

    [Fact]
    public void Toggles_apply_to_every_selected_node() => Run(() =>
    {
        var (a, b, c) = AddThreeCubes();
        ObjSelectCom.Get.ClearAndAddSelectEntitys([a, b]);
        Edit(Edits.SetIsUniformScale, isOn: true);
        Edit(Edits.SetCastShadow);
        Edit(Edits.SetLock, isOn: true);
        Edit(Edits.SetActive);
        foreach (var (node, isEdited) in ((ArchiveBase, bool)[])[(a, true), (b, true), (c, false)])
        {
            // Expected are (true, false, true, false) for the edited cubes and the exact opposite
            // for the third. Shadow and activity were sent without a flag, which switches them
            // off.
            Assert.Equal((isEdited, !isEdited, isEdited, !isEdited),
                (node.tranInfo.IsUniformScale, node.tranInfo.IsCastShadow, node.tranInfo.IsLock, node.tranInfo.Active));
            Assert.Equal(!isEdited, node.Object.Active);
            // The edited cubes are inactive by now, so the search has to include hidden parts.
            Assert.Equal(!isEdited, node.Object.Below<Renderer>(hidden: true)!.CastShadows);
            Assert.Equal(!isEdited, node.Object.Below<Collider>(hidden: true)!.Enabled);
        }

        // The second node is locked by its display layer, so locking stops before the third.
        ObjSelectCom.Get.ClearAndAddSelectEntitys([b]);
        // The layer is made from the selection, so it holds only the second cube.
        Send(Method.DisplayLayerOperation, new DisplayLayerOperation { OperType = DisplayLayerOperation.Types.OperType.CreateSelected });
        Frames();
        Assert.Single(DisplayLayerCom.Get.GetData()).IsLock = true;
        ObjSelectCom.Get.ClearAndAddSelectEntitys([a, b, c]);
        Edit(Edits.SetLock);
        Assert.False(a.tranInfo.IsLock || b.tranInfo.IsLock);
        Edit(Edits.SetLock, isOn: true);
        // The order of selection matters: the first is locked, the second stops the run, and the
        // third is never reached.
        Assert.Equal((true, false, false), (a.tranInfo.IsLock, b.tranInfo.IsLock, c.tranInfo.IsLock));
    });

    [Fact]
    public void Selected_nodes_align_to_their_bound_target() => Run(() =>
    {
        var (a, b, c) = AddThreeCubes();
        c.Transform.Position = new(4, 5, 6);
        c.Transform.Euler = new(0, 70, 0);
        ObjSelectCom.Get.ClearAndAddSelectEntitys([a, b]);
        Edit(Edits.AlignY);
        Near(new(-1, 0, 0), a.Transform.Position);   // no align target is set yet
        Edit(Edits.BindAlign, value: c.index);
        Edit(Edits.AlignY);
        Edit(Edits.AlignRotate);
        // Only the height is taken over, so (-1, 0, 0) becomes (-1, 5, 0). The turn by 70 degrees
        // comes from the separate AlignRotate.
        Near(new(-1, 5, 0), a.Transform.Position);
        Near(new(0, 5, 0), b.Transform.Position);
        Near(new(0, 70, 0), b.Transform.Euler);
        // Unbinding sets the target index to -1, after which AlignX must do nothing. Binding to -1
        // further down has the same effect on the index.
        Send(Method.BindObject, new BindObject { OperType = BindObject.Types.OperType.UnBind });
        Edit(Edits.AlignX);
        Near(new(-1, 5, 0), a.Transform.Position);
        Assert.Equal(-1, a.tranInfo.AlignIndex);
        Edit(Edits.BindAlign, value: c.index);
        Edit(Edits.BindAlign, value: -1);
        Assert.Equal(-1, a.tranInfo.AlignIndex);
    });

    [Fact]
    public void A_node_can_be_bound_to_its_own_child() => Run(() =>
    {
        // Announces the error that the lookup of node 9999 logs at the end of the test.
        LoggedErrors.Expect("There is no node");
        var (a, b, c) = AddThreeCubes();
        a.Transform.Euler = new(0, 30, 0);
        b.Transform.SetParent(a.Transform);
        ObjSelectCom.Get.ClearAndAddSelectEntitys([c, a]);
        Edit(Edits.BindParent, value: b.index);
        // The child must first be released from its old parent, or the two would hang on each
        // other. It becomes a root, and both selected nodes then go below it without a change of
        // place.
        Assert.Null(b.Transform.Parent);
        Assert.Equal((b.Transform, b.Transform), (a.Transform.Parent, c.Transform.Parent));
        Near(new(-1, 0, 0), a.Transform.Position);
        Near(new(0, 30, 0), a.Transform.Euler);
        Near(new(1, 0, 0), c.Transform.Position);

        // Binding to itself or to an unknown node is ignored.
        ObjSelectCom.Get.ClearAndAddSelectEntitys([b]);
        Edit(Edits.BindParent, value: b.index);
        Edit(Edits.BindParent, value: 9999);
        Assert.Null(b.Transform.Parent);
    });

    [Fact]
    public void The_tap_that_chooses_a_target_does_not_select_it() => Run(() =>
    {
        var (a, b, _) = AddThreeCubes();
        InputCom.Get.SelectTargetObject(a.Get<GoEntity>()!, startOpt: true, isSendSelectEvt: true);
        var found = new List<BindObject>();
        Action<BindObject> listener = found.Add;
        EventManager.AddEventListener(UIEvent.ON_3D_FIND_OBJ_RESULT, listener);
        try
        {
            Send(Method.BindObject, new BindObject { OperType = BindObject.Types.OperType.StartBindEntity });
            Frames();
            // Starts the list afresh, so that the check for selection messages covers only the
            // taps made in binding mode.
            Received.Clear();
            Click(a);   // the selected node cannot be its own target
            Assert.Empty(found);
            Click(b);
            var result = Assert.Single(found);
            Assert.Equal((b.index, "b", "test/cube", ""), (result.BindIndex, result.BindName, result.BindId, result.BindPath));
            // The same result goes to listeners inside the program and out as a message.
            Assert.Equal(result, WaitFor<BindObject>(Method.BindObject));
            Assert.DoesNotContain(Received, static h => h.Main is Method.SelectObject or Method.OnSelectChangeBy3D);
            Assert.True(ObjSelectCom.Get.IsSelect(a.Transform));

            Send(Method.BindObject, new BindObject { OperType = BindObject.Types.OperType.EndBind });
            Frames();
            // After EndBind the same tap selects again, and the list of found targets doesn't
            // grow.
            Click(b);
            Assert.Single(found);
            Assert.True(ObjSelectCom.Get.IsSelect(b.Transform));
        }
        finally
        {
            // The listener and the input mode are shared state, so they are restored even when a
            // check fails.
            EventManager.RemoveEventListener(UIEvent.ON_3D_FIND_OBJ_RESULT, listener);
            InputCom.Get.inputMode = InputMode.Standard;
        }

        // Projects the node's world position to a pixel and taps there, then waits 30 frames so
        // that the tap is dealt with before the next one.
        static void Click(ArchiveBase node)
        {
            var position = LayerCom.Get.mainCamera.ToPixel(node.Transform.Position);
            Tap(new(position.X, position.Y));
            Frames(30);
        }
    });
}
