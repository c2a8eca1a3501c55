using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

// What the handles do to the body. The touched ones decide together which parts of it act: never one after the other, or
// the body would jump when a handle joins or leaves.
public sealed partial class IKComponent
{
    static readonly (End End, IKtype Tip, IKtype Bend, IKtype Shoulder)[] limbs =
    [
        (End.LeftHand, IKtype.LeftHand, IKtype.LeftArmBend, IKtype.LeftShoulder),
        (End.RightHand, IKtype.RightHand, IKtype.RightArmBend, IKtype.RightShoulder),
        (End.LeftFoot, IKtype.LeftFoot, IKtype.LeftLegBend, IKtype.None),
        (End.RightFoot, IKtype.RightFoot, IKtype.RightLegBend, IKtype.None),
    ];

    readonly List<IKCtrl> touched = [];

    // Of a pelvis turn: the place about which the hips turn, and from there to them as the hips see it.
    Vector3 waist, waistToHips;
    (Transform Bone, int Index, Vector3 Place, Vector3 Scale)? freeSpine;

    /// <summary>From now on the handle pulls.</summary>
    internal void Touch(IKCtrl handle)
    {
        if (handle.isTouching) return;
        if (!steps.Enabled) SyncHandles();   // they slept where they were
        handle.isTouching = true;
        touched.Add(handle);
        if (handle.Kind == HandleKind.Pelvis) FreeSpine();
        if (handle.Kind == HandleKind.Digit) (handle.ccd!.Passes, handle.ccd.Tolerance) = (32, 1e-5f);   // there at once, not a little nearer in each frame
        Anew();
        steps.Enabled = true;
    }

    internal void LetGo(IKCtrl handle)
    {
        if (!touched.Remove(handle)) return;
        handle.isTouching = false;
        if (handle.Kind == HandleKind.Pelvis) HangSpine();
        if (handle.Kind == HandleKind.Digit)
        {
            (handle.ccd!.Weight, handle.ccd.Passes, handle.ccd.Tolerance) = (0, 4, 0.2f);
            RestToes();
        }
        Anew();
    }

    void LetGoAll()
    {
        while (touched.Count > 0) LetGo(touched[^1]);
    }

    bool Pulls(IKtype type) => GetIK(type) is { isTouching: true } && !overruled.Contains(type);

    /// <summary>What acts, by the touched handles; the body is held as it stands, and they all speak again.</summary>
    void Anew()
    {
        var (pelvis, body) = (Pulls(IKtype.Patpat), Pulls(IKtype.Body));
        foreach (var (end, tip, bend, shoulder) in limbs)
        {
            var (effector, isFoot) = (fik[end], end >= End.LeftFoot);
            var acts = !overruled.Contains(tip) && (Pulls(tip) || Pulls(bend) || Pulls(shoulder) || isFoot && (pelvis || body));
            if (!Pulls(tip)) effector.Release();
            if (!Pulls(bend)) effector.Limb.BendGoal = null;
            effector.Weigh(acts ? 1 : 0, acts ? 1 : 0);
            effector.Limb.Mapping = acts ? 1 : GetIK(tip)?.blendWeight ?? 0;
        }
        fik[End.Pelvis].Weigh(pelvis ? 1 : 0, pelvis || body ? 1 : 0);
        fik[End.Body].Weigh(body && !pelvis ? 1 : 0, 0);
        fik.Spine.Weight = Pulls(IKtype.spine) ? 1 : 0;
        foreach (var handle in touched)
        {
            if (handle.Kind == HandleKind.Digit) handle.ccd!.Weight = Pulls(handle.ikType) ? 1 : 0;
            handle.SpeaksAnew = true;
        }
        fik.Weight = 1;
        fik.Store();
    }

    /// <summary>Once a frame, before the solver: the touched handles say where they are.</summary>
    internal void Pull()
    {
        EndOldSelection();
        fk.ShowNearHands();
        if (touched.Count == 0) return;
        fik.Restore();   // so that the pose depends on where the handles are, not on the way there
        foreach (var handle in touched)
        {
            if (!handle.HasNews || overruled.Contains(handle.ikType)) continue;
            handle.SpeaksAnew = false;
            Speak(handle, handle.Transform.Position, handle.Transform.Rotation);
        }
    }

    void Speak(IKCtrl handle, Vector3 place, Quaternion turn)
    {
        switch (handle.Kind)
        {
            case HandleKind.End: handle.effector!.Goal(place, turn); break;
            case HandleKind.Bend: handle.effector!.Limb.BendGoal = place; break;
            case HandleKind.Shoulder or HandleKind.Toe: handle.targetBone!.Rotation = turn; break;
            case HandleKind.Spine or HandleKind.Digit: handle.ccd!.Goal = place; break;
            case HandleKind.Pelvis: fik[End.Pelvis].Goal(waist + Vector3.Transform(waistToHips, turn), turn); break;
            case HandleKind.Body when !Pulls(IKtype.Patpat):
                fik[End.Pelvis].Goal(place, turn);
                fik[End.Body].Goal(place, turn);
                break;
        }
    }

    /// <summary>The chest stays while the hips turn: its bones hang beside them meanwhile.</summary>
    void FreeSpine()
    {
        if (GetBindingNode(BonePath.Spine) is not { } spine || spine.Parent != Hips) return;
        waist = spine.Position;
        waistToHips = Vector3.Transform(Hips.Position - waist, Quaternion.Inverse(Hips.Rotation));
        freeSpine = (spine, spine.Index, spine.LocalPosition, spine.LocalScale);
        spine.SetParent(Hips.Parent);
    }

    void HangSpine()
    {
        if (freeSpine is not { } free) return;
        free.Bone.SetParent(Hips);
        // Exactly as before: every turn would else round the bone's place a little.
        (free.Bone.Index, free.Bone.LocalPosition, free.Bone.LocalScale) = (free.Index, free.Place, free.Scale);
        freeSpine = null;
    }

    /// <summary>Once a frame, after the solver: the handles go back onto their bones.</summary>
    internal void Follow()
    {
        SyncHandles();
        foreach (var foot in feet) foot.EndWhenReleased();
        foreach (var handle in touched)
            if (handle.targetBone is { } bone) ModelSublineCom.Get.UpdatePivotPoint(bone.Position);
        ObjSelectCom.Get.RecordLeaderTransform();
    }

    void SyncHandles()
    {
        foreach (var handle in ikDict.Values) handle.SyncBone();
    }
}
