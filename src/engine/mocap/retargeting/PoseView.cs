using System.Collections.Immutable;
using System.Numerics;
using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>
/// Makes a figure follow the landmark streams. The capture starts from the figure's own pose, so legs that the detector does not see stay
/// as they were. From the first packet to <see cref="OnStop"/> it is one <see cref="Motion"/>.
/// </summary>
sealed class PoseView
{
    /// <summary>The share of the remaining way that the body and the head cover in each frame.</summary>
    public const float EasePerFrame = 0.2f;

    const int MaxFramesToFinish = 300;
    const float FrameSeconds = 1 / 60f;

    const float MaxHeadTurnDegrees = 80;
    const float UnchangedDegrees = 0.5f;
    const float UnchangedWeight = 1;
    const float ClosedMouthRatio = 2.3f;   // nose to lower lip, over nose to upper lip
    const float MaxMouthOpening = 1.5f;

    readonly ArchiveActor actor;
    readonly GraphDataHolder graphDataHolder;
    readonly CaptureSkeleton moCapSke;
    readonly BodyPoseView body;
    readonly HandContact handContact;
    readonly FingerPoseView leftHand;
    readonly FingerPoseView rightHand;
    readonly bool followsHands;
    // Relative to the chest, so that a head whose face is lost turns with the body.
    readonly TrackedRotation neck = new(EasePerFrame);
    readonly TrackedRotation head = new(EasePerFrame);
    readonly FaceProxyWrapper _faceProxyWrapper;
    readonly Blinker blinker;
    readonly Motion motion;
    readonly LookAtHead? _vrmLookAtHead;
    readonly HumanPose hp = new();
    readonly HumanPose start;
    readonly HumanPose startOfHead;
    readonly HumanPose startOfHands;
    readonly (Dictionary<string, float> Weights, IDictionary<string, float> Posed) startOfFace;
    readonly Vector3? hipJoints;

    TrackingPacket? lastFace;
    TrackingPacket? lastLeftHand;
    TrackingPacket? lastRightHand;
    FaceExpression? lastExpression;
    float? lastMouthOpening;
    Dictionary<string, float>? capturedFace;
    bool startsAgain;

    /// <summary>Call this when the first packet has arrived, because it records the figure's current pose.</summary>
    /// <param name="previous">
    /// The last one, if there was any. What it has made of the limbs and the head must not stay when they are not seen now.
    /// </param>
    /// <param name="followsBody">False leaves the limbs as they are.</param>
    /// <param name="followsFace">False leaves the head and the mouth as they are.</param>
    /// <param name="followsHands">False leaves the fingers as they are.</param>
    public PoseView(
        ArchiveActor actor, GraphDataHolder graphDataHolder, PoseView? previous = null, bool followsBody = true, bool followsFace = true,
        bool followsHands = true)
    {
        this.followsHands = followsHands;
        this.actor = actor;
        this.graphDataHolder = graphDataHolder;
        actor.rig.ClearAll();
        var current = actor.rig.GetHumanPose();
        moCapSke = new(current);
        body = new(moCapSke);
        start = startOfHead = startOfHands = current;
        if (previous?.actor == actor)
        {
            var hasLegs = previous.HasPosed(HumanBone.LeftUpperLeg, HumanBone.RightFoot, current);
            var hasArms = previous.HasPosed(HumanBone.LeftShoulder, HumanBone.RightHand, current);
            if (hasLegs && hasArms) start = previous.start;
            moCapSke.Write(previous.start);
            if (hasLegs && followsBody) body.ReturnLegs();
            if (hasArms && followsBody) body.ReturnArms();
            if (followsFace && previous.HasPosed(HumanBone.Neck, HumanBone.Head, current)) startOfHead = previous.startOfHead;
            moCapSke.Write(startOfHead);
            var (neckGoal, headGoal) = (OnChest(HumanBone.Neck), OnChest(HumanBone.Head));
            moCapSke.Write(current);
            TrackHead(neckGoal, headGoal);
        }
        hipJoints = MiddleOfHipJoints();
        handContact = new(actor.rig.Figure);
        leftHand = new(moCapSke, isLeft: true);
        rightHand = new(moCapSke, isLeft: false);
        _faceProxyWrapper = new(actor.rig.mpr);
        blinker = new(_faceProxyWrapper);
        motion = OperStackCom.Get.BeginMotion(actor, blinker.Finish);
        actor.isPlaying = false;   // or its animation would overwrite the captured pose
        _vrmLookAtHead = actor.rig.Figure.Get<LookAtHead>();
        startOfFace = (actor.rig.mpr.GetWeights(), actor.rig.mpr.Posed);
        if (followsFace && previous?.actor == actor && previous.HasPosedFace)
        {
            startOfFace = previous.startOfFace;
            actor.rig.mpr.SetWeights(startOfFace.Weights);
            actor.rig.mpr.Posed = startOfFace.Posed;
        }
    }

    /// <summary>Whether a command or a drag has just edited the figure.</summary>
    public bool IsEdited => motion.IsEdited;

    /// <summary>Whether the figure has not caught up with the landmarks yet.</summary>
    public bool IsMoving { get; private set; }

    /// <summary>Advances one frame. Once the figure has caught up with the landmarks, it is not touched again until they change.</summary>
    public void Update(float seconds, bool blinks)
    {
        if (graphDataHolder.worldPosePacket is { } pose)
        {
            if (startsAgain) ReturnHiddenLimbs();
            startsAgain = false;
            body.UpdatePosePointPositions(pose);
            handContact.Track(pose);
        }
        if (followsHands && body.HasMovedLeftArm) leftHand.Relax(startOfHands);
        if (followsHands && body.HasMovedRightArm) rightHand.Relax(startOfHands);
        var moves = body.Update();
        if (IsNew(graphDataHolder.leftHandPacket, ref lastLeftHand)) leftHand.UpdateHandPointPositions(lastLeftHand!);
        if (IsNew(graphDataHolder.rightHandPacket, ref lastRightHand)) rightHand.UpdateHandPointPositions(lastRightHand!);
        if (IsNew(graphDataHolder.facePacket, ref lastFace)) UpdateFacePointPositions(lastFace!);
        UpdateExpression();
        moves |= leftHand.Update() | rightHand.Update() | UpdateHead() | handContact.IsMoving;
        blinker.UpdateBlink(Math.Max(seconds, 1e-3f), blinks);
        if (moves) CopyPoseToActor();
        else if (IsMoving) HandOverToRig();
        IsMoving = moves;
        _vrmLookAtHead?.LookAt(LayerCom.Get.cameraMain.Transform.Position);
    }

    /// <summary>Follows a film that starts again as at its beginning. Until somebody is found there, the figure keeps its pose.</summary>
    public void Restart() => startsAgain = true;


    /// <summary>Lets the figure arrive at once at the pose that it is easing toward. One that has arrived takes no newer pose.</summary>
    public void Finish()
    {
        for (var frame = 0; frame < MaxFramesToFinish && IsMoving; frame++) Update(FrameSeconds, blinks: false);
    }

    /// <summary>The figure keeps the pose that it has reached.</summary>
    public void OnStop()
    {
        moCapSke.Dispose();
        if (!actor.Alive()) return;
        blinker.Finish();
        HandOverToRig();
        motion.End();
    }

    /// <summary>Limbs that a film doesn't show when it starts again are as they were the first time.</summary>
    void ReturnHiddenLimbs()
    {
        var now = new HumanPose();
        moCapSke.Read(now);
        moCapSke.Write(start);
        body.Restart();
        moCapSke.Write(now);
    }

    /// <summary>Whether these bones are still as this capture has left them.</summary>
    bool HasPosed(HumanBone first, HumanBone last, HumanPose current)
    {
        for (var bone = first; bone <= last; bone++)
            if (Vector3.Distance(hp[bone], current[bone]) > UnchangedDegrees) return false;
        return true;
    }

    bool HasPosedFace
    {
        get
        {
            if (capturedFace == null || actor.rig.mpr.Posed.Count > 0) return false;
            var now = actor.rig.mpr.GetWeights();
            return now.Keys.Union(capturedFace.Keys)
                .All(shape => Math.Abs(now.GetValueOrDefault(shape) - capturedFace.GetValueOrDefault(shape)) < UnchangedWeight);
        }
    }

    Quaternion OnChest(HumanBone bone) => Quaternion.Conjugate(moCapSke[HumanBone.UpperChest].FromRest) * moCapSke[bone].FromRest;

    void TrackHead(Quaternion neckGoal, Quaternion headGoal)
    {
        neck.Track(neckGoal, OnChest(HumanBone.Neck));
        head.Track(headGoal, OnChest(HumanBone.Head));
    }

    static bool IsNew(TrackingPacket? latest, ref TrackingPacket? last)
    {
        if (latest == last) return false;
        last = latest;
        return true;
    }

    void UpdateFacePointPositions(TrackingPacket face)
    {
        var rotation = PoseViewHelper.RotateVectors(
            -Vector3.UnitX, Vector3.UnitY, face[FacePoint.Left] - face[FacePoint.Right], face[FacePoint.Top] - face[FacePoint.Bottom]);
        // Relative to where the chest will be: after a flip both have a long way to go, and no other face may come.
        var turn = Quaternion.Conjugate(body.ChestGoal) * rotation;
        var degrees = Maths.Angle(Quaternion.Identity, turn);
        if (degrees > MaxHeadTurnDegrees) turn = Quaternion.Slerp(Quaternion.Identity, turn, MaxHeadTurnDegrees / degrees);
        TrackHead(Quaternion.Slerp(Quaternion.Identity, turn, 0.5f), turn);

        var nose = face[FacePoint.NoseBottom];
        var ratio = Vector3.Distance(nose, face[FacePoint.RipBottom]) / Vector3.Distance(nose, face[FacePoint.RipTop]);
        if (!float.IsFinite(ratio)) return;
        var opening = Math.Clamp(ratio - ClosedMouthRatio, 0, MaxMouthOpening);
        // A photograph repeats its face. Writing it again would reopen the mouth after an undo, and that edit would discard the redo.
        if (opening == lastMouthOpening) return;
        lastMouthOpening = opening;
        actor.rig.mpr.Posed = ImmutableDictionary<string, float>.Empty;   // the figure is no longer asleep
        _faceProxyWrapper.WriteData(BlendShapePreset.A, opening);
        capturedFace = actor.rig.mpr.GetWeights();
    }

    /// <summary>Sets the shapes that the figure has.</summary>
    void UpdateExpression()
    {
        if (graphDataHolder.expression is not { } expression || expression == lastExpression) return;
        lastExpression = expression;
        foreach (var (name, weight) in expression.Weights)
            if (actor.rig.mpr.shapeDict.TryGetValue(name, out var shape)) shape.Set(weight * 100);
        capturedFace = actor.rig.mpr.GetWeights();
    }

    bool UpdateHead()
    {
        if (!(neck.Ease() | head.Ease())) return false;
        var chest = moCapSke[HumanBone.UpperChest].FromRest;
        moCapSke[HumanBone.Neck].FromRest = chest * neck.LastRotation;
        moCapSke[HumanBone.Head].FromRest = chest * head.LastRotation;
        return true;
    }

    void CopyPoseToActor()
    {
        moCapSke.Read(hp);
        hp.Position = new(float.NaN);   // A position that is not finite is skipped, so the hips stay where they are.
        actor.rig.SetHumanPose(hp);
        if (body.HasMovedLegs) Grounding.SetDown(actor.rig.Figure, onHands: false);
        else KeepFeet();
        handContact.Apply(body.HasMovedLeftArm, body.HasMovedRightArm);
        // The figure may lie on an elbow, which has moved with its hand.
        if (body.HasMovedLegs) Grounding.SetDown(actor.rig.Figure, onHands: true);
        actor.rig.Figure.Read(hp);   // for the next capture
        EventManager.Post(MoCapManager.FIGURE_MOVED);
    }

    /// <summary>The legs keep their directions while the pelvis leans, so the feet stay if the hip joints do.</summary>
    void KeepFeet()
    {
        if (hipJoints is not { } before || MiddleOfHipJoints() is not { } now) return;
        var figure = actor.rig.Figure;
        figure.Bone(HumanBone.Hips)!.Position += figure.Transform.ToWorld(before) - figure.Transform.ToWorld(now);
    }

    /// <summary>In the space of the figure.</summary>
    Vector3? MiddleOfHipJoints()
    {
        var figure = actor.rig.Figure;
        return figure.Bone(HumanBone.LeftUpperLeg) is { } left && figure.Bone(HumanBone.RightUpperLeg) is { } right
            ? figure.Transform.ToLocal((left.Position + right.Position) / 2)
            : null;
    }

    /// <summary>Otherwise the next slider or handle would start from the pose before the capture.</summary>
    void HandOverToRig()
    {
        actor.rig.AfterUpdatePose();
        actor.rig.SyncAllIK();
    }
}
