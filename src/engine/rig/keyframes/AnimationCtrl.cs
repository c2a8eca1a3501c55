using System.Diagnostics.CodeAnalysis;
using System.Numerics;
using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>Holds the keyframes of an object and its descendants, and poses them at a point in time.</summary>
public sealed class AnimationCtrl : Component
{
    public const int FrameRate = 24;

    public static readonly string[] PositionKeys = KeysOf("localPosition", "xyz");
    public static readonly string[] EulerKeys = KeysOf("localEulerAngles", "xyz");
    public static readonly string[] ScaleKeys = KeysOf("localScale", "xyz");
    static readonly string[] RotationKeys = KeysOf("localRotation", "xyzw");

    BoundClip? bound;

    public Dictionary<Transform, AnimationNode> node_dict { get; } = [];

    /// <summary>The controller of the animation package that was last chosen for the object.</summary>
    public AnimatorController? conroller { get; private set; }

    /// <summary>Null unless the object is a figure.</summary>
    public IKComponent? Rig => Get<ArchiveActor>()?.rig;

    /// <summary>Returns the controller that animates the transform, adding one if there is none.</summary>
    [return: NotNullIfNotNull(nameof(root))]
    public static AnimationCtrl? GetAnimationCtrl(Transform? root)
    {
        if (root == null) return null;
        var owner = AnimTools.GetOwner(root);
        return owner.Get<AnimationCtrl>() ?? owner.Add<AnimationCtrl>();
    }

    /// <summary>Turns the bones and handles off while the clip moves the figure, or on again.</summary>
    public static void SetAnimationIK(bool isIkMode)
    {
        ObjSelectCom.Get.stopOpt = true;
        OptModelIkCom.Get.SetActive(!isIkMode);
    }

    static string[] KeysOf(string property, string axes) => [.. axes.Select(axis => $"{property}.{axis}")];

    /// <summary>Null until a clip has been created or the first key is set.</summary>
    public Clip? GetMainClip() => bound?.Clip;

    /// <summary>Replaces the main clip with an empty one.</summary>
    public Clip CreateNewClip()
    {
        node_dict.Clear();
        bound = null;
        return InitAnimation();
    }

    /// <summary>Returns the main clip, creating it if there is none.</summary>
    public Clip InitAnimation() => (bound ??= new(new Clip("fk") { FrameRate = FrameRate }, Transform)).Clip;

    public void OnChagneController(AnimatorController? controller) => conroller = controller;

    /// <summary>Returns the transform's node, adding one if there is none.</summary>
    [return: NotNullIfNotNull(nameof(target))]
    public AnimationNode? GetNode(Transform? target)
    {
        if (target == null) return null;
        if (!node_dict.TryGetValue(target, out var node))
            node = node_dict[target] = new(target, AnimTools.GetRelativePath(target, Transform));
        return node;
    }

    /// <summary>Sets one key, replacing any at that frame.</summary>
    public void OnAddKeyToCurve(AnimationNode node, string key, float value, int frame)
    {
        var curve = node.GetCurve(key);
        curve.Remove(TimeOf(frame));
        curve.Add(TimeOf(frame), value);
        node.Bind(InitAnimation(), key);
    }

    /// <summary>Keys the transform's local position, rotation and scale.</summary>
    public void OnKeyFrame(Transform bone, int frame)
    {
        var node = GetNode(bone);
        for (var axis = 0; axis < 3; axis++) OnAddKeyToCurve(node, PositionKeys[axis], bone.LocalPosition[axis], frame);
        KeyRotation(node, frame);
        for (var axis = 0; axis < 3; axis++) OnAddKeyToCurve(node, ScaleKeys[axis], bone.LocalScale[axis], frame);
    }

    void KeyRotation(AnimationNode node, int frame)
    {
        // Both signs are the same rotation, but the curves take the short way only between keys of like sign.
        var rotation = node.target.LocalRotation;
        var previous = Quaternion.Zero;
        for (var axis = 0; axis < 4; axis++) previous[axis] = node.GetCurve(RotationKeys[axis]).At(TimeOf(frame));
        if (Quaternion.Dot(rotation, previous) < 0) rotation = -rotation;
        for (var axis = 0; axis < 4; axis++) OnAddKeyToCurve(node, RotationKeys[axis], rotation[axis], frame);

        // An angle that was keyed in the channel panel overrides those curves, so it needs the key as well.
        for (var axis = 0; axis < 3; axis++)
        {
            if (node.curves.GetValueOrDefault(EulerKeys[axis]) is not { Keys.Count: > 0 } curve) continue;
            var degrees = curve.At(TimeOf(frame));
            OnAddKeyToCurve(node, EulerKeys[axis], degrees + MathF.IEEERemainder(node.target.LocalEuler[axis] - degrees, 360), frame);
        }
    }

    /// <summary>Removes the transform's keys at that frame, and returns their number.</summary>
    public int DeleteKey(Transform bone, int frame)
    {
        if (GetMainClip() is not { } clip) return 0;
        var node = GetNode(bone);
        var count = 0;
        foreach (var (key, curve) in node.curves)
        {
            if (!curve.Remove(TimeOf(frame))) continue;
            node.Bind(clip, key);
            count++;
        }
        if (count > 0) LogTools.Log("残存帧删除成功");
        return count;
    }

    public void PlayInFrame(float frame) => PlayInTime(frame / FrameRate);

    /// <summary>Applies the main clip at a time in seconds.</summary>
    public void PlayInTime(float time)
    {
        if (bound is not { Clip.Curves.Count: > 0 }) return;
        Rig?.ClearAll();   // A held handle would pull the body back.
        bound.Write(time);
        Rig?.AfterUpdatePose();
    }

    public static float TimeOf(int frame) => (float)frame / FrameRate;

    /// <summary>Returns the frame that contains a time. The margin keeps a key from being rounded into the frame before its own.</summary>
    public static int FrameOf(float time) => (int)Math.Floor(time * (1 + 2e-7) * FrameRate);
}
