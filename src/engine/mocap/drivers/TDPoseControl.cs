using System.Numerics;
using Tovix.Platform;
using static RuruzAdi.PositionIndex;

namespace RuruzAdi;

/// <summary>
/// Poses humanoids from body landmarks in two ways. Every frame, markers pull a standard skeleton by full-body IK, and its pose is
/// copied to the capture runner's actor. On request, <see cref="UpdatePose"/> rotates the bones of this object's own avatar directly.
/// </summary>
public sealed partial class TDPoseControl : Component, IUpdate, ILateUpdate
{
    const float HipMarkerHeightGain = 10;

    static readonly (End End, PositionIndex Goal, PositionIndex? BendGoal)[] Effectors =
    [
        (End.Body, hip, null),
        (End.LeftHand, leftHand, leftArm),
        (End.RightHand, rightHand, rightArm),
        (End.LeftShoulder, leftShoulder, null),
        (End.RightShoulder, rightShoulder, null),
        (End.LeftFoot, leftFoot, leftLeg),
        (End.RightFoot, rightFoot, rightLeg),
        (End.LeftThigh, leftThigh, null),
        (End.RightThigh, rightThigh, null),
    ];

    readonly Dictionary<PositionIndex, Transform> li = [];
    readonly Dictionary<PositionIndex, Vector3> motionData = [];
    readonly HumanPose solvedPose = new();
    SceneObject? markers;
    BodySolver? ik;

    [Template] public TovixSolution? solution;

    public bool isCapture => motionData.Count > 0;

    public void Init()
    {
        Dipose();
        MeasureRestPose();
        markers = new SceneObject();
        foreach (var index in Enum.GetValues<PositionIndex>())
        {
            li[index] = new SceneObject(index.ToString(), markers.Transform).Transform;
            li[index].LocalScale = new(0.05f);
        }
        var skeleton = Resources.Load<SceneObject>("Mocap/STD")!.Copy();
        ik = skeleton.Get<BodySolver>() ?? skeleton.Add<BodySolver>();
        ik.RestoreFirst = true;
        // The markers have no rotation, so the hands turn with their arms.
        ik[End.LeftHand].Limb.KeepRotation = ik[End.RightHand].Limb.KeepRotation = 0;
    }

    /// <summary>Removes the markers and the standard skeleton.</summary>
    public void Dipose()
    {
        li.Clear();
        markers?.DestroyNow();
        ik?.Object.DestroyNow();
        markers = null;
        ik = null;
    }

    /// <summary>Takes one frame of body landmarks, converted so that a person who faces the camera faces +Z.</summary>
    public void SetNormalList(IReadOnlyList<Landmark> body)
    {
        for (var i = 0; i < body.Count; i++) motionData[(PositionIndex)i] = -ConvertPoint(body, i);
        void Derive(PositionIndex point, PositionIndex from, PositionIndex to, float amount)
        {
            if (motionData.TryGetValue(from, out var start) && motionData.TryGetValue(to, out var end))
                motionData[point] = Vector3.Lerp(start, end, amount);
        }
        Derive(hip, leftThigh, rightThigh, 0.5f);
        Derive(neck, leftShoulder, rightShoulder, 0.5f);
        Derive(head, neck, Nose, 0.5f);
        Derive(spine, hip, neck, 0.3f);
        Derive(abdomenUpper, hip, neck, 0.7f);
    }

    public static Vector3 ConvertPoint(IReadOnlyList<Landmark> body, int index) => body[index].Position;

    protected override void Destroyed() => Dipose();

    void IUpdate.Update(in Tick frame)
    {
        if (solution?.targetAnim is not { } actor || !ik.Alive()) return;
        ik.Get<Humanoid>()!.Read(solvedPose);
        actor.Write(solvedPose);
    }

    void ILateUpdate.LateUpdate(in Tick frame)
    {
        if (!isCapture || !ik.Alive()) return;
        foreach (var (index, marker) in li)
            if (motionData.TryGetValue(index, out var place))
                marker.Position = place * new Vector3(1, index == hip ? HipMarkerHeightGain : 1, 1);
        foreach (var (end, goal, bendGoal) in Effectors)
        {
            if (!motionData.ContainsKey(goal)) continue;   // some detectors find no legs
            ik[end].SetWeights(position: 1, rotation: 0);
            ik[end].SetGoal(li[goal].Position, Quaternion.Identity);
            if (bendGoal is { } joint && motionData.ContainsKey(joint)) ik[end].Limb.BendGoal = li[joint].Position;
        }
    }
}
