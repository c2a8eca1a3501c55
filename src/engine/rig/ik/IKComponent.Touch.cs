using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

// How handles drive the solver. The weights are always computed from all held handles together; updating them one handle at a time
// would make the body jump when a handle is added or released.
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

    // Set while the gizmo moves the hips and nothing else.
    Squat? squat;

    // For pelvis rotation: the world-space pivot, and the offset from it to the hips in the hips' space.
    Vector3 waist;
    Vector3 waistToHips;
    (Transform Bone, int Index, Vector3 Position, Vector3 Scale)? detachedSpine;

    /// <summary>Makes the handle drive the body until it is released.</summary>
    internal void Hold(IKCtrl handle)
    {
        if (handle.isTouching) return;
        if (!steps.Enabled) ResetIK();   // handles are not updated while the rig is idle
        handle.isTouching = true;
        heldHandles.Add(handle);
        if (handle.Kind == HandleKind.Pelvis) DetachSpine();
        // Converge within one frame instead of creeping closer over several.
        if (handle.Kind == HandleKind.Digit)
        {
            handle.ccd!.Passes = 32;
            handle.ccd.Tolerance = 1e-5f;
        }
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
            handle.ccd!.Weight = 0;
            handle.ccd.Passes = 4;
            handle.ccd.Tolerance = 0.2f;
            CaptureToeRestPose();
        }
        RebuildWeights();
    }

    void ReleaseAll()
    {
        while (heldHandles.Count > 0) Release(heldHandles[^1]);
    }

    /// <summary>Frees all limbs and effector positions, until the next handle is held or released.</summary>
    public void CloseIK()
    {
        foreach (var limb in Limbs) fik[limb.End].Limb.BlendWeight = 0;
        for (var end = End.Body; end <= End.Pelvis; end++) fik[end].PositionWeight = 0;
    }

    /// <summary>Makes the current pose the one from which the solver starts.</summary>
    public void Store() => fik.Store();

    bool IsDriving(IKtype type) => GetIK(type) is { isTouching: true } && !suppressed.Contains(type);

    /// <summary>Whether a hand or foot stays in place while the body moves.</summary>
    bool IsBlended(IKtype tip) => GetIK(tip) is { blendWeight: > 0 };

    /// <summary>Recomputes the effector weights from the held handles and stores the current pose.</summary>
    void RebuildWeights()
    {
        squat = null;
        var pelvis = IsDriving(IKtype.Patpat);
        var body = IsDriving(IKtype.Body);
        foreach (var (end, tip, bend, shoulder) in Limbs)
        {
            var effector = fik[end];
            var isFoot = end >= End.LeftFoot;
            var isDriven = !suppressed.Contains(tip)
                && (IsDriving(tip) || IsDriving(bend) || IsDriving(shoulder) || isFoot && (pelvis || body && IsBlended(tip)));
            if (!IsDriving(tip)) effector.ClearGoal();
            effector.Limb.Rest = null;
            if (!IsDriving(bend)) effector.Limb.BendGoal = null;
            // A hand gets its rotation weight once its handle is rotated. Until then its wrist may give way.
            effector.SetWeights(isDriven ? 1 : 0, isDriven && isFoot ? 1 : 0);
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

    /// <summary>Whether an arm or leg that is dragged is still on its way.</summary>
    internal bool IsTurning
    {
        get
        {
            foreach (var handle in heldHandles)
                if (handle is { Kind: HandleKind.End, effector.Limb.Rest.IsTurning: true }) return true;
            return false;
        }
    }

    /// <summary>Passes the held handles' poses to the solver as goals. Runs once per frame, before the solver.</summary>
    internal void ApplyGoals()
    {
        ClearStaleSelection();
        fk.UpdateDetailVisibility();
        if (heldHandles.Count == 0) return;
        fik.Restore();   // makes the pose depend only on where the handles are, not on the path they took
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
            case HandleKind.End:
                if (handle.WasRotated) handle.effector!.RotationWeight = 1;
                handle.effector!.SetGoal(position, rotation);
                var limb = handle.effector.Limb;
                limb.Rest = ModelSublineCom.Get.IsDraggedFreely ? limb.Rest ?? RestOf(handle.End!.Value) : null;
                break;
            case HandleKind.Bend: handle.effector!.Limb.BendGoal = position; break;
            case HandleKind.Shoulder or HandleKind.Toe: handle.targetBone!.Rotation = rotation; break;
            case HandleKind.Spine or HandleKind.Digit: handle.ccd!.Goal = position; break;
            case HandleKind.Pelvis: fik[End.Pelvis].SetGoal(waist + Vector3.Transform(waistToHips, rotation), rotation); break;
            case HandleKind.Body when !IsDriving(IKtype.Patpat):
                if (handle.WasRotated) squat = null;
                if (squat.HasValue) (position, rotation) = squat.Value.PoseAt(position);
                fik[End.Pelvis].SetGoal(position, rotation);
                fik[End.Body].SetGoal(position, rotation);
                break;
        }
    }

    LimbRest RestOf(End end)
    {
        var opposite = end switch
        {
            End.LeftHand => IKtype.RightHand,
            End.RightHand => IKtype.LeftHand,
            End.LeftFoot => IKtype.RightFoot,
            _ => IKtype.LeftFoot,
        };
        return new(figure, end, ModelSublineCom.Get.myCamera.Transform, IsDriving(opposite));
    }

    /// <summary>Reparents the spine next to the hips, so that the chest stays still while they rotate.</summary>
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
        // Restore the exact values, or rounding errors would build up with every pelvis rotation.
        detached.Bone.Index = detached.Index;
        detached.Bone.LocalPosition = detached.Position;
        detached.Bone.LocalScale = detached.Scale;
        detachedSpine = null;
    }

    /// <summary>Moves the handles back onto their bones. Runs once per frame, after the solver.</summary>
    internal void AfterSolve()
    {
        ResetIK();
        foreach (var foot in feet) foot.EndWhenReleased();
        foreach (var handle in heldHandles) handle.CheckDistance();
    }

    /// <summary>Moves all handles onto their bones.</summary>
    public void ResetIK()
    {
        foreach (var handle in ikDict.Values) handle.SyncBone();
    }
}
