using System.Numerics;
using Google.Protobuf;
using Tovix.Platform;
using Tovix3;
using Frame = Tovix3.Frame;

namespace Tovix.Content;

/// <summary>Builds the pose libraries by applying each pose to the reference skeleton and storing its local rotations.</summary>
/// <param name="reference">The reference skeleton, at the origin. Its pose is overwritten.</param>
sealed class PoseLibraries(Humanoid reference, Func<string, Humanoid> figure)
{
    /// <summary>Gestures that both hands make together.</summary>
    static readonly string[] bothHands = ["open", "fist", "loose"];

    public void Make(Output output)
    {
        var file = PosesFile.Read();
        var bodyPoses = file.Poses.SelectMany(p => Keys(p.Name), (p, key) => (key, Frame(p)))
            .Concat(file.Poses.SelectMany(p => p.Fits.Keys, (p, id) => (PoseInfos.FittedKey(p.Name, id), Frame(p, id))));
        Write(output, "basic", bodyPoses, file.Hands, new() { poses = [.. file.Poses.Select(Clip)] });

        var roles = file.Pairs[0].Figures.Select(f => f.Role).ToArray();
        var libraries = roles.Select((role, i) => Library(role, file.Pairs.SelectMany(pair => Fitted(pair, i)))).ToArray();
        Write(output, "pair", file.Pairs.Select(pair => (pair.Name, libraries[0].List[pair.Name].Pose)), file.PairHands, new()
        {
            isMutiActor = true,
            actors = [.. roles],
            libs = [.. libraries.Select(l => l.ToByteArray())],
            poses = [.. file.Pairs.Select(p => new ClipInfo { name = p.Title, icon = p.Name, stateName = p.Name, type = p.Kind })],
        });
        WriteTestPackage(output, file);
    }

    /// <summary>The poses that the test harness asks for by their codes. They are a loose file, so that no menu lists them.</summary>
    void WriteTestPackage(Output output, PosesFile file)
    {
        const string Id = "pose_cp1_006";
        Frame Pose(string name) => Frame(file.Poses.First(p => p.Name == name));
        var head = new Frame { Nodes = { Pose("thinking").Nodes.Where(n => n.Path is nameof(HumanBone.Neck) or nameof(HumanBone.Head)) } };
        var hands = Gestures(file.Hands.First(p => p.Name == "peace")).Select(g => (g.Key.Replace("peace", "h_1_1"), g.Pose));
        var library = Library(Id, [("p_1_2", Pose("waving")), ("p_2_2", Pose("running")), ("2", head), .. hands]);
        output.File($"Tovix3TestRes/Pose/{Id}.txp", new PackageWriter(Id).AddBytes($"{Id}.bytes", library.ToByteArray()).ToBytes());
    }

    /// <summary>The pose menu and the gesture menu list the same packages, so every package holds both poses and gestures.</summary>
    void Write(Output output, string id, IEnumerable<(string, Frame)> poses, PoseDesign[] gestures, PoseInfos infos)
    {
        infos.lHands = [.. gestures.Select(Clip)];
        infos.rHands = [.. gestures.Select(Clip)];
        var package = output.Library($"pose/ch/movable/{id}");
        package.AddBytes($"{id}.bytes", Library(id, poses.Concat(gestures.SelectMany(Gestures))).ToByteArray());
        package.AddData($"{id}.asset", infos);
    }

    /// <summary>Each pose is also stored under a key for each hand, so that one hand can take its part of any pose.</summary>
    static string[] Keys(string name) => [name, "l" + name, "r" + name];

    static PoseLib Library(string name, IEnumerable<(string Key, Frame Pose)> poses)
    {
        var library = new PoseLib { Name = name };
        foreach (var (key, pose) in poses) library.List.Add(key, new PoseLibItem { Name = key, Pose = pose });
        return library;
    }

    static ClipInfo Clip(PoseDesign pose) => new()
    {
        name = pose.Title,
        icon = pose.Name,
        stateName = pose.Name,
        type = pose.Kind,
        isMixedHand = bothHands.Contains(pose.Name),
        propInfos = pose.Prop is not { } prop ? [] :
        [
            new()
            {
                id = prop.Id,
                boneName = prop.Bone,
                posX = prop.At[0],
                posY = prop.At[1],
                posZ = prop.At[2],
                quaX = prop.Turn[0],
                quaY = prop.Turn[1],
                quaZ = prop.Turn[2],
            },
        ],
    };

    /// <summary>Stores the fingers of both hands, so that a gesture can be applied to either or both.</summary>
    IEnumerable<(string Key, Frame Pose)> Gestures(PoseDesign gesture)
    {
        var pose = gesture.Make();
        foreach (var (muscle, value) in gesture.Muscles) pose[muscle + 20] = value;
        var whole = Frame(pose);
        var fingers = new Frame { Nodes = { whole.Nodes.Where(n => Enum.TryParse<HumanBone>(n.Path, out var bone) && bone.IsFinger()) } };
        return new[] { "l", "r" }.Select(side => (side + gesture.Name, fingers));
    }

    /// <summary>One role's part of a pair's pose: as designed, and for all other figures.</summary>
    IEnumerable<(string Key, Frame Pose)> Fitted(PairDesign pair, int index)
    {
        var role = pair.Figures[index];
        return role.Fits.Keys.Select(ids => (PoseInfos.FittedKey(pair.Name, ids), Frame(Placed(role, ids.Split('+')[index], ids))))
            .Prepend((pair.Name, Frame(Placed(role, role.Role))));
    }

    /// <summary>A pose in a pair relative to the scene origin, where actors are added, in units of the figure's own height.</summary>
    HumanPose Placed(RoleDesign role, string id, string? fit = null)
    {
        var actor = figure(id);
        var placement = new SceneObject("stand").Transform;
        placement.LocalPosition = new(role.Place[0], 0, role.Place[1]);
        placement.LocalEuler = new(0, role.Turn, 0);
        actor.Write(role.Make(fit), placement);
        placement.Object.DestroyNow();
        return actor.Read();
    }

    Frame Frame(PoseDesign design, string? figure = null)
    {
        var frame = Frame(design.Make(figure));
        frame.Face.Add(design.Face);
        if (figure != null && design.Fits[figure].Prop is { } prop)
            frame.Props.Add(new PoseProp
            {
                Id = prop.Id,
                Bone = prop.Bone,
                PosOffset = ToPosition(new(prop.At)),
                QuaOffset = ToPosition(new(prop.Turn)),
            });
        return frame;
    }

    Frame Frame(HumanPose pose)
    {
        reference.Write(pose);
        var frame = new Frame();
        for (var i = 0; i < HumanBones.Count; i++)
            if (reference.Bone((HumanBone)i) is { } bone)
                frame.Nodes.Add(Node(((HumanBone)i).ToString(), i == 0 ? bone.LocalPosition : Vector3.Zero, bone.LocalRotation));
        frame.Nodes.Add(Node("Root", pose.Position, pose.Rotation));
        return frame;
    }

    static NodeTransform Node(string path, Vector3 position, Quaternion rotation) => new()
    {
        Path = path,
        Position = ToPosition(position),
        Rotation = new() { X = rotation.X, Y = rotation.Y, Z = rotation.Z, W = rotation.W },
        Scale = new(),
    };

    static Position ToPosition(Vector3 v) => new() { X = v.X, Y = v.Y, Z = v.Z };
}
