using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

// Following the selection, and setting and deleting keys.
public sealed partial class TimelineView
{
    // The channel counts that the tips report.
    const int ChannelsPerKey = 10;
    const int ChannelsPerTransform = 9;

    /// <summary>The controller of the target.</summary>
    AnimationCtrl? ctrl { get => field.Alive() ? field : null; set; }

    static Transform? SelectedTransform => ObjSelectCom.Get.GetLastTranInfo()?.transform is { } last && last.Alive() ? last : null;

    /// <summary>A figure stays the target after its last bone has been deselected.</summary>
    void FollowSelection()
    {
        if (!isShowing) return;
        var selected = SelectedTransform ?? AssetsCom.SelectedActors.LastOrDefault()?.Transform;
        if (selected != null && AnimTools.GetOwner(selected) == ctrl?.Transform) SetTarget(selected);
        else OnTargetSelcect(selected);
    }

    void OnTargetSelcect(Transform? target)
    {
        if (!isShowing) return;
        LogTools.Log($"选择了物体{target?.Object}");
        autoToggle.IsOn = false;
        Model.animCtrl.Clear();
        ctrl = target == null ? null : AnimationCtrl.GetAnimationCtrl(target);
        if (ctrl != null) Model.animCtrl.Add(ctrl);
        else EventManager.Post(AnimateEvent.SCAN_SCENE_ANIMATION);
        SetTarget(target);
    }

    void OnSelectBoneOrIK(bool isSelect)
    {
        var target = isSelect ? OptModelIkCom.Get.lastSelectBone?.control ?? ctrl?.Transform : null;
        if (target != null && AnimTools.GetOwner(target) != ctrl?.Transform) OnTargetSelcect(target);
        else SetTarget(target);
        LogTools.Log($"当前状态1{ctrl}:{target?.Object}");
    }

    void SetTarget(Transform? target)
    {
        Model.animTarget = target;
        boxPanel.SetSelectTarget(target, target == null ? null : ctrl?.GetNode(target));
        foreach (var button in keyButtons)
        {
            button.Interactable = target != null;
            button.Object.Below<Label>(hidden: true)!.Color = target != null ? Look.White : Look.Lit;
        }
        RefreshUI();
    }

    void OnClipChange()
    {
        if (!isShowing) return;
        SetTarget(Model.animTarget);
        GoToFrame(timeControl.currentFrame);
    }

    /// <summary>Marks the keys of the selected bone, or else those of the whole object.</summary>
    void RefreshUI()
    {
        var bone = Model.animTarget?.Get<FKBone>()?.Transform;
        var times = from controller in Model.animCtrl
                    where controller.Alive()
                    from node in controller.node_dict.Values
                    where bone == null || node.target == bone
                    from curve in node.curves.Values
                    from key in curve.Keys
                    select key.Time;
        timeControl.ResetLine();
        foreach (var time in times) timeControl.AddKeyUI(AnimationCtrl.FrameOf(time));
        timeLength.Text = TimeTools.sec_to_hms(ctrl?.GetMainClip()?.Length ?? 0);
    }

    bool ValidateControl()
    {
        LogTools.Log($"当前状态3{ctrl}:{Model.animTarget?.Object}");
        if (ctrl == null || Model.animTarget == null)
        {
            LogTools.LogError("场景无可K对象或者无选择K对象");
            return false;
        }
        ctrl.Rig?.ClearAll();   // A held pelvis handle detaches the spine, which would change the paths of its bones.
        return true;
    }

    /// <summary>Returns the target and the transforms that are configured to be keyed with it.</summary>
    Transform[] KeyedTransforms()
    {
        var target = Model.animTarget!;
        var name = IKCtrl.Of(target)?.ikType.ToString() ?? target.Get<FKBone>()?.bonePath.ToString();
        var paths = name == null ? [] : DataModel.Instance.GetIkConfig(name)?.extra_iks ?? [];
        return [.. paths.Select(ctrl!.Transform.Child).OfType<Transform>().Prepend(target).Distinct()];
    }

    /// <summary>Adds the joints of a handle's solver, which may have moved any of them. A released handle follows the bones.</summary>
    static Transform[] WithSolvedJoints(Transform[] keyed) => [.. keyed.Union(IKCtrl.Of(keyed[0])?.ikCore.fkNodes.Values.ToArray() ?? [])];

    public void BtnKey()
    {
        if (!ValidateControl()) return;
        var keyed = KeyedTransforms();
        Key(WithSolvedJoints(keyed));
        EventManager.Tips($"添加动画通道:{keyed.Length * ChannelsPerKey}");
    }

    public void BtnAllKey()
    {
        if (!ValidateControl()) return;
        var all = ctrl!.Object.AllBelow<Transform>(hidden: true);
        Key(all);
        EventManager.Tips($"添加通道数量:{all.Count * ChannelsPerTransform}");
    }

    void Key(IEnumerable<Transform> transforms)
    {
        foreach (var transform in transforms) ctrl!.OnKeyFrame(transform, timeControl.currentFrame);
        RefreshUI();
    }

    /// <summary>With a whole object as the target, this deletes all its keys at the frame, as its key marks suggest.</summary>
    public void BtnDelKey()
    {
        if (!ValidateControl()) return;
        var transforms = Model.animTarget == ctrl!.Transform ? [.. ctrl.node_dict.Keys] : WithSolvedJoints(KeyedTransforms());
        var count = transforms.Sum(transform => ctrl.DeleteKey(transform, timeControl.currentFrame));
        RefreshUI();
        EventManager.Tips($"删除动画通道:{(count > 0 ? ChannelsPerKey : 0)}");
    }

    void OnGizmoChange()
    {
        if (autoToggle.IsOn && Model.animTarget != null) BtnAllKey();
    }

    void OnAddBoxCurve(BoxDataPanel row)
    {
        if (row.node == null || Text.Number(row.filed.Text) is not { } value) return;
        ctrl?.OnAddKeyToCurve(row.node, row.propertyName, value, timeControl.currentFrame);
        RefreshUI();
    }
}
