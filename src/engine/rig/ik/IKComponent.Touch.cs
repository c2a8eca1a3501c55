using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

// What the handles do to the body. The touched ones decide together which parts of it act: never one after the other, or
// the body would jump when a handle joins or leaves.
public sealed partial class IKComponent
{
    static readonly (End End, IKtype Tip, IKtype Bend, IKtype Shoulder)[] Limbs =
    [
        (End.LeftHand, IKtype.LeftHand, IKtype.LeftArmBend, IKtype.LeftShoulder),
        (End.RightHand, IKtype.RightHand, IKtype.RightArmBend, IKtype.RightShoulder),
        (End.LeftFoot, IKtype.LeftFoot, IKtype.LeftLegBend, IKtype.None),
        (End.RightFoot, IKtype.RightFoot, IKtype.RightLegBend, IKtype.None),
    ];

    readonly List<IKCtrl> heldHandles = [];

    // Of a pelvis turn: the place about which the hips turn, and from there to them as the hips see it.
    Vector3 waist, waistToHips;
    (Transform Bone, int Index, Vector3 Position, Vector3 Scale)? detachedSpine;

    /// <summary>From now on the handle pulls.</summary>
    internal void Hold(IKCtrl handle)
    {
        if (handle.isTouching) return;
        if (!steps.Enabled) SyncHandles();   // they slept where they were
        handle.isTouching = true;
        heldHandles.Add(handle);
        if (handle.Kind == HandleKind.Pelvis) DetachSpine();
        if (handle.Kind == HandleKind.Digit) (handle.ccd!.Passes, handle.ccd.Tolerance) = (32, 1e-5f);   // there at once, not a little nearer in each frame
        RebuildWeights();
        steps.Enabled = true;
    }

    internal void Release(IKCtrl handle)
    {
        if (!heldHandles.Remove(handle)) return;
        handle.isTouching = false;
        if (handle.Kind == HandleKind.Pelvis) ReattachSpine();
        if (handle.Kind == HandleKind.Digit)
        {
            (handle.ccd!.Weight, handle.ccd.Passes, handle.ccd.Tolerance) = (0, 4, 0.2f);
            CaptureToeRestPose();
        }
        RebuildWeights();
    }

    void ReleaseAll()
    {
        while (heldHandles.Count > 0) Release(heldHandles[^1]);
    }

    bool IsDriving(IKtype type) => GetIK(type) is { isTouching: true } && !suppressed.Contains(type);

    /// <summary>What acts, by the touched handles; the body is held as it stands, and they all speak again.</summary>
    void RebuildWeights()
    {
        var (pelvis, body) = (IsDriving(IKtype.Patpat), IsDriving(IKtype.Body));
        foreach (var (end, tip, bend, shoulder) in Limbs)
        {
            var (effector, isFoot) = (fik[end], end >= End.LeftFoot);
            var isDriven = !suppressed.Contains(tip) && (IsDriving(tip) || IsDriving(bend) || IsDriving(shoulder) || isFoot && (pelvis || body));
            if (!IsDriving(tip)) effector.ClearGoal();
            if (!IsDriving(bend)) effector.Limb.BendGoal = null;
            effector.SetWeights(isDriven ? 1 : 0, isDriven ? 1 : 0);
            effector.Limb.BlendWeight = isDriven ? 1 : GetIK(tip)?.blendWeight ?? 0;
        }
        fik[End.Pelvis].SetWeights(pelvis ? 1 : 0, pelvis || body ? 1 : 0);
        fik[End.Body].SetWeights(body && !pelvis ? 1 : 0, 0);
        fik.Spine.Weight = IsDriving(IKtype.spine) ? 1 : 0;
        foreach (var handle in heldHandles)
        {
            if (handle.Kind == HandleKind.Digit) handle.ccd!.Weight = IsDriving(handle.ikType) ? 1 : 0;
            handle.IsGoalStale = true;
        }
        fik.Weight = 1;
        fik.Store();
    }

    /// <summary>Once a frame, before the solver: the touched handles say where they are.</summary>
    internal void ApplyGoals()
    {
        ClearStaleSelection();
        fk.UpdateDetailVisibility();
        if (heldHandles.Count == 0) return;
        fik.Restore();   // so that the pose depends on where the handles are, not on the way there
        foreach (var handle in heldHandles)
        {
            if (!handle.NeedsGoalUpdate || suppressed.Contains(handle.ikType)) continue;
            handle.IsGoalStale = false;
            ApplyGoal(handle, handle.Transform.Position, handle.Transform.Rotation);
        }
    }

    void ApplyGoal(IKCtrl handle, Vector3 position, Quaternion rotation)
    {
        switch (handle.Kind)
        {
            case HandleKind.End: handle.effector!.SetGoal(position, rotation); break;
            case HandleKind.Bend: handle.effector!.Limb.BendGoal = position; break;
            case HandleKind.Shoulder or HandleKind.Toe: handle.targetBone!.Rotation = rotation; break;
            case HandleKind.Spine or HandleKind.Digit: handle.ccd!.Goal = position; break;
            case HandleKind.Pelvis: fik[End.Pelvis].SetGoal(waist + Vector3.Transform(waistToHips, rotation), rotation); break;
            case HandleKind.Body when !IsDriving(IKtype.Patpat):
                fik[End.Pelvis].SetGoal(position, rotation);
                fik[End.Body].SetGoal(position, rotation);
                break;
        }
    }

    /// <summary>The chest stays while the hips turn: its bones hang beside them meanwhile.</summary>
    void DetachSpine()
    {
        if (GetBindingNode(BonePath.Spine) is not { } spine || spine.Parent != Hips) return;
        waist = spine.Position;
        waistToHips = Vector3.Transform(Hips.Position - waist, Quaternion.Inverse(Hips.Rotation));
        detachedSpine = (spine, spine.Index, spine.LocalPosition, spine.LocalScale);
        spine.SetParent(Hips.Parent);
    }

    void ReattachSpine()
    {
        if (detachedSpine is not { } detached) return;
        detached.Bone.SetParent(Hips);
        // Exactly as before: every turn would else round the bone's place a little.
        (detached.Bone.Index, detached.Bone.LocalPosition, detached.Bone.LocalScale) = (detached.Index, detached.Position, detached.Scale);
        detachedSpine = null;
    }

    /// <summary>Once a frame, after the solver: the handles go back onto their bones.</summary>
    internal void AfterSolve()
    {
        SyncHandles();
        foreach (var foot in feet) foot.EndWhenReleased();
        foreach (var handle in heldHandles)
            if (handle.targetBone is { } bone) ModelSublineCom.Get.UpdatePivotPoint(bone.Position);
        ObjSelectCom.Get.RecordLeaderTransform();
    }

    void SyncHandles()
    {
        foreach (var handle in ikDict.Values) handle.SyncBone();
    }
}
