/*
 * Lets tests pose a figure by grabbing a named handle, moving it over some frames and releasing
 * it. Grabbing and releasing recompute the solver's weights and store the pose. A frame restores
 * that pose, turns the poses of held handles into goals, solves, and then puts the handles back on
 * their bones. A handle must be held before a frame heeds it, and whoever moves it must do so
 * between frames, because the end of a frame overwrites its pose.
 */
using System.Numerics;

namespace Tovix.Platform.Tests;

/// <summary>Drives the solver through handles, the way the engine's rig does when an artist drags them.</summary>
sealed class Poser
{
    public enum Kind { End, Bend, Shoulder, Body, Spine, Pelvis }

    public sealed class Handle(string name, Kind kind, Transform bone, End? end = null)
    {
        public readonly string Name = name;
        public readonly Kind Kind = kind;
        public readonly Transform Bone = bone;
        public readonly End? End = end;
        public Vector3 Position;
        /// <summary>
        /// The bone's pose at the last SyncHandles. Position and Rotation equal it until a caller
        /// changes them, which is how Moved tells a dragged handle from one that only followed.
        /// </summary>
        public Vector3 BonePosition;
        public Quaternion Rotation;
        public Quaternion BoneRotation;
        public bool IsHeld;
        /// <summary>
        /// Set whenever weights are rebuilt, so that the next frame passes on the goal of a held
        /// handle even if nobody moved it.
        /// </summary>
        public bool IsGoalStale;
        /// <summary>At 1 the limb keeps its end in place while the body moves.</summary>
        public float Blend;

        public bool Moved => Position != BonePosition || Rotation != BoneRotation;
    }

    /// <summary>
    /// These must match the keys added by the constructor, including the lower case of "spine",
    /// because the lookup is exact and throws for an unknown name.
    /// </summary>
    public static readonly string[] Names =
    [
        "LeftHand", "RightHand", "LeftFoot", "RightFoot", "LeftForeArm", "RightForeArm", "LeftLeg",
        "RightLeg", "LeftShoulder", "RightShoulder", "Body", "spine", "Pelvis",
    ];

    public readonly Person Person;
    public readonly BodySolver Solver;
    readonly Dictionary<string, Handle> handles = [];
    /// <summary>
    /// World position of the spine's root when the pelvis was grabbed. It is the fixed point around
    /// which the hips turn, and fromWaist is the way from there to the hips in the hips' own axes.
    /// </summary>
    Vector3 waist;
    Vector3 fromWaist;

    public Poser(Person person, int iterations = 0)
    {
        Person = person;
        // A solver that is already on the model is reused, but its iterations are overwritten.
        Solver = person.Model.Get<BodySolver>() ?? person.Model.Add<BodySolver>();
        Solver.Iterations = iterations;
        (End, string, string)[] limbs =
        [
            (End.LeftHand, "LeftHand", "LeftForeArm"),
            (End.RightHand, "RightHand", "RightForeArm"),
            (End.LeftFoot, "LeftFoot", "LeftLeg"),
            (End.RightFoot, "RightFoot", "RightLeg"),
        ];
        foreach (var (end, hand, elbow) in limbs)
        {
            Add(hand, Kind.End, hand, end);
            Add(elbow, Kind.Bend, elbow, end);
            // Relies on the enum listing the hands before LeftFoot: feet get 1 and hands 0.
            handles[hand].Blend = end >= End.LeftFoot ? 1 : 0;
        }
        // Shoulders carry the end of their arm, so that holding one drives that arm in
        // RebuildWeights.
        Add("LeftShoulder", Kind.Shoulder, "LeftShoulder", End.LeftHand);
        Add("RightShoulder", Kind.Shoulder, "RightShoulder", End.RightHand);
        Add("Body", Kind.Body, "Hips");
        Add("spine", Kind.Spine, "Neck");
        Add("Pelvis", Kind.Pelvis, "Hips");
        SyncHandles();
    }

    /// <summary>Creates an adult with hanging, slightly bent arms.</summary>
    public static Poser Standing(int iterations = 0)
    {
        var person = new Person();
        // Must come before the constructor, which places the handles on the bones as they are
        // then.
        Relax(person);
        return new(person, iterations);
    }

    public static void Relax(Person person)
    {
        var pose = person.Humanoid.Read();
        pose[HumanBone.LeftUpperArm] = new(0, 0, 77);
        pose[HumanBone.RightUpperArm] = new(0, 0, -77);
        pose[HumanBone.LeftLowerArm] = new(0, 12, 0);
        pose[HumanBone.RightLowerArm] = new(0, -12, 0);
        person.Humanoid.Write(pose);
    }

    void Add(string name, Kind kind, string bone, End? end = null) => handles[name] = new(name, kind, Person[bone], end);

    public Handle this[string name] => handles[name];
    public Transform Bone(string name) => Person[name];

    public void SyncHandles()
    {
        foreach (var handle in handles.Values)
        {
            handle.Position = handle.BonePosition = handle.Bone.Position;
            handle.Rotation = handle.BoneRotation = handle.Bone.Rotation;
        }
    }

    public void Grab(string name)
    {
        handles[name].IsHeld = true;
        Solver.Weight = 1;
        if (handles[name].Kind == Kind.Pelvis)
        {
            var hips = Person["Hips"];
            waist = Person["Spine"].Position;
            fromWaist = Vector3.Transform(hips.Position - waist, Quaternion.Inverse(hips.Rotation));
            // Has to follow the reading of the waist and precede RebuildWeights, which stores the
            // pose.
            Person["Spine"].SetParent(hips.Parent);   // keeps the chest still
        }
        RebuildWeights();
    }

    public void Release(string name)
    {
        handles[name].IsHeld = false;
        if (handles[name].Kind == Kind.Pelvis) Person["Spine"].SetParent(Person["Hips"]);
        RebuildWeights();
    }

    /// <summary>
    /// Body, spine and pelvis handles have no end and match null. Limb and shoulder handles match
    /// only with their own end, so IsHolding(Kind.End) alone finds nothing.
    /// </summary>
    bool IsHolding(Kind kind, End? end = null) => handles.Values.Any(h => h.IsHeld && h.Kind == kind && h.End == end);

    // Recomputes all weights from the held handles and stores the current pose, so that nothing jumps.
    void RebuildWeights()
    {
        var pelvis = IsHolding(Kind.Pelvis);
        var body = IsHolding(Kind.Body);
        foreach (var handle in handles.Values.Where(h => h.Kind == Kind.End))
        {
            var end = handle.End!.Value;
            // Holding LeftForeArm drives the left arm although LeftHand is free. Holding the body
            // or pelvis drives both feet, which keeps them from following the hips.
            var isDriven = IsHolding(Kind.End, end) || IsHolding(Kind.Bend, end) || IsHolding(Kind.Shoulder, end)
                || end >= End.LeftFoot && (pelvis || body);
            if (!handle.IsHeld) Solver[end].ClearGoal();
            if (!IsHolding(Kind.Bend, end)) Solver[end].Limb.BendGoal = null;
            Solver[end].SetWeights(isDriven ? 1 : 0, isDriven ? 1 : 0);
            Solver[end].Limb.BlendWeight = isDriven ? 1 : handle.Blend;
        }
        // The pelvis wins if both are held. With the body alone, Pelvis gets weights 0 and 1 and
        // Body gets 1 and 0; with the pelvis, they get 1 and 1, and 0 and 0.
        Solver[End.Pelvis].SetWeights(pelvis ? 1 : 0, pelvis || body ? 1 : 0);
        Solver[End.Body].SetWeights(body && !pelvis ? 1 : 0, 0);
        Solver.Spine.Weight = IsHolding(Kind.Spine) ? 1 : 0;
        Solver.Store();
        foreach (var handle in handles.Values) handle.IsGoalStale = true;
    }

    void ApplyGoal(Handle handle)
    {
        if (!handle.IsGoalStale && !handle.Moved) return;   // it only followed its bone, so keep the previous goal
        handle.IsGoalStale = false;
        var position = handle.Position;
        var rotation = handle.Rotation;
        switch (handle.Kind)
        {
            case Kind.End: Solver[handle.End!.Value].SetGoal(position, rotation); break;
            case Kind.Bend: Solver[handle.End!.Value].Limb.BendGoal = position; break;
            case Kind.Shoulder: handle.Bone.Rotation = rotation; break;
            case Kind.Spine: Solver.Spine.Goal = position; break;
            // Only the rotation counts; the handle's position is ignored. With the rotation from
            // the grab, the goal is where the hips were then.
            case Kind.Pelvis: Solver[End.Pelvis].SetGoal(waist + Vector3.Transform(fromWaist, rotation), rotation); break;
            // While the pelvis is held, a body handle sets no goal. Releasing the pelvis marks the
            // goals stale, so the body's is applied in the next frame.
            case Kind.Body when !IsHolding(Kind.Pelvis):
                Solver[End.Pelvis].SetGoal(position, rotation);
                Solver[End.Body].SetGoal(position, rotation);
                break;
        }
    }

    /// <summary>Runs one frame with the handles' current poses.</summary>
    public void Frame()
    {
        // Comes before the goals because a shoulder's goal is written straight to its bone, which
        // restoring afterwards would undo.
        if (handles.Values.Any(h => h.IsHeld)) Solver.Restore();
        foreach (var handle in handles.Values)
            if (handle.IsHeld) ApplyGoal(handle);
        ((ISolve)Solver).Solve(default);
        SyncHandles();
    }

    public void Frames(int count)
    {
        for (var i = 0; i < count; i++) Frame();
    }

    /// <summary>Moves a handle to a pose over several frames and keeps holding it.</summary>
    public void Hold(string name, Vector3 position, Quaternion? rotation = null, int frames = 5)
    {
        var handle = handles[name];
        if (!handle.IsHeld) Grab(name);
        // Read once, since each frame puts the handle back on its bone. With 5 frames, t runs from
        // 0.2 to 1, so the last frame aims exactly at the target.
        var from = handle.Position;
        var startRotation = handle.Rotation;
        for (var i = 1; i <= frames; i++)
        {
            var t = (float)i / frames;
            handle.Position = Vector3.Lerp(from, position, t);
            handle.Rotation = rotation is { } to ? Quaternion.Slerp(startRotation, to, t) : startRotation;
            Frame();
        }
    }

    public void Drag(string name, Vector3 position, Quaternion? rotation = null, int frames = 5)
    {
        Hold(name, position, rotation, frames);
        Release(name);
    }

    /// <summary>
    /// The offset and rotation are in world axes, and the rotation is applied after the present
    /// one. A null rotation makes the product null, so Hold keeps the starting rotation.
    /// </summary>
    public void HoldBy(string name, Vector3 offset, Quaternion? rotation = null, int frames = 5) =>
        Hold(name, handles[name].Position + offset, rotation * handles[name].Rotation, frames);
}
