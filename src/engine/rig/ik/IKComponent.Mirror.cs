using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

// Mirroring poses, and the tables that pair each handle and muscle with its opposite.
public sealed partial class IKComponent
{
    static Dictionary<IKtype, IKtype>? mirrorIKConfig;
    static Dictionary<int, int>? muscleMirrorCfg;

    /// <summary>Swaps the left and right sides of the pose, and what the hands hold.</summary>
    public void MirrorFullbody()
    {
        var ties = Actor is { } figure ? new MirroredTies(figure) : null;
        SetHumanPose(GetHumanPose().Mirrored());
        var rotations = ExtraJoints.Select(static j => (j.Path, j.Joint.LocalRotation)).ToArray();
        foreach (var (path, rotation) in rotations)
            if (GetBindingNode(path.Mirrored()) is { } other) other.LocalRotation = Mirrored(rotation);
        MirrorSliders(toLeft: true, toRight: true);
        ties?.Apply();
        AfterUpdatePose();
    }

    /// <summary>Mirrors one side onto the other: right onto left if <paramref name="isLeft"/> is true.</summary>
    public void MirrorLeft2Right(bool isLeft) => Grip.Keep(this, () =>
    {
        Mirror(isLeft, isRight: !isLeft);
        foreach (var (path, joint) in ExtraJoints)
            if (path.Mirrored() != path && path.IsLeft() == isLeft && GetBindingNode(path.Mirrored()) is { } other)
                joint.LocalRotation = Mirrored(other.LocalRotation);
        MirrorSliders(toLeft: isLeft, toRight: !isLeft);
        AfterUpdatePose();
    });

    /// <summary>Gives the humanoid limbs and fingers of the chosen sides the mirrored pose of the opposite side.</summary>
    void Mirror(bool isLeft, bool isRight)
    {
        var pose = GetHumanPose();
        // Each left bone precedes its right counterpart in the enum.
        for (var bone = HumanBone.Hips; bone <= HumanBone.UpperChest; bone++)
            if (bone < bone.Mirrored() && bone != HumanBone.LeftEye) SwapBone(pose, bone, bone.Mirrored(), isLeft, isRight);
        SetHumanPose(pose);
    }

    static void SwapBone(HumanPose pose, HumanBone left, HumanBone right, bool isLeft, bool isRight)
    {
        var flip = new Vector3(1, -1, -1);
        var leftAngles = pose[left];
        if (isLeft) pose[left] = pose[right] * flip;
        if (isRight) pose[right] = leftAngles * flip;
    }

    /// <summary>Local Euler angles in whole degrees from -180 to 180.</summary>
    public static Vector3 OutputInpectorEulers(Transform target) => TovixUtils.GetInpectorEulers(target);

    static Quaternion Mirrored(Quaternion rotation) => new(rotation.X, -rotation.Y, -rotation.Z, rotation.W);

    /// <summary>Returns each handle after its opposite, without repeats. Handles on the centre line are left out.</summary>
    public List<IKCtrl> GetMirrors(IEnumerable<IKCtrl> handles) =>
    [
        .. handles
            .Where(static handle => GetIKMirrorCfg().ContainsKey(handle.ikType))
            .SelectMany(handle => new[] { GetIK(GetIKMirrorCfg()[handle.ikType]), handle })
            .OfType<IKCtrl>()
            .Distinct(),
    ];

    public static Dictionary<IKtype, IKtype> GetIKMirrorCfg()
    {
        if (mirrorIKConfig != null) return mirrorIKConfig;
        mirrorIKConfig = [];
        foreach (var row in FKComponet.LoadTable<IKMirror>("ik_mirror")) mirrorIKConfig[ParseType(row.iktype)] = ParseType(row.mirror);
        return mirrorIKConfig;
    }

    /// <summary>Maps the index of each muscle to that of its opposite.</summary>
    public static Dictionary<int, int> GetMuslceMirrorCfg()
    {
        if (muscleMirrorCfg != null) return muscleMirrorCfg;
        muscleMirrorCfg = [];
        foreach (var row in FKComponet.LoadTable<MuscleMirror>("muscle_mirror")) muscleMirrorCfg[row.m_index] = row.mirror;
        return muscleMirrorCfg;
    }

    /// <summary>Returns None for an unknown name.</summary>
    internal static IKtype ParseType(string name) => Enum.TryParse<IKtype>(name, out var type) ? type : IKtype.None;
}
