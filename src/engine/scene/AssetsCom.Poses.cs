using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3.Native;
using Tovix3.Tools;
using VuVOD;
using static Tovix3.PlayPose.Types;

namespace Tovix3;

// Applying library poses to whole figures or to body parts.
public sealed partial class AssetsCom
{
    /// <summary>
    /// For each partial pose type, the prefix of its keys in the library and the bones it affects. Other types affect all bones.
    /// </summary>
    static readonly Dictionary<PoseType, (string Prefix, Func<HumanBone, bool> Includes)> BodyParts = new()
    {
        [PoseType.LeftHand] = ("l", TovixPoseConfig.IsLeftHand),
        [PoseType.RightHand] = ("r", TovixPoseConfig.IsRightHand),
        [PoseType.BothHands] = ("l", TovixPoseConfig.IsBothHands),
        [PoseType.LeftPalm] = ("l", TovixPoseConfig.IsLeftPalm),
        [PoseType.RightPalm] = ("r", TovixPoseConfig.IsRightPalm),
    };

    /// <summary>The gesture that closes the fingers round what the hand holds.</summary>
    const string GripGesture = "grip";

    readonly Dictionary<string, PoseLib> poseLibs = [];
    readonly Dictionary<string, string> posePathDic = [];

    readonly PosePreview preview = new();

    GroupPose? lastGroupPose;

    /// <summary>Whether poses are only previewed. They are reverted when the preview ends.</summary>
    public bool isPlayPreviewPose => preview.IsOn;

    /// <summary>Whether a figure that is not selected shows a previewed pose.</summary>
    internal bool PreviewsUnselected => preview.Figures.Any(static figure => !ObjSelectCom.Get.IsSelected(figure));

    internal static IEnumerable<ArchiveActor> Actors => Ring.Get.GetGoEntityList<ArchiveActor>().Select(static e => e.Get<ArchiveActor>()!);
    internal static IEnumerable<ArchiveActor> SelectedActors => Actors.Where(ObjSelectCom.Get.IsSelected);

    /// <summary>Registers a pose package and loads it.</summary>
    public void AddPose(string poseId, string path)
    {
        posePathDic.TryAdd(poseId, path);
        LoadAsset(poseId, path);
    }

    public string? GetPosePathByID(string id) => posePathDic.GetValueOrDefault(id);

    /// <summary>Returns null if the package is not loaded or has no pose metadata.</summary>
    public PoseInfos? GetPoseInfoByID(string poseId) => GetAsset(poseId)?.bundle.Load<PoseInfos>(poseId + ".asset");

    public ClipInfo? GetPoseClipByID(string poseId, string poseName) =>
        GetPoseInfoByID(poseId) is { } infos
            ? infos.poses.Concat(infos.lHands).Concat(infos.rHands).FirstOrDefault(clip => clip.stateName == poseName)
            : null;

    /// <summary>Applies a user-made pose or gesture to all selected figures.</summary>
    public void PlayLocalPose(Frame item)
    {
        var isGesture = item.Nodes.All(static node => Enum.TryParse<HumanBone>(node.Path, out var bone)
            && (TovixPoseConfig.IsLeftPalm(bone) || TovixPoseConfig.IsRightPalm(bone)));
        PoseActors([.. SelectedActors], actor => ApplyPose(actor, item, groupPose: null, clip: null, isGesture));
    }

    public void PlayPose(PlayPose request)
    {
        if (request.Type == PoseType.None)
        {
            Log.Warn("PlayPose needs a type, such as Body");
            return;
        }
        if (!LoadAsset(request.Id, request.Path))
        {
            Log.Warn("PlayPose Cant Find : " + request.Path);
            return;
        }
        if (request.Type == PoseType.AllMultiActor)
        {
            PlayGroupPose(request.Id, request.Pose);
            return;
        }
        var isPart = BodyParts.TryGetValue(request.Type, out var part);
        var key = part.Prefix + request.Pose;
        var library = request.IsMulti ? RoleLibrary(request.Id, request.LibsIndex) : Library(request.Id, key);
        if (FindPose(library, key) is not { } whole)
        {
            Log.Error("Cant Find item : " + key);
            return;
        }
        var frame = GetPoseDataByPoseType(whole, request.Type);
        var clip = GetPoseClipByID(request.Id, key);
        var targets = (request.Actors.Count > 0 ? Actors.Where(a => request.Actors.Contains(a.index)) : SelectedActors).ToArray();
        if (targets.Length == 0) Log.Warn("PlayPose found no figure: none of the actors exists or, without actors, none is selected");
        // Another program poses only the figures that it has listed, and puts them together by itself.
        if (request.IsMulti && !isPart && targets.Length == 1 && Request.Sender != Sender.Host) PlayRole(request, targets[0]);
        else PoseActors(targets, actor =>
        {
            ApplyPose(actor, FindPose(library, PoseInfos.FittedKey(key, actor.id)) ?? frame, groupPose: null, clip, isPart);
            if (isPart && request.Pose == GripGesture) CloseHands(actor, part.Includes);
        });
        CheckCameraPose(request.Id, key, targets.FirstOrDefault()?.Transform);
    }

    /// <summary>Narrows a pose to the bones that its type affects.</summary>
    static Frame GetPoseDataByPoseType(Frame pose, PoseType type) => BodyParts.TryGetValue(type, out var part)
        ? ProtocalTools.ArchiveFrame(pose.Nodes.Where(node => Enum.TryParse<HumanBone>(node.Path, out var bone) && part.Includes(bone)))
        : pose;

    void PoseActors(IReadOnlyCollection<ArchiveActor> actors, Action<ArchiveActor> play)
    {
        if (preview.Owner != Request.Sender) preview.End();
        foreach (var actor in actors.Where(ObjSelectCom.IsEditable))
            if (preview.IsOn) preview.Pose(actor, () => play(actor));
            else play(actor);
    }

    /// <param name="clip">What the library knows about the pose. Null for one of the user's own.</param>
    void ApplyPose(ArchiveActor actor, Frame frame, GroupPose? groupPose, ClipInfo? clip, bool isPart)
    {
        groupPose?.Prepare(actor);
        if (isPart) actor.rig.PlayPose(frame);
        else if (groupPose?.IsLead(actor) == true) Seat.Leave(actor, PlayWhole);
        else if (groupPose != null) PlayWhole();
        else Seat.Keep(actor, PlayWhole);
        groupPose?.Align(actor);
        CheckPropPose(actor, frame.Props.Count > 0 || clip == null ? [.. frame.Props.Select(InfoOf)] : clip.propInfos, isPart);

        void PlayWhole() => Grip.Keep(actor.rig, () => actor.rig.PlayPose(frame), byPose: false);   // the props of the last pose will go
    }

    static BindPropInfo InfoOf(PoseProp prop)
    {
        var position = ProtocalTools.StructToVector3(prop.PosOffset);
        var angles = ProtocalTools.StructToVector3(prop.QuaOffset);
        return new()
        {
            id = prop.Id,
            boneName = prop.Bone,
            posX = position.X,
            posY = position.Y,
            posZ = position.Z,
            quaX = angles.X,
            quaY = angles.Y,
            quaZ = angles.Z,
        };
    }

    static void CloseHands(ArchiveActor actor, Func<HumanBone, bool> includes)
    {
        foreach (var (hand, finger) in new[]
            { (HumanBone.LeftHand, HumanBone.LeftIndexProximal), (HumanBone.RightHand, HumanBone.RightIndexProximal) })
        {
            if (!includes(finger) || actor.rig.fk.GetBone(hand) is not { } bone) continue;
            var held = ConstraintCom.Get.AttachedTo(actor.index, TovixUtils.GetPath(bone, actor.Transform)).ToArray();
            if (held.Length > 0) Grip.Close(actor.rig, hand == HumanBone.RightHand, held);
        }
    }

    static Frame? FindPose(PoseLib? library, string key) => library?.List.GetValueOrDefault(key)?.Pose;

    PoseLib? RoleLibrary(string id, int role) =>
        GetPoseInfoByID(id)?.libs.ElementAtOrDefault(role) is { } bytes ? Library(bytes, id) : null;

    PoseLib? Library(string id, string key)
    {
        if (poseLibs.TryGetValue(id, out var cached)) return cached;
        if (GetAsset(id)?.bundle.Load<byte[]>(id + ".bytes") is { } bytes && Library(bytes, id) is { } decoded)
            return poseLibs[id] = decoded;
        Log.Error($"PlayPose Failed : {id} ==> {key}");
        return null;
    }

    static PoseLib? Library(byte[] bytes, string id)
    {
        try { return ProtocalTools.Decode<PoseLib>(bytes); }
        catch (Google.Protobuf.InvalidProtocolBufferException e)
        {
            Log.Error($"A pose library of {id} is damaged: {e.Message}");
            return null;
        }
    }

    /// <summary>Applies a pose for several figures, adding any that are not in the scene yet.</summary>
    void PlayGroupPose(string id, string pose)
    {
        if (GetPoseInfoByID(id) is not { } infos) return;
        if (!infos.libs.Exists(bytes => FindPose(Library(bytes, id), pose) != null))
        {
            Log.Error("Cant Find item : " + pose);
            return;
        }
        var roles = infos.actors.ConvertAll(role => Actors.Where(a => a.id == role).ToList());
        var addsActors = roles.Exists(static r => r.Count == 0);
        // Added figures come last, because the first one stays where it is and the others move to it.
        var order = Enumerable.Range(0, Math.Min(roles.Count, infos.libs.Count)).OrderBy(i => roles[i].Count == 0).ToArray();
        foreach (var i in order)
        {
            if (roles[i].Count > 0) continue;
            var entity = AddActorCheckLoad(infos.actors[i], LabAssetsTools.GetFullPathById(infos.actors[i]));
            if (entity?.Get<ArchiveActor>() is not { } added) continue;
            added.Transform.Position = FindActorPosition(added.Transform);
            roles[i].Add(added);
        }
        // Of several figures in one role, the selected one joins the others, or else the first. The rest is posed in place.
        var partners = roles.ConvertAll(static role => role.Find(ObjSelectCom.Get.IsSelected) ?? role.FirstOrDefault());
        lastGroupPose = partners.Contains(null) ? null : new($"{id}/{pose}");
        var clip = GetPoseClipByID(id, pose);
        foreach (var i in order)
        {
            if (Library(infos.libs[i], id)?.List.GetValueOrDefault(pose)?.Pose is not { } frame) continue;
            lastGroupPose?.TryJoin(i, partners[i]!);
            PoseActors(roles[i], actor =>
                ApplyPose(actor, frame, lastGroupPose?.InRole(i) == actor ? lastGroupPose : null, clip, isPart: false));
        }
        CheckCameraPose(id, pose, figure: null);
        if (addsActors) Framing.Reveal(Framing.BoxAround(roles.SelectMany(static r => r)));
    }

    /// <summary>Gives one figure its part of a pose for several, and fits the parts of those who already have theirs to it.</summary>
    void PlayRole(PlayPose request, ArchiveActor actor)
    {
        var group = GroupPoseFor(request.Id, request.Pose, request.LibsIndex, actor);
        var figures = GetPoseInfoByID(request.Id)!.actors.Select((usual, role) => group.InRole(role)?.id ?? usual);
        var fittedKey = PoseInfos.FittedKey(request.Pose, [.. figures]);
        var members = group.Unedited();
        var clip = GetPoseClipByID(request.Id, request.Pose);
        PoseActors([.. members.Select(static m => m.Actor)], member =>
        {
            var library = RoleLibrary(request.Id, members.First(m => m.Actor == member).Role);
            if ((FindPose(library, fittedKey) ?? FindPose(library, request.Pose)) is { } frame)
                ApplyPose(member, frame, group, clip, isPart: false);
        });
    }

    /// <summary>Roles can be assigned in separate commands. Reusing the latest group lets each figure join those posed before it.</summary>
    GroupPose GroupPoseFor(string id, string pose, int role, ArchiveActor actor)
    {
        var name = $"{id}/{pose}";
        var last = lastGroupPose?.Pose == name ? lastGroupPose : null;
        if (last?.TryJoin(role, actor) == true) return last;
        lastGroupPose = new(name);
        // The user has just given the same role to the same figure again, and now chooses another partner for it.
        if (last?.Repeated is { } first && first.Role != role && first.Actor != actor)
            lastGroupPose.TryJoin(first.Role, first.Actor);
        lastGroupPose.TryJoin(role, actor);
        return lastGroupPose;
    }

    /// <summary>
    /// Replaces the props held for the previous pose with this pose's props. One that both have stays, with everything that the user has
    /// changed about it. A partial pose without props leaves them alone.
    /// </summary>
    void CheckPropPose(ArchiveActor actor, List<BindPropInfo> props, bool isPart)
    {
        if (isPart && props.Count == 0) return;
        var constraints = ConstraintCom.Get;
        var kept = preview.IsOn ? [] : constraints.PoseConstraints(actor.index)
            .Where(attachment => props.Exists(info => info.id == attachment.Target?.Get<ArchiveProp>()?.id)).ToList();
        if (preview.IsOn) preview.PutAwayProps(actor.index);
        else constraints.DeletePoseConstraint(actor.index, kept);
        if (props.Count > 0) constraints.Evaluate();   // what the figure holds of its own has to be in the posed hands
        foreach (var info in props)
        {
            if (!Enum.TryParse<HumanBone>(info.boneName, out var bone) || actor.rig.fk.GetBone(bone) is not { } joint) continue;
            if (Grip.IsFull(actor.rig, joint) || HasOwn(actor, info.id)) continue;
            var same = kept.Find(attachment => attachment.Target!.Get<ArchiveProp>()!.id == info.id);
            if ((same?.targetIndex ?? AddPropCheckLoad(info.id, LabAssetsTools.GetFullPathById(info.id))?.id) is not { } prop) continue;
            var attachment = constraints.AddPoseConstraint(actor.index, info.boneName, TovixUtils.GetPath(joint, actor.Transform),
                new() { X = info.posX, Y = info.posY, Z = info.posZ }, new() { X = info.quaX, Y = info.quaY, Z = info.quaZ }, prop);
            if (preview.IsOn && attachment != null) preview.AddProp(attachment);
        }
    }

    /// <summary>Whether the user has attached such a prop to the figure.</summary>
    static bool HasOwn(ArchiveActor actor, string prop) =>
        ConstraintCom.Get.AttachedTo(actor.index, localPath: "", byPose: false).Any(item => item.Get<ArchiveProp>()?.id == prop);

    /// <summary>Moves the camera if the pose comes with a viewpoint, which is relative to the figure.</summary>
    void CheckCameraPose(string poseId, string key, Transform? figure)
    {
        if (GetPoseInfoByID(poseId)?.cameras is not { } bytes
            || Library(bytes, poseId)?.List.GetValueOrDefault(key)?.Pose?.Nodes.FirstOrDefault() is not { } view)
            return;
        if (view.Rotation is not { } r) return;
        var rotation = new Quaternion(r.X, r.Y, r.Z, r.W);
        var position = ProtocalTools.StructToVector3(view.Position);
        if (figure != null)
        {
            rotation = figure.Rotation * rotation;
            position = figure.ToWorld(position);
        }
        if (preview.IsOn) preview.LeaveView();
        else CameraCom.Get.SaveVirtualCamera();
        CameraCom.Get.AlignViewToTran2(rotation, position);
        CameraCom.Get.SaveVirtualCamera();
        Log.Info($"广播相机位置 {view}");
    }

    void SetIsPreviewPose(SetIsPreviewPose request)
    {
        if (request.OperType == Tovix3.SetIsPreviewPose.Types.OperType.GetData)
        {
            request.OptBool = isPlayPreviewPose;
            ProtocalTools.SendProtocal(Method.SetIsPreviewPose, request);
            return;
        }
        if (request.OptBool) preview.Begin();
        else preview.End();
    }
}
