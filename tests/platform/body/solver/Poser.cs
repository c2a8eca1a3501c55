using System.Numerics;

namespace Tovix.Platform.Tests;

/// <summary>A figure with handles, dragged as an artist drags them.</summary>
sealed class Poser
{
    public enum Kind { End, Bend, Shoulder, Body, Spine, Pelvis }

    public sealed class Handle(string name, Kind kind, Transform bone, End? end = null)
    {
        public readonly string Name = name;
        public readonly Kind Kind = kind;
        public readonly Transform Bone = bone;
        public readonly End? End = end;
        public Vector3 Position, BonePosition;
        public Quaternion Rotation, BoneRotation;
        public bool Touched, Fresh;
        /// <summary>The limb keeps its end in place while the body moves.</summary>
        public float Blend;

        public bool Moved => Position != BonePosition || Rotation != BoneRotation;
    }

    public static readonly string[] Names =
    [
        "LeftHand", "RightHand", "LeftFoot", "RightFoot", "LeftForeArm", "RightForeArm", "LeftLeg", "RightLeg", "LeftShoulder", "RightShoulder", "Body", "spine", "Pelvis",
    ];

    public readonly Person Person;
    public readonly BodySolver Solver;
    readonly Dictionary<string, Handle> handles = [];
    Vector3 waist, fromWaist;

    public Poser(Person person, int iterations = 0)
    {
        Person = person;
        Solver = person.Model.Get<BodySolver>() ?? person.Model.Add<BodySolver>();
        Solver.Iterations = iterations;
        foreach (var (end, hand, elbow) in new[] { (End.LeftHand, "LeftHand", "LeftForeArm"), (End.RightHand, "RightHand", "RightForeArm"), (End.LeftFoot, "LeftFoot", "LeftLeg"), (End.RightFoot, "RightFoot", "RightLeg") })
        {
            Add(hand, Kind.End, hand, end);
            Add(elbow, Kind.Bend, elbow, end);
            handles[hand].Blend = end >= End.LeftFoot ? 1 : 0;
        }
        Add("LeftShoulder", Kind.Shoulder, "LeftShoulder", End.LeftHand);
        Add("RightShoulder", Kind.Shoulder, "RightShoulder", End.RightHand);
        Add("Body", Kind.Body, "Hips");
        Add("spine", Kind.Spine, "Neck");
        Add("Pelvis", Kind.Pelvis, "Hips");
        Follow();
    }

    /// <summary>An adult at ease: the arms hang, a little bent.</summary>
    public static Poser Standing(int iterations = 0)
    {
        var person = new Person();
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

    public void Follow()
    {
        foreach (var handle in handles.Values)
            (handle.Position, handle.Rotation) = (handle.BonePosition, handle.BoneRotation) = (handle.Bone.Position, handle.Bone.Rotation);
    }

    public void Touch(string name)
    {
        handles[name].Touched = true;
        Solver.Weight = 1;
        if (handles[name].Kind == Kind.Pelvis)
        {
            var hips = Person["Hips"];
            waist = Person["Spine"].Position;
            fromWaist = Vector3.Transform(hips.Position - waist, Quaternion.Inverse(hips.Rotation));
            Person["Spine"].SetParent(hips.Parent);   // so the chest stays
        }
        Anew();
    }

    public void LetGo(string name)
    {
        handles[name].Touched = false;
        if (handles[name].Kind == Kind.Pelvis) Person["Spine"].SetParent(Person["Hips"]);
        Anew();
    }

    bool Touches(Kind kind, End? end = null) => handles.Values.Any(h => h.Touched && h.Kind == kind && h.End == end);

    // The touched handles decide all weights, and all start anew from the body as it stands: so nothing jumps.
    void Anew()
    {
        var (pelvis, body) = (Touches(Kind.Pelvis), Touches(Kind.Body));
        foreach (var handle in handles.Values.Where(h => h.Kind == Kind.End))
        {
            var end = handle.End!.Value;
            var weighs = Touches(Kind.End, end) || Touches(Kind.Bend, end) || Touches(Kind.Shoulder, end) || end >= End.LeftFoot && (pelvis || body);
            if (!handle.Touched) Solver[end].Release();
            if (!Touches(Kind.Bend, end)) Solver[end].Limb.BendGoal = null;
            Solver[end].Weigh(weighs ? 1 : 0, weighs ? 1 : 0);
            Solver[end].Limb.Mapping = weighs ? 1 : handle.Blend;
        }
        Solver[End.Pelvis].Weigh(pelvis ? 1 : 0, pelvis || body ? 1 : 0);
        Solver[End.Body].Weigh(body && !pelvis ? 1 : 0, 0);
        Solver.Spine.Weight = Touches(Kind.Spine) ? 1 : 0;
        Solver.Store();
        foreach (var handle in handles.Values) handle.Fresh = true;
    }

    void Write(Handle handle)
    {
        if (!handle.Fresh && !handle.Moved) return;   // it only followed its bone: the last goal holds
        handle.Fresh = false;
        var (place, turn) = (handle.Position, handle.Rotation);
        switch (handle.Kind)
        {
            case Kind.End: Solver[handle.End!.Value].Goal(place, turn); break;
            case Kind.Bend: Solver[handle.End!.Value].Limb.BendGoal = place; break;
            case Kind.Shoulder: handle.Bone.Rotation = turn; break;
            case Kind.Spine: Solver.Spine.Goal = place; break;
            case Kind.Pelvis: Solver[End.Pelvis].Goal(waist + Vector3.Transform(fromWaist, turn), turn); break;
            case Kind.Body when !Touches(Kind.Pelvis):
                Solver[End.Pelvis].Goal(place, turn);
                Solver[End.Body].Goal(place, turn);
                break;
        }
    }

    /// <summary>One frame; the handles have been moved.</summary>
    public void Frame()
    {
        if (handles.Values.Any(h => h.Touched)) Solver.Restore();
        foreach (var handle in handles.Values)
            if (handle.Touched) Write(handle);
        ((ISolve)Solver).Solve(default);
        Follow();
    }

    public void Frames(int count)
    {
        for (var i = 0; i < count; i++) Frame();
    }

    /// <summary>Moves a handle there within some frames, and leaves it touched.</summary>
    public void Hold(string name, Vector3 position, Quaternion? rotation = null, int frames = 5)
    {
        var handle = handles[name];
        if (!handle.Touched) Touch(name);
        var (from, turn) = (handle.Position, handle.Rotation);
        for (var i = 1; i <= frames; i++)
        {
            var t = (float)i / frames;
            handle.Position = Vector3.Lerp(from, position, t);
            handle.Rotation = rotation is { } to ? Quaternion.Slerp(turn, to, t) : turn;
            Frame();
        }
    }

    public void Drag(string name, Vector3 position, Quaternion? rotation = null, int frames = 5)
    {
        Hold(name, position, rotation, frames);
        LetGo(name);
    }

    public void HoldBy(string name, Vector3 way, Quaternion? turn = null, int frames = 5) =>
        Hold(name, handles[name].Position + way, turn * handles[name].Rotation, frames);
}

/// <summary>All bones of a figure at one moment.</summary>
sealed class Snap(Person person)
{
    readonly Dictionary<string, (Vector3 Position, Quaternion Local, Vector3 LocalPosition)> bones =
        person.Bones.ToDictionary(b => b.Key, b => (b.Value.Position, b.Value.LocalRotation, b.Value.LocalPosition));

    public Vector3 this[string bone] => bones[bone].Position;

    /// <summary>Metres that the farthest bone has moved since; of those within some bones, or of all others.</summary>
    public float Moved(string[]? within = null, string[]? except = null) => bones.Max(b =>
        within != null && !Within(b.Key, within) || except != null && Within(b.Key, except) ? 0 : (person[b.Key].Position - b.Value.Position).Length());

    public float Turned(params string[] within) => bones.Max(b => Within(b.Key, within) ? Maths.Angle(b.Value.Local, person[b.Key].LocalRotation) : 0);

    /// <summary>Metres that any bone but the hips has grown or shrunk.</summary>
    public float Stretched() => bones.Max(b => b.Key == "Hips" ? 0 : Math.Abs(person[b.Key].LocalPosition.Length() - b.Value.LocalPosition.Length()));

    bool Within(string bone, string[] tops) => tops.Any(t => person[bone].IsWithin(person[t]));
}
