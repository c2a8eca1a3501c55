using System.Numerics;
using Tovix.Platform;
using Tovix3.Tools;
using OperTarget = Tovix3.SaveTovixPose.Types.OperTarget;

namespace Tovix3;

/// <summary>Links a figure to its package (pose libraries, faces, attachment points) and converts poses to and from frames.</summary>
public sealed class TovixActor : Component
{
    internal const string Root = "Root";
    const string Camera = "Camera";

    static readonly string[] BoneNames = Enum.GetNames<HumanBone>();   // indexed by HumanBone

    Dictionary<string, Transform> boneDict = [];

    public TovixAsset? asset { get; private set; }

    /// <summary>The ids of the figure's pose libraries, in package order.</summary>
    public List<string> pose_lib { get; } = [];

    /// <summary>Call this right after instantiating the model from its package.</summary>
    public void InitData(TovixAsset asset)
    {
        this.asset = asset;
        InitPoseConfig(asset.bundle);
    }

    void InitPoseConfig(Package package)
    {
        if (package.Load<string>("config.json") is not { } json) return;
        var infos = Json.Read<List<PoseConfigInfo?>>(json, $"config.json of {package}");
        if (infos == null) Log.Info($"获取角色Pose配置异常：{package}     json:{json}");
        else pose_lib.AddRange(infos.SelectMany(static info => info?.pose_lib ?? []));
    }

    /// <summary>Returns a configuration table from the package, or null if it has none by that name.</summary>
    public List<T>? GetConfig<T>(string key) => asset?.GetConfig<T>(key);

    /// <summary>Returns the figure's active descendants by name. If names repeat, the last one wins.</summary>
    public Dictionary<string, Transform> GetBoneDict()
    {
        if (boneDict.Count > 0) return boneDict;
        foreach (var part in Object.AllBelow<Transform>()) boneDict[part.Object.Name] = part;
        return boneDict;
    }

    /// <summary>Shows one of the package's faces and hides the others.</summary>
    public void SwitchFace(int id)
    {
        if (asset?.GetFaceConfig() is not { Count: > 0 } faces)
        {
            Log.Error("没有脸部配置");
            return;
        }
        foreach (var face in faces)
            if (GetBoneDict().GetValueOrDefault(face.face_name) is { } part) part.Object.Active = face.id == id;
    }

    /// <summary>Attaches an object to one of the package's attachment points, aligned with the three markers on its bone.</summary>
    public void SwitchPoint(int id, SceneObject obj)
    {
        if (asset?.GetPointConfig() is not { Count: > 0 } points)
        {
            Log.Error("没有吸附点配置");
            return;
        }
        foreach (var point in points)
            if (point.id == id && GetBoneDict().GetValueOrDefault(point.point_name) is { } bone) Attach(obj.Transform, bone);
    }

    static void Attach(Transform item, Transform bone)
    {
        var x = bone.Children.LastOrDefault(static marker => marker.Object.Name.StartsWith('X'));
        var y = bone.Children.LastOrDefault(static marker => marker.Object.Name.StartsWith('Y'));
        var z = bone.Children.LastOrDefault(marker => !marker.Object.Name.StartsWith('X') && !marker.Object.Name.StartsWith('Y'));
        if (x == null || y == null || z == null) return;
        item.SetParent(bone);
        item.Position = x.Position;
        var up = Maths.Normal(y.Position - x.Position);
        item.Rotation = Maths.Look(z.Forward - up * Vector3.Dot(up, z.Forward), up);
    }

    /// <summary>
    /// Applies a frame to a figure. Bones that are missing from the frame or not active keep their pose. The body keeps its
    /// position unless the frame has a "Root" node.
    /// </summary>
    /// <param name="activeBone">The bones to pose. Null poses all of them, including non-humanoid joints such as toes.</param>
    public static void PlayPose(IKComponent ik, Frame frame, IReadOnlySet<HumanBone>? activeBone = null)
    {
        if (!MessageNumbers.AreInRange(frame)) throw new InvalidDataException("A pose has an endless number");
        var skeleton = ik.GetStandardSkeleton();
        var pose = ik.GetHumanPose();
        var posed = new List<HumanBone>();
        // The body's place and tilt suit the frame's legs. With both legs left out, they would lift the feet off the ground.
        var movesBody = activeBone == null || activeBone.Contains(HumanBone.LeftUpperLeg) || activeBone.Contains(HumanBone.RightUpperLeg);
        List<(Transform Joint, Quaternion Rotation)>? joints = null;
        foreach (var node in frame.Nodes)
        {
            var rotation = ToRotation(node.Rotation);
            if (node.Path is "" or Root)
            {
                if (!movesBody) continue;
                pose.Position = ProtocalTools.StructToVector3(node.Position);
                pose.Rotation = rotation;
            }
            else if (node.Path == Camera) continue;
            else if (Array.IndexOf(BoneNames, node.Path) is >= 0 and var number)
            {
                if (activeBone?.Contains((HumanBone)number) == false) continue;
                if (skeleton.GetAnimator().Bone((HumanBone)number) is not { } bone) Log.Info(node.Path + "找不到骨骼");
                else
                {
                    bone.LocalRotation = rotation;
                    posed.Add((HumanBone)number);
                }
            }
            else if (Enum.TryParse<BonePath>(node.Path, out var path) && $"{path}" == node.Path && ik.GetBindingNode(path) is { } joint)
            {
                if (activeBone == null) (joints ??= []).Add((joint, rotation));
            }
            else Log.Info(node.Path + "找不到骨骼");
        }
        var framePose = skeleton.GetPose();
        foreach (var bone in posed) pose[bone] = framePose[bone];
        ik.SetHumanPose(pose);
        foreach (var (joint, rotation) in joints ?? []) joint.LocalRotation = rotation;
        if (posed.Contains(HumanBone.Head)) ik.mpr.Posed = frame.Face;
    }

    /// <summary>Writes a frame's rotations and hips position straight to the figure's humanoid bones, without retargeting.</summary>
    public static void PlayPose2(Frame frame, IKComponent ik)
    {
        foreach (var node in frame.Nodes.Where(static node => node.Path != ""))
            if (Array.IndexOf(BoneNames, node.Path) is >= 0 and var number && ik.fk.GetBone((HumanBone)number) is { } bone)
            {
                bone.LocalRotation = ToRotation(node.Rotation);
                if (bone == ik.Hips) bone.LocalPosition = ProtocalTools.StructToVector3(node.Position);
            }
            else Log.Info(node.Path + "找不到骨骼");
    }

    /// <summary>Captures the current pose: either the whole body with its position, or the fingers of one hand.</summary>
    public static Frame SavePose(IKComponent ik, OperTarget operType)
    {
        var skeleton = ik.GetStandardSkeleton();
        var pose = ik.GetHumanPose();
        skeleton.SetPose(pose);
        var (first, last) = operType switch
        {
            OperTarget.LeftHand => (HumanBone.LeftThumbProximal, HumanBone.LeftLittleDistal),
            OperTarget.RightHand => (HumanBone.RightThumbProximal, HumanBone.RightLittleDistal),
            _ => (HumanBone.Hips, HumanBone.UpperChest),
        };
        var nodes = new List<NodeTransform>();
        for (var id = first; id <= last; id++)
            if (skeleton.GetAnimator().Bone(id) is { } bone)
                nodes.Add(Node(id.ToString(), bone.LocalRotation,
                    id == HumanBone.Hips ? ik.GetBindingNode(BonePath.Hips)?.LocalPosition ?? default : default));
        if (operType is OperTarget.Pose or OperTarget.Actor)
        {
            foreach (var (path, joint) in ik.ExtraJoints) nodes.Add(Node(path.ToString(), joint.LocalRotation, default));
            nodes.Add(Node(Root, pose.Rotation, pose.Position));
        }
        var frame = ProtocalTools.ArchiveFrame(nodes);
        if (operType is OperTarget.Pose or OperTarget.Actor) frame.Face.Add(ik.mpr.Posed);
        return frame;
    }

    static NodeTransform Node(string path, Quaternion rotation, Vector3 position) =>
        new(new Placement(position, rotation, Vector3.Zero).ToRecord()) { Path = path };

    // A missing rotation is read as all zeros, which is treated as the identity.
    static Quaternion ToRotation(Position? r) =>
        new Quaternion(r?.X ?? 0, r?.Y ?? 0, r?.Z ?? 0, r?.W ?? 0) is var rotation && rotation.LengthSquared() > 1e-6f
            ? Quaternion.Normalize(rotation)
            : Quaternion.Identity;
}
