/*
 * Runs edit requests against a small scene and checks that undo history holds one step for a
 * request that changed it and none for a request that did not. Operations builds the requests
 * lazily, taking enum values from the protocol, and the theory sends them in turn against one
 * shared scene. AssertIsOneStepOrNone puts a known move before each request and finally undoes it,
 * so the next request starts from the state the last one found. Because of that, a request whose
 * undo is incomplete fails at its own label instead of disturbing later ones.
 */
using System.Numerics;
using Google.Protobuf;
using Google.Protobuf.WellKnownTypes;
using Tovix.Platform;
using Tovix3;
using Tovix3.Tools;
using Xunit;
using AnimationEdit = Tovix3.PropAnimationOperation.Types.OperType;
using CameraEdit = Tovix3.EditCameraNode.Types.OperType;
using ChannelEdit = Tovix3.EditChannelBoxNode.Types.OperType;
using ConstraintEdit = Tovix3.EditConstraintNode.Types.OperType;
using EffectKind = Tovix3.EditCameraPostEffects.Types.MsgType;
using Enum = System.Enum;
using HandleEdit = Tovix3.IKFKOperation.Types.OperType;
using LayerEdit = Tovix3.DisplayLayerOperation.Types.OperType;
using NodeEdit = Tovix3.EditCurSelectNodes.Types.OperType;

namespace Tovix.Tests;

public sealed partial class EditHistoryTests
{
    /// <summary>Quick sets and switches are saved, but belong to the panels: undo leaves them alone.</summary>
    static readonly HandleEdit[] panelEdits =
    [
        HandleEdit.QuickDisplay, HandleEdit.SaveDisplay, HandleEdit.DeleteDisplay, HandleEdit.SaveSelection, HandleEdit.QuickSelect,
        HandleEdit.DeleteSelection, HandleEdit.IkmainSwitch, HandleEdit.FkmainSwitch, HandleEdit.MultiSelect,
    ];

    /// <summary>All operations that edit what is selected or named. They come from the protocol, so new ones are covered.</summary>
    static IEnumerable<(string Name, Method Method, IMessage Request)> Operations(ArchiveBase target, ArchiveBase other, int layer)
    {
        // Both values are tried because setting a switch to the state it already has changes
        // nothing. Whichever state the scene starts in, one of the two passes can differ from it.
        foreach (var isOn in (bool[])[true, false])
        {
            // OptValue carries the index of the other object here, while the channel edits below
            // put a plain number, 30, in their field of the same name.
            foreach (var edit in Enum.GetValues<NodeEdit>())
                yield return ($"{edit}", Method.EditCurSelectNodes,
                    new EditCurSelectNodes { OperType = edit, OptBool = isOn, OptValue = other.index });
            foreach (var edit in Enum.GetValues<ChannelEdit>())
                yield return ($"{edit}", Method.EditChannelBoxNode,
                    new EditChannelBoxNode { OperType = edit, CAxis = ChannelAxis.RotateY, OptBool = isOn, OptValue = 30 });
            foreach (var edit in Enum.GetValues<LayerEdit>())
                yield return ($"{edit}", Method.DisplayLayerOperation,
                    new DisplayLayerOperation { OperType = edit, LayerID = layer, IsOn = isOn });
            // Except removes the panel edits, so a value newly added to the protocol enum is
            // tested unless it is listed there.
            foreach (var edit in Enum.GetValues<HandleEdit>().Except(panelEdits))
                yield return ($"{edit}", Method.Ikfkoperation,
                    new IKFKOperation { OperType = edit, Ikfkname = "ikLeftHand", OptBool = isOn, OptFloat = 2 });
            foreach (var edit in Enum.GetValues<CameraEdit>())
                yield return ($"{edit}", Method.EditCameraNode, new EditCameraNode
                {
                    OperType = edit,
                    CameraIndex = 1,
                    OptBool = isOn,
                    OptValue = 33,
                    OptStr = edit == CameraEdit.SetFilter ? "Retro/tape" : "",
                    OptColor = new() { R = 200, A = 255 },
                });
            foreach (var edit in Enum.GetValues<ConstraintEdit>())
                yield return ($"{edit}", Method.EditConstraintNode, Constrain(edit, target, other, weight: 30, isOn));
            foreach (var edit in Enum.GetValues<AnimationEdit>())
                yield return ($"{edit}", Method.PropAnimationOperation,
                    new PropAnimationOperation { OperTpye = edit, Index = target.index, IsPlaying = isOn, Progress = 0.4f });
        }
        // Effects sit outside the isOn loop because their on state travels inside the packed
        // message, which is sent only as true.
        foreach (var effect in Enum.GetValues<EffectKind>())
        {
            // The enum value's name doubles as the message name under tovix3. A value with no
            // registered message of that name is skipped, so it gets no test. For the rest,
            // ParseJson rejects unknown fields by default, so an effect message without isOn would
            // throw here.
            if (MessageTypes.Registry.Find($"tovix3.{effect}") is not { } type) continue;
            yield return ($"{effect}", Method.EditCameraPostEffects, new EditCameraPostEffects
            {
                OperTpye = EditCameraPostEffects.Types.OperType.SetData,
                CameraIndex = 1,
                MType = effect,
                Msg = Any.Pack(type.Parser.ParseJson("{\"isOn\":true}")),
            });
        }
        foreach (var edit in Enum.GetValues<CopyObject.Types.OperType>())
            yield return ($"{edit}", Method.CopyObject, new CopyObject { OperType = edit });
        foreach (var edit in Enum.GetValues<ViewOperation.Types.Operation>())
            yield return ($"{edit}", Method.ViewOperation, new ViewOperation { Operation = edit });
        foreach (var mode in Enum.GetValues<SetBoneShowMode.Types.BoneShowMode>())
            yield return ($"{mode}", Method.SetBoneShowMode, new SetBoneShowMode { Mode = mode });
        yield return ("", Method.SwitchDisplay, new SwitchDisplay { OperType = SwitchDisplay.Types.OperType.SetData, DisType = 1 << 9 });
        yield return ("", Method.BindObject, new BindObject { OperType = BindObject.Types.OperType.UnBind });
        yield return ("", Method.SetConstraintInfo, new SetConstraintInfo { Info = new() { TargetIndex = target.index } });
        yield return ("", Method.CopyCamera, new CopyCamera { CameraIndex = 1 });
        // First throws when there is no light, so the scene must contain one before the sequence
        // is enumerated.
        yield return ("", Method.CopyLight, new CopyLight { LightIndex = All<ArchiveLight>().First().index });
        yield return ("", Method.SetCameraHollowOutMask, new CameraHollowOutMask { Index = 1, W = 50, H = 40, IsOn = true, Opacity = 1 });
        yield return ("", Method.EditGroup, new EditGroup { OperType = EditGroup.Types.OperType.CreateByNull });
        yield return ("", Method.DelObject, new DelObject());
    }

    /// <summary>
    /// The weight and the on state are written twice, at the top level and inside Node, so the
    /// request says the same thing wherever an edit reads them. TargetIndex is the constrained
    /// object, and the slider's CstIndex is the source it follows.
    /// </summary>
    static EditConstraintNode Constrain(ConstraintEdit edit, ArchiveBase target, ArchiveBase source, int weight, bool isOn) => new()
    {
        OperType = edit,
        TargetIndex = target.index,
        CstType = ConstraintType.CstAim,
        OptBool = isOn,
        OptValue = weight,
        Node = new()
        {
            CstType = ConstraintType.CstAim,
            IsOn = isOn,
            Sliders = { new ConstraintSlider { CstIndex = source.index, Value = weight } },
        },
    };

    [Theory]
    [InlineData("figure"), InlineData("windmill"), InlineData("c_1")]
    public void Each_operation_that_changes_the_scene_is_one_step_and_others_are_none(string name) => Run(() =>
    {
        AddActor(at: new(1, 0, 1)).Object.Name = "figure";
        var (mill, ball) = (AddProp("pro/windmill"), AddProp("pro/ball", new(1, 0, 0)));
        mill.Object.Name = "windmill";
        Send(Method.CreateLight, new CreateLight());
        // The weight starts at 100 while the tested requests send 30, so a weight edit aimed at
        // the windmill has a real difference to make.
        Send(Method.EditConstraintNode, Constrain(ConstraintEdit.AddSlider, mill, ball, weight: 100, isOn: true));
        // The layer is created from the selection, so this must come first. Single below then
        // relies on there being exactly one layer.
        Select(mill);
        Send(Method.DisplayLayerOperation, new DisplayLayerOperation { OperType = LayerEdit.CreateSelected });
        Frames(5);
        Drawing.CapturesOnly = true;   // drawing would take most of the time
        try
        {
            // ToArray builds the full list before the first request is sent, so lookups such as
            // the first light are made on the untouched scene and not between edits.
            foreach (var (edit, method, request) in Operations(Named(name), ball, DisplayLayerCom.Get.GetData().Single().LayerID).ToArray())
                AssertIsOneStepOrNone(name, ball, $"{method} {edit}", () => Send(method, request));
        }
        finally
        {
            Drawing.CapturesOnly = false;
        }
    });

    /// <summary>
    /// The move made first is a marker in the history. If the act adds no step, one undo must reach
    /// the first scene; a stray empty step would use up that undo and leave the ball raised. If the
    /// act changes the scene, undo must give the scene before it, redo the scene after it, and two
    /// more undos the first scene. An act split into two steps fails at the first undo.
    /// </summary>
    static void AssertIsOneStepOrNone(string selected, ArchiveBase other, string edit, Action act)
    {
        var first = Scene();
        other.Transform.Position += Vector3.UnitY;
        // The position is set directly on the transform and not through a request, so the edit is
        // reported by hand to become a step of its own.
        ReportEdit();
        Select(Named(selected));
        // Frames run before each capture so that work done over the following frames is in the
        // scene being compared, not mistaken for an effect of the act.
        Frames(2);
        var before = Scene();
        act();
        Frames(5);
        var after = Scene();
        if (!SceneComparer.AreSame(before, after))
        {
            Undo();
            AssertSame(before, $"undo of {edit}");
            Redo();
            AssertSame(after, $"redo of {edit}");
            Undo();
        }
        // Reached on both paths with the marker move expected on top of the history: from (1, 1,
        // 0), for example, the ball returns to (1, 0, 0).
        Undo();
        AssertSame(first, $"undo of the step before {edit}");
    }
}
