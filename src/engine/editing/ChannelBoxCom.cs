using System.Numerics;
using System.Runtime.CompilerServices;
using Tovix.Platform;
using Tovix3.Tools;
using VuVOD;
using static Tovix3.ChannelBoxNode.Types;
using static Tovix3.EditChannelBoxNode.Types;
using Channels = System.Collections.Generic.Dictionary<Tovix3.ChannelAxis, Tovix3.ChannelBoxNode>;

namespace Tovix3;

/// <summary>
/// The channel box: edits the position, rotation and scale of the selected objects numerically, with limits. The channel records are shared
/// with each object's <see cref="TranInfo"/>, so they are saved with the scene.
/// </summary>
public sealed partial class ChannelBoxCom : ComSingleton<ChannelBoxCom>
{
    // Weak tables, so that an entry is collected together with its object.
    readonly ConditionalWeakTable<Transform, Channels> tranChannelDic = [];
    readonly ConditionalWeakTable<Transform, TranInfo> childChannelDic = [];   // for handles and bones; nodes own their record

    protected override void Created()
    {
        On<EditChannelBoxNode>(Method.EditChannelBoxNode, OnEditChannelBoxNode);
        On<EditCurSelectNodes>(Method.EditCurSelectNodes, OnEditCurSelectNodes);
        On<BindObject>(Method.BindObject, OnBindObject);
    }

    void OnEditChannelBoxNode(EditChannelBoxNode request)
    {
        var channel = request.CAxis;
        var value = request.OptValue;
        var isOn = request.OptBool;
        switch (request.OperType)
        {
            case OperType.GetData: ProtocalTools.SendProtocal(Method.EditChannelBoxNode, GetData()); break;
            case OperType.SetCurValue: Edit(channel, (item, box) => SetCurValue(item, box, value)); break;
            case OperType.SetAxisLock: Edit(channel, (_, box) => SetAxisLock(box, isOn)); break;
            case OperType.SetLimitMinValue: Edit(channel, (item, box) => SetLimit(item, box, value, isMin: true)); break;
            case OperType.SetLimitMaxValue: Edit(channel, (item, box) => SetLimit(item, box, value, isMin: false)); break;
            case OperType.SetIsLimitMin: Edit(channel, (item, box) => SwitchLimit(item, box, isOn, isMin: true)); break;
            case OperType.SetIsLimitMax: Edit(channel, (item, box) => SwitchLimit(item, box, isOn, isMin: false)); break;
            case OperType.SetForbidden:
                EditConstraint(channel, box => box.IsForbidden = isOn,
                    node => ConstraintCom.Get.SetConstraintForbidden(node, channel, isOn));
                break;
            case OperType.SetAllForbidden:
                EditConstraint(null, box => box.IsForbidden = isOn, node => ConstraintCom.Get.SetConstraintAllForbidden(node, isOn));
                break;
            case OperType.DeleteChannel:
                EditConstraint(channel, static box => box.State = ChannelBoxState.Null,
                    node => ConstraintCom.Get.DeleteConstraint(node, channel));
                break;
            case OperType.DeleteAllChannel:
                EditConstraint(null, static box => box.State = ChannelBoxState.Null, ConstraintCom.Get.DeleteAllConstraint);
                break;
        }
    }

    /// <summary>The current values of the last selected object. The TranInfo in the result is the live record, not a copy.</summary>
    public EditChannelBoxNode GetData()
    {
        if (ObjSelectCom.Get.GetLastTranInfo() is not { } item || !item.transform.Alive()) return new();
        UpdateChannelBoxNodes(item);
        return new()
        {
            OperType = OperType.GetData,
            TranInfo = InfoOf(item),
            OptBool = IsShown(item),
            TName = item.objType is ObjType.FK or ObjType.IK ? item.objType.ToString() : NodeOf(item).Name,
        };
    }

    /// <summary>Edits one channel of every selected object. Values are refreshed first, since the host may not have queried them.</summary>
    void Edit(ChannelAxis channel, Action<ObjTranInfo, ChannelBoxNode> edit)
    {
        var isEdited = false;
        foreach (var item in ObjSelectCom.Get.Selected.ToArray())
        {
            if (!item.transform.Alive()) continue;
            UpdateChannelBoxNodes(item);
            if (!tranChannelDic.TryGetValue(item.transform, out var channels) || !channels.TryGetValue(channel, out var box)) continue;
            edit(item, box);
            KeepInfo(item);
            isEdited = true;
        }
        // Each object got its own value, so the others must not also follow the last one's move.
        if (isEdited) ObjSelectCom.Get.ResetRootPos();
        else Log.Warn($"{channel} was not edited: nothing is selected that has it");
    }

    void EditConstraint(ChannelAxis? channel, Action<ChannelBoxNode> editChannel, Action<Transform> editConstraint)
    {
        if (ObjSelectCom.Get.Selected.Count == 0) return;
        foreach (var item in ObjSelectCom.Get.Selected.ToArray())
        {
            if (!item.transform.Alive()) continue;
            UpdateChannelBoxNodes(item);
            editConstraint(item.transform);
            foreach (var box in tranChannelDic.GetOrCreateValue(item.transform).Values)
                if (channel == null || box.CAxis == channel) editChannel(box);
            KeepInfo(item);
        }
        ProtocalTools.SendProtocal(Method.OnTransformChangeBy3D);
    }

    /// <summary>Copies the object's current values into its channel records, creating them on first use.</summary>
    public void UpdateChannelBoxNodes(ObjTranInfo item)
    {
        var target = item.transform;
        var channels = tranChannelDic.GetOrCreateValue(item.transform);
        var angles = RoundedAngles(target);
        var constraint = ConstraintCom.FindConstraintNode(target);
        foreach (var channel in Enum.GetValues<ChannelAxis>())
        {
            if (!channels.TryGetValue(channel, out var box)) channels[channel] = box = new() { CAxis = channel };
            Record(box, Read(target, channel, angles));
            if (box.IsForbidden) continue;
            if (constraint?.GetFreeze(channel) == true) box.State = ChannelBoxState.ConstraintRelation;
            // A free copy of a constrained object has the state of the original.
            else if (constraint != null || box.State == ChannelBoxState.ConstraintRelation) box.State = ChannelBoxState.Null;
        }
        var info = InfoOf(item);
        info.Axis.Clear();
        info.Axis.Add(channels.Values);
    }

    // A limit that was never set follows the value, so that switching it on leaves the object as it is.
    static void Record(ChannelBoxNode box, float value)
    {
        if (MinFollows(box)) box.MinValue = value;
        if (MaxFollows(box)) box.MaxValue = value;
        box.CurValue = value;
    }

    // Older scenes do not say which limits were set, but one that differs from the value must have been.
    internal static bool MinFollows(ChannelBoxNode box) => box is { IsLimitMin: false, IsMinSet: false } && box.MinValue == box.CurValue;
    internal static bool MaxFollows(ChannelBoxNode box) => box is { IsLimitMax: false, IsMaxSet: false } && box.MaxValue == box.CurValue;

    TranInfo InfoOf(ObjTranInfo item)
    {
        var node = item.archiveBase;
        if (node?.Transform == item.transform)
        {
            node.tranInfo.OType = (int)item.objType;
            node.tranInfo.PathName = "";
            return node.tranInfo;
        }
        if (!childChannelDic.TryGetValue(item.transform, out var info))
        {
            info = ArchiveBase.CreateTranInfo();
            info.OType = (int)item.objType;
            info.PathName = item.pathName;
            childChannelDic.Add(item.transform, info);
            if (item.transform.Get<FKBone>() is { } bone) CopyBoneLimits(bone, tranChannelDic.GetOrCreateValue(item.transform));
        }
        // The body of a target camera represents the whole camera node.
        if (item.objType == ObjType.Camera && node != null)
        {
            info.IsLock = node.tranInfo.IsLock;
            info.Active = node.tranInfo.Active;
            info.IsUniformScale = node.tranInfo.IsUniformScale;
        }
        return info;
    }

    /// <summary>Has the record of a handle or bone saved with its node. Only edits do this, so looking changes nothing.</summary>
    void KeepInfo(ObjTranInfo item)
    {
        if (item.objType == ObjType.Path || item.archiveBase is not { } node) return;   // path points are temporary
        var kept = node.tranInfo.Childs;
        if (childChannelDic.TryGetValue(item.transform, out var info) && !kept.Contains(info)) kept.Add(info);
    }

    static void CopyBoneLimits(FKBone bone, Channels channels)
    {
        if (bone.GetBoneLimit() is not { is_open: true } limit) return;
        Set(ChannelAxis.RotateX, limit.x_min, limit.x_max, limit.x_lock);
        Set(ChannelAxis.RotateY, limit.y_min, limit.y_max, limit.y_lock);
        Set(ChannelAxis.RotateZ, limit.z_min, limit.z_max, limit.z_lock);

        void Set(ChannelAxis channel, float min, float max, bool isLimited)
        {
            var box = channels[channel];
            box.MinValue = min;
            box.MaxValue = max;
            box.IsMinSet = box.IsMaxSet = true;
            box.IsLimitMin = box.IsLimitMax = bone.isLimit && isLimited;
        }
    }

    /// <summary>Registers the initial channel records of an object, replacing any for the same channels.</summary>
    public void AddOriginData(Transform tran, IEnumerable<ChannelBoxNode> boxes)
    {
        var channels = tranChannelDic.GetOrCreateValue(tran);
        foreach (var box in boxes)
        {
            // Older scenes store 0 for limits that were never set.
            if (box is { IsLimitMin: false, IsLimitMax: false, MinValue: 0, MaxValue: 0, IsMinSet: false, IsMaxSet: false })
                box.MinValue = box.MaxValue = box.CurValue;
            channels[box.CAxis] = box;
        }
    }

    /// <summary>Forgets the channel records of a node, its handles and its bones, before others replace them.</summary>
    internal void Forget(Transform tran, TranInfo info)
    {
        tranChannelDic.Remove(tran);
        foreach (var child in info.Childs)
        {
            if (tran.Child(child.PathName) is not { } part) continue;
            tranChannelDic.Remove(part);
            childChannelDic.Remove(part);
        }
    }

    /// <summary>Registers the restored channel records of a node and of its handles and bones.</summary>
    public void AddOriginTranInfoToDic(Transform tran, TranInfo info)
    {
        AddOriginData(tran, info.Axis);
        foreach (var child in info.Childs)
        {
            if (tran.Child(child.PathName) is not { } part) continue;
            AddOriginData(part, child.Axis);
            childChannelDic.AddOrUpdate(part, child);
        }
    }

    /// <summary>The object's channel records, or null if none have been created yet.</summary>
    public Channels? GetChanelBoxAxis(Transform tran) => tranChannelDic.TryGetValue(tran, out var channels) ? channels : null;

    void SetCurValue(ObjTranInfo item, ChannelBoxNode box, float value)
    {
        var target = item.transform;
        var channel = box.CAxis;
        if (IsBonePosition(item, channel))
        {
            ProtocalTools.SendProtocal(Method.OnTransformChangeBy3D);
            return;
        }
        if (Obstacle(item, box) is { } obstacle) Log.Warn(obstacle);
        value = Clamp(value, box);
        if (box.IsForbidden || item.IsLocked || !float.IsFinite(value) || ObjSelectCom.Get.ComesAlong(target)) return;
        // The rig is notified before the move, because the handles of a figure not yet posed must first snap to its bones.
        var handle = IKCtrl.Of(target);
        handle?.ikCore.OnTransform(handle.Transform, channel);
        if (channel.Mode() == SublineOptMode.Scale)
        {
            target.LocalScale = Scaled(target.LocalScale, channel.Axis(), value, item.archiveBase is { tranInfo.IsUniformScale: true });
            ProtocalTools.SendProtocal(Method.OnTransformChangeBy3D);
        }
        else Write(target, channel, value);
        Record(box, value);
        if (handle is { hasLimit: true } && channel <= ChannelAxis.MoveZ) ClampToReach(handle, target);
    }

    /// <summary>Limits an IK handle's position to the reach of its limb.</summary>
    void ClampToReach(IKCtrl handle, Transform target)
    {
        if (GetChanelBoxAxis(target) is not { Count: > 0 } channels) return;
        for (var axis = 0; axis < 3; axis++)
        {
            var box = channels[SublineOptMode.Move.Channel(axis)];
            box.IsLimitMin = box.IsLimitMax = true;
            box.MinValue = handle.axisLimit[axis].X;
            box.MaxValue = handle.axisLimit[axis].Y;
        }
        UpdateTransformByLimit(target, SublineOptMode.Move);
        ProtocalTools.SendProtocal(Method.OnTransformChangeBy3D);
    }

    static Vector3 Scaled(Vector3 scale, int axis, float value, bool isUniform)
    {
        var old = scale[axis];
        if (isUniform) scale = old == 0 ? new(value) : scale * (value / old);   // a zero scale has no ratio to keep
        scale[axis] = value;
        return scale;
    }

    static void SetAxisLock(ChannelBoxNode box, bool isLocked)
    {
        box.IsLimitMin = box.IsLimitMax = isLocked;
        if (!isLocked) return;
        box.MinValue = box.MaxValue = box.CurValue;
        box.IsMinSet = box.IsMaxSet = false;
    }

    void SetLimit(ObjTranInfo item, ChannelBoxNode box, float value, bool isMin)
    {
        var isBetween = box.IsLimitMin && box.IsLimitMax;
        if (isMin)
        {
            box.MinValue = isBetween ? Math.Min(value, box.MaxValue) : value;
            box.IsMinSet = true;
        }
        else
        {
            box.MaxValue = isBetween ? Math.Max(value, box.MinValue) : value;
            box.IsMaxSet = true;
        }
        EnforceLimit(item, box, isMin);
    }

    void SwitchLimit(ObjTranInfo item, ChannelBoxNode box, bool isOn, bool isMin)
    {
        if (isMin) box.IsLimitMin = isOn;
        else box.IsLimitMax = isOn;
        if (isOn && box.IsLimitMin && box.IsLimitMax && box.MaxValue < box.MinValue)
        {
            if (isMin) box.MinValue = box.MaxValue;
            else box.MaxValue = box.MinValue;
        }
        EnforceLimit(item, box, isMin);
    }

    /// <summary>Clamps the object to the limit that was just changed.</summary>
    void EnforceLimit(ObjTranInfo item, ChannelBoxNode box, bool isMin)
    {
        if (box.IsForbidden || item.IsLocked || !(isMin ? box.IsLimitMin : box.IsLimitMax)) return;
        if (box.CAxis == ChannelAxis.Active || IsBonePosition(item, box.CAxis)) return;
        var limit = isMin ? box.MinValue : box.MaxValue;
        var current = Read(item.transform, box.CAxis, Angles(item.transform));
        if (isMin ? current >= limit : current <= limit) return;
        Write(item.transform, box.CAxis, limit);
        Record(box, limit);
    }

    static float Clamp(float value, ChannelBoxNode box)
    {
        if (box.IsLimitMin) value = Math.Max(value, box.MinValue);
        return box.IsLimitMax ? Math.Min(value, box.MaxValue) : value;
    }

    /// <summary>The local Euler angles. Of those that mean the same rotation, a typed number stays as it is.</summary>
    Vector3 Angles(Transform target)
    {
        var shown = Vector3.Zero;
        if (GetChanelBoxAxis(target) is { } channels)
            for (var axis = 0; axis < 3; axis++)
                if (channels.TryGetValue(SublineOptMode.Rotate.Channel(axis), out var box)) shown[axis] = box.CurValue;
        return Maths.ToEulerNear(target.LocalRotation, shown);
    }

    Vector3 RoundedAngles(Transform target)
    {
        var angles = Angles(target);
        return new(MathF.Round(angles.X), MathF.Round(angles.Y), MathF.Round(angles.Z));
    }

    static float Read(Transform target, ChannelAxis channel, Vector3 angles) => channel.Mode() switch
    {
        SublineOptMode.Move => target.LocalPosition[channel.Axis()],
        SublineOptMode.Rotate => angles[channel.Axis()],
        SublineOptMode.Scale => target.LocalScale[channel.Axis()],
        _ => 0,
    };

    void Write(Transform target, ChannelAxis channel, float value)
    {
        var axis = channel.Axis();
        switch (channel.Mode())
        {
            case SublineOptMode.Move:
                var position = target.LocalPosition;
                position[axis] = value;
                target.LocalPosition = position;
                break;
            case SublineOptMode.Rotate:
                var angles = Angles(target);
                angles[axis] = value;
                target.LocalEuler = angles;
                break;
            case SublineOptMode.Scale:
                var scale = target.LocalScale;
                scale[axis] = value;
                target.LocalScale = scale;
                break;
        }
    }

    /// <summary>Clamps the object to its limits. The gizmo calls this after each step of a drag.</summary>
    public void UpdateTransformByLimit(Transform tran, SublineOptMode mode)
    {
        // A bone gets its joint limits with its first record, and nothing may have looked at it yet.
        if (GetChanelBoxAxis(tran) == null && tran.Get<FKBone>() is { isLimit: true })
            UpdateChannelBoxNodes(ObjSelectCom.Get.ItemOf(tran, ObjType.FK));
        if (GetChanelBoxAxis(tran) is not { Count: > 0 } channels) return;
        var current = mode switch
        {
            SublineOptMode.Move => tran.LocalPosition,
            SublineOptMode.Rotate => Angles(tran),
            SublineOptMode.Scale => tran.LocalScale,
            _ => default,
        };
        var low = new Vector3(float.NegativeInfinity);
        var high = new Vector3(float.PositiveInfinity);
        for (var axis = 0; axis < 3; axis++)
        {
            if (!channels.TryGetValue(mode.Channel(axis), out var box)) continue;
            if (box.IsLimitMin) low[axis] = box.MinValue;
            if (box.IsLimitMax) high[axis] = box.MaxValue;
        }
        var clamped = mode == SublineOptMode.Rotate
            ? RotationLimits.Clamp(current, low, high)
            : Vector3.Min(Vector3.Max(current, low), high);
        if (clamped == current) return;
        switch (mode)
        {
            case SublineOptMode.Move: tran.LocalPosition = clamped; break;
            case SublineOptMode.Rotate: tran.LocalEuler = clamped; break;
            case SublineOptMode.Scale: tran.LocalScale = clamped; break;
        }
    }

    /// <summary>Whether the gizmo must leave this axis unchanged.</summary>
    public bool IsLock(Transform tran, SublineOptMode mode, AxisType axis) =>
        GetChanelBoxAxis(tran) is { } channels && channels.TryGetValue(mode.Channel((int)axis), out var box)
        && (box.IsForbidden || IsAxisLocked(box));

    /// <summary>Whether both limits hold the channel at one value.</summary>
    internal static bool IsAxisLocked(ChannelBoxNode box) => box is { IsLimitMin: true, IsLimitMax: true } && box.MinValue == box.MaxValue;

    /// <summary>Whether a number entered for this channel of the last selected object would not change it.</summary>
    internal static bool IgnoresNumbers(ChannelBoxNode box) =>
        box.CAxis != ChannelAxis.Active && ObjSelectCom.Get.GetLastTranInfo() is { } item
        && (Obstacle(item, box) != null || IsBonePosition(item, box.CAxis));

    /// <summary>What keeps a number from changing the channel, for the sender; or null.</summary>
    static string? Obstacle(ObjTranInfo item, ChannelBoxNode box) =>
        item.IsLocked ? $"{item.archiveBase!.Object.Name} is locked, by itself, with its display layer or with its group"
        : box.IsForbidden ? $"{box.CAxis} is forbidden; SetForbidden allows it again"
        : IsAxisLocked(box) ? $"{box.CAxis} is locked; SetAxisLock unlocks it"
        : null;

    // Bones cannot be translated.
    static bool IsBonePosition(ObjTranInfo item, ChannelAxis channel) => item.objType == ObjType.FK && channel <= ChannelAxis.MoveZ;
}
