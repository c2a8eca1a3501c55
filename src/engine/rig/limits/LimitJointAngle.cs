using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>Gives one bone the limit that the shared table has for it.</summary>
public sealed class LimitJointAngle : Component
{
    static readonly BonePath[] Hinges = [BonePath.LeftLeg, BonePath.RightLeg, BonePath.LeftForeArm, BonePath.RightForeArm];
    static Dictionary<BonePath, BoneLimitInfo>? limitDic;

    public RotationLimit? limitScript { get; private set; }
    public BonePath path { get; private set; }

    /// <summary>The middle joints of digits, knees and elbows bend only one way.</summary>
    static bool IsHinge(BonePath path) => Hinges.Contains(path) || path.IsDigit() && (path - BonePath.LeftHandIndex1) % 4 is 1 or 2;

    /// <summary>All but the tips.</summary>
    public static bool Contains(BonePath path) => path != BonePath.None && !path.IsTip();

    /// <summary>The one table, in the order of the bones. Whoever edits a record edits it for all.</summary>
    public static Dictionary<BonePath, BoneLimitInfo> GetBoneLimitInfo()
    {
        if (limitDic != null) return limitDic;
        limitDic = [];
        foreach (var path in Enum.GetValues<BonePath>())
            if (Contains(path)) limitDic[path] = new() { path = path };
        return limitDic;
    }

    /// <summary>Nothing happens for the hips and for bones without limits.</summary>
    public static void SetBoneLimitInfo(BonePath path, BoneLimitInfo info)
    {
        if (path != BonePath.Hips && Contains(path)) GetBoneLimitInfo()[path] = info;
    }

    /// <summary>Nothing happens for bones without limits.</summary>
    public void InitInfo(BonePath path)
    {
        if (!Contains(path)) return;
        this.path = path;
        limitScript = IsHinge(path) ? Add<HingeLimit>(limit => limit.Axis = HingeAxis(path)) : Add<CurveLimit>(limit => limit.Axis = SwingAxis(path));
        UpdateInfo();
    }

    /// <summary>Takes over what the table says now.</summary>
    public void UpdateInfo()
    {
        var info = GetBoneLimitInfo()[path];
        if (limitScript is HingeLimit hinge) (hinge.Minimum, hinge.Maximum) = (info.upLimit, info.leftLimit);
        if (limitScript is CurveLimit cone)
        {
            cone.Swing = new([new(0, info.upLimit), new(90, info.leftLimit), new(180, info.downLimit), new(270, info.rightLimit), new(360, info.upLimit)]);
            cone.Twist = info.twistLimit;
        }
    }

    public void UpdateLimit()
    {
        if (limitScript is { Enabled: true }) limitScript.Apply();
    }

    // Limits keep their axes in the bone's own space.
    Vector3 ToLocalDirection(Vector3 direction) => Vector3.Transform(direction, Quaternion.Inverse(Transform.Rotation));

    /// <summary>Along the bone.</summary>
    Vector3 SwingAxis(BonePath path)
    {
        if (path is BonePath.Hips or BonePath.Spine2 or BonePath.Head) return Vector3.UnitY;
        if (Transform.Children is [var child, ..]) return ToLocalDirection(child.Position - Transform.Position);
        return Transform.Parent is { } parent ? ToLocalDirection(Transform.Position - parent.Position) : Vector3.UnitY;
    }

    /// <summary>The pin: across the limb for knees, upright for elbows and thumbs, along the palm for fingers, across the foot for toes.</summary>
    Vector3 HingeAxis(BonePath path) => path switch
    {
        BonePath.LeftLeg or BonePath.RightLeg or >= BonePath.LeftFootIndex1 => Vector3.UnitX,
        BonePath.LeftForeArm or BonePath.RightForeArm => ToLocalDirection(Transform.Up),
        >= BonePath.LeftHandThumb1 and <= BonePath.LeftHandThumb4 or >= BonePath.RightHandThumb1 and <= BonePath.RightHandThumb4 => Vector3.UnitY,
        _ => Vector3.UnitZ,
    };
}
