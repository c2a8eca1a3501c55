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
/// Place, rotation and size of the selected objects as numbers, with their limits. The records of an object's channels are
/// those in its <see cref="TranInfo"/>, so that scenes keep them.
/// </summary>
public sealed partial class ChannelBoxCom : ComSingleton<ChannelBoxCom>
{
    // They go with their objects.
    readonly ConditionalWeakTable<Transform, Channels> tranChannelDic = [];
    readonly ConditionalWeakTable<Transform, TranInfo> childChannelDic = [];   // of parts of nodes; nodes have their own

    protected override void Created()
    {
        On<EditChannelBoxNode>(Method.EditChannelBoxNode, OnEditChannelBoxNode);
        On<EditCurSelectNodes>(Method.EditCurSelectNodes, OnEditCurSelectNodes);
        On<BindObject>(Method.BindObject, OnBindObject);
    }

    void OnEditChannelBoxNode(EditChannelBoxNode request)
    {
        var (channel, value, isOn) = (request.CAxis, request.OptValue, request.OptBool);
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
                Tie(channel, box => box.IsForbidden = isOn, node => ConstraintCom.Get.SetConstraintForbidden(node, channel, isOn));
                break;
            case OperType.SetAllForbidden:
                Tie(null, box => box.IsForbidden = isOn, node => ConstraintCom.Get.SetConstraintAllForbidden(node, isOn));
                break;
            case OperType.DeleteChannel:
                Tie(channel, static box => box.State = ChannelBoxState.Null, node => ConstraintCom.Get.DeleteConstraint(node, channel));
                break;
            case OperType.DeleteAllChannel:
                Tie(null, static box => box.State = ChannelBoxState.Null, ConstraintCom.Get.DeleteAllConstraint);
                break;
        }
    }

    /// <summary>The last selected object, as it is now. The record in it is the live one.</summary>
    public EditChannelBoxNode GetData()
    {
        if (ObjSelectCom.Get.GetLastTranInfo() is not { } item || !item.transform.Alive()) return new();
        UpdateChannelBoxNodes(item);
        return new()
        {
            OperType = OperType.GetData,
            TranInfo = InfoOf(item),
            OptBool = item.transform.Object.Active,
            TName = item.objType is ObjType.FK or ObjType.IK ? item.objType.ToString() : item.transform.Object.Name,
        };
    }

    /// <summary>Every selected object, with fresh values: a host need not have asked for them before.</summary>
    void Edit(ChannelAxis channel, Action<ObjTranInfo, ChannelBoxNode> edit)
    {
        var isDone = false;
        foreach (var item in ObjSelectCom.Get.Selected.ToArray())
        {
            if (!item.transform.Alive()) continue;
            UpdateChannelBoxNodes(item);
            if (!tranChannelDic.TryGetValue(item.transform, out var channels) || !channels.TryGetValue(channel, out var box)) continue;
            edit(item, box);
            isDone = true;
        }
        // Each object got its own value: the others must not go the way of the last one as well.
        if (isDone) ObjSelectCom.Get.ResetRootPos();
    }

    void Tie(ChannelAxis? channel, Action<ChannelBoxNode> mark, Action<Transform> constrain)
    {
        if (ObjSelectCom.Get.Selected.Count == 0) return;
        foreach (var item in ObjSelectCom.Get.Selected.ToArray())
        {
            if (!item.transform.Alive()) continue;
            UpdateChannelBoxNodes(item);
            constrain(item.transform);
            foreach (var box in tranChannelDic.GetOrCreateValue(item.transform).Values)
                if (channel == null || box.CAxis == channel) mark(box);
        }
        ProtocalTools.SendProtocal(Method.OnTransformChangeBy3D);
    }

    /// <summary>Reads the object's values into its records, which are made at the first time.</summary>
    public void UpdateChannelBoxNodes(ObjTranInfo item)
    {
        var (target, channels) = (item.transform, tranChannelDic.GetOrCreateValue(item.transform));
        var angles = TovixUtils.GetInpectorEulers(target);
        var constraint = ConstraintCom.Below(target);
        foreach (var channel in Enum.GetValues<ChannelAxis>())
        {
            if (!channels.TryGetValue(channel, out var box)) channels[channel] = box = new() { CAxis = channel };
            box.CurValue = Read(target, channel, angles);
            if (!box.IsForbidden && constraint != null)
                box.State = constraint.GetFreeze(channel) ? ChannelBoxState.ConstraintRelation : ChannelBoxState.Null;
        }
        var info = InfoOf(item);
        info.Axis.Clear();
        info.Axis.Add(channels.Values);
    }

    TranInfo InfoOf(ObjTranInfo item)
    {
        var node = item.archiveBase;
        if (node?.Transform == item.transform)
        {
            (node.tranInfo.OType, node.tranInfo.PathName) = ((int)item.objType, "");
            return node.tranInfo;
        }
        if (!childChannelDic.TryGetValue(item.transform, out var info))
        {
            info = ArchiveBase.CreateTranInfo();
            (info.OType, info.PathName) = ((int)item.objType, item.pathName);
            childChannelDic.Add(item.transform, info);
            if (item.objType != ObjType.Path) node?.tranInfo.Childs.Add(info);   // points of a path come and go
            if (item.transform.Get<FKBone>() is { } bone) TakeLimits(bone, tranChannelDic.GetOrCreateValue(item.transform));
        }
        // The body of a target camera stands for the whole camera.
        if (item.objType == ObjType.Camera && node != null)
            (info.IsLock, info.Active, info.IsUniformScale) = (node.tranInfo.IsLock, node.tranInfo.Active, node.tranInfo.IsUniformScale);
        return info;
    }

    static void TakeLimits(FKBone bone, Channels channels)
    {
        if (bone.GetBoneLimit() is not { is_open: true } limit) return;
        Set(ChannelAxis.RotateX, limit.x_min, limit.x_max, limit.x_lock);
        Set(ChannelAxis.RotateY, limit.y_min, limit.y_max, limit.y_lock);
        Set(ChannelAxis.RotateZ, limit.z_min, limit.z_max, limit.z_lock);

        void Set(ChannelAxis channel, float min, float max, bool isLimited)
        {
            var box = channels[channel];
            (box.MinValue, box.MaxValue) = (min, max);
            box.IsLimitMin = box.IsLimitMax = bone.isLimit && isLimited;
        }
    }

    /// <summary>For limits that an object is made with. They take the place of those that are there.</summary>
    public void AddOriginData(Transform tran, IEnumerable<ChannelBoxNode> boxes)
    {
        var channels = tranChannelDic.GetOrCreateValue(tran);
        foreach (var box in boxes) channels[box.CAxis] = box;
    }

    /// <summary>Takes over what a restored record says of a node and of the objects below it.</summary>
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

    /// <summary>Null for objects that nobody has looked at.</summary>
    public Channels? GetChanelBoxAxis(Transform tran) => tranChannelDic.TryGetValue(tran, out var channels) ? channels : null;

    void SetCurValue(ObjTranInfo item, ChannelBoxNode box, float value)
    {
        var (target, channel) = (item.transform, box.CAxis);
        if (item.objType == ObjType.FK && channel <= ChannelAxis.MoveZ)   // bones are only turned
        {
            ProtocalTools.SendProtocal(Method.OnTransformChangeBy3D);
            return;
        }
        value = Limited(value, box);
        if (box.IsForbidden || item.archiveBase is { tranInfo.IsLock: true } || !float.IsFinite(value)) return;
        // Touched before it moves: the handles of a figure that nobody has posed yet first have to wake up where its bones are.
        var handle = target.Get<IKCtrl>() ?? target.Get<IKBinding>()?.ctrl;
        handle?.ikCore.OnTransform(handle.Transform, channel);
        box.CurValue = value;
        if (IsScale(channel))
        {
            target.LocalScale = Scaled(target.LocalScale, (int)channel % 3, value, item.archiveBase is { tranInfo.IsUniformScale: true });
            ProtocalTools.SendProtocal(Method.OnTransformChangeBy3D);
        }
        else Write(target, channel, value);
        if (handle is { hasLimit: true } && channel <= ChannelAxis.MoveZ) KeepInReach(handle, target);
    }

    /// <summary>Handles do not go farther than the limbs of their figure reach.</summary>
    void KeepInReach(IKCtrl handle, Transform target)
    {
        if (GetChanelBoxAxis(target) is not { Count: > 0 } channels) return;
        for (var axis = 0; axis < 3; axis++)
        {
            var box = channels[(ChannelAxis)axis];
            box.IsLimitMin = box.IsLimitMax = true;
            (box.MinValue, box.MaxValue) = (handle.axisLimit[axis].X, handle.axisLimit[axis].Y);
        }
        UpdateTransformByLimit(target, SublineOptMode.Move);
        ProtocalTools.SendProtocal(Method.OnTransformChangeBy3D);
    }

    static Vector3 Scaled(Vector3 scale, int axis, float value, bool isUniform)
    {
        var old = scale[axis];
        if (isUniform) scale = old == 0 ? new(value) : scale * (value / old);   // no proportion can be read from 0
        scale[axis] = value;
        return scale;
    }

    static void SetAxisLock(ChannelBoxNode box, bool isLocked)
    {
        box.IsLimitMin = box.IsLimitMax = isLocked;
        if (isLocked) box.MinValue = box.MaxValue = box.CurValue;
    }

    static void SetLimit(ObjTranInfo item, ChannelBoxNode box, float value, bool isMin)
    {
        var isBetween = box.IsLimitMin && box.IsLimitMax;
        if (isMin) box.MinValue = isBetween ? Math.Min(value, box.MaxValue) : value;
        else box.MaxValue = isBetween ? Math.Max(value, box.MinValue) : value;
        Obey(item, box, isMin);
    }

    static void SwitchLimit(ObjTranInfo item, ChannelBoxNode box, bool isOn, bool isMin)
    {
        if (isMin) box.IsLimitMin = isOn;
        else box.IsLimitMax = isOn;
        if (isOn && box.IsLimitMin && box.IsLimitMax && box.MaxValue < box.MinValue)
        {
            if (isMin) box.MinValue = box.MaxValue;
            else box.MaxValue = box.MinValue;
        }
        Obey(item, box, isMin);
    }

    /// <summary>The object goes back to the limit that was just set, if it is beyond.</summary>
    static void Obey(ObjTranInfo item, ChannelBoxNode box, bool isMin)
    {
        if (box.IsForbidden || !(isMin ? box.IsLimitMin : box.IsLimitMax) || box.CAxis == ChannelAxis.Active) return;
        var (limit, now) = (isMin ? box.MinValue : box.MaxValue, Read(item.transform, box.CAxis, TovixUtils.GetSignedEulers(item.transform)));
        if (isMin ? now >= limit : now <= limit) return;
        Write(item.transform, box.CAxis, limit);
        box.CurValue = limit;
    }

    static float Limited(float value, ChannelBoxNode box)
    {
        if (box.IsLimitMin) value = Math.Max(value, box.MinValue);
        return box.IsLimitMax ? Math.Min(value, box.MaxValue) : value;
    }

    static bool IsScale(ChannelAxis channel) => channel is >= ChannelAxis.ScaleX and <= ChannelAxis.ScaleZ;

    static float Read(Transform target, ChannelAxis channel, Vector3 angles) => ((int)channel / 3) switch
    {
        (int)SublineOptMode.Move => target.LocalPosition[(int)channel % 3],
        (int)SublineOptMode.Rotate => angles[(int)channel % 3],
        (int)SublineOptMode.Scale => target.LocalScale[(int)channel % 3],
        _ => 0,
    };

    static void Write(Transform target, ChannelAxis channel, float value)
    {
        var axis = (int)channel % 3;
        switch ((SublineOptMode)((int)channel / 3))
        {
            case SublineOptMode.Move:
                var position = target.LocalPosition;
                position[axis] = value;
                target.LocalPosition = position;
                break;
            case SublineOptMode.Rotate:
                var angles = TovixUtils.GetInpectorEulers(target);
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

    /// <summary>After each step of a drag: brings the object back into its limits.</summary>
    public void UpdateTransformByLimit(Transform tran, SublineOptMode mode)
    {
        if (GetChanelBoxAxis(tran) is not { Count: > 0 } channels) return;
        // Around zero, as the limits are shown: between -10 and 10 lies 350 degrees too.
        var now = mode switch
        {
            SublineOptMode.Move => tran.LocalPosition,
            SublineOptMode.Rotate => TovixUtils.GetSignedEulers(tran),
            SublineOptMode.Scale => tran.LocalScale,
            _ => default,
        };
        var allowed = now;
        for (var axis = 0; axis < 3; axis++)
            if (channels.TryGetValue((ChannelAxis)((int)mode * 3 + axis), out var box)) allowed[axis] = Limited(now[axis], box);
        if (allowed == now) return;
        switch (mode)
        {
            case SublineOptMode.Move: tran.LocalPosition = allowed; break;
            case SublineOptMode.Rotate: tran.LocalEuler = allowed; break;
            case SublineOptMode.Scale: tran.LocalScale = allowed; break;
        }
    }

    /// <summary>The handles may not change this axis.</summary>
    public bool IsLock(Transform tran, SublineOptMode mode, AxisType axis) =>
        GetChanelBoxAxis(tran) is { } channels && channels.TryGetValue((ChannelAxis)((int)mode * 3 + (int)axis), out var box)
        && (box.IsForbidden || box.IsLimitMin && box.IsLimitMax && box.MinValue == box.MaxValue);
}
