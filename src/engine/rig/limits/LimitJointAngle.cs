using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>Applies the limit from the shared table to one bone.</summary>
public sealed class LimitJointAngle : Component
{
    static readonly BonePath[] Hinges = [BonePath.LeftLeg, BonePath.RightLeg, BonePath.LeftForeArm, BonePath.RightForeArm];
    static Dictionary<BonePath, BoneLimitInfo>? limitDic;
    static Action? readDefaults;

    public RotationLimit? limitScript { get; private set; }
    public BonePath path { get; private set; }

    /// <summary>A swing of 30 degrees to all sides.</summary>
    public static CurveKey[] defaultKeys => [new(0, 30), new(90, 30), new(180, 30), new(270, 30), new(360, 30)];

    /// <summary>Knees, elbows and the middle joints of fingers and toes rotate about one axis only.</summary>
    static bool IsHinge(BonePath path) => Hinges.Contains(path) || path.IsDigit() && (path - BonePath.LeftHandIndex1) % 4 is 1 or 2;

    /// <summary>Whether the joint has a limit. All joints but the tips do.</summary>
    public static bool Contains(BonePath path) => Enum.IsDefined(path) && path != BonePath.None && !path.IsTip();

    /// <summary>Returns the shared table, in bone order. Editing an entry affects every figure.</summary>
    public static Dictionary<BonePath, BoneLimitInfo> GetBoneLimitInfo()
    {
        if (limitDic == null)
        {
            limitDic = [];
            foreach (var path in Enum.GetValues<BonePath>())
                if (Contains(path)) limitDic[path] = new() { path = path };
        }
        if (readDefaults is { } read)
        {
            readDefaults = null;   // first, because it fills the table through SetBoneLimitInfo
            read();
        }
        return limitDic;
    }

    /// <summary>Replaces the table's entries with <paramref name="read"/> when the table is next used. The start needs none.</summary>
    public static void ResetBoneLimitInfo(Action read) => readDefaults = read;

    /// <summary>Replaces a table entry. The hips and bones without limits are ignored.</summary>
    public static void SetBoneLimitInfo(BonePath path, BoneLimitInfo info)
    {
        if (path != BonePath.Hips && Contains(path)) GetBoneLimitInfo()[path] = info;
    }

    /// <summary>Adds the limit component for the joint, if it has a limit.</summary>
    public void InitInfo(BonePath path)
    {
        if (!Contains(path)) return;
        this.path = path;
        limitScript = IsHinge(path)
            ? Add<HingeLimit>(limit => limit.Axis = HingeAxis(path))
            : Add<CurveLimit>(limit => limit.Axis = SwingAxis(path));
        UpdateInfo();
    }

    /// <summary>Copies the table's current values into the limit.</summary>
    public void UpdateInfo()
    {
        var info = GetBoneLimitInfo()[path];
        if (limitScript is HingeLimit hinge)
        {
            // A hinge has no swing to four sides, so the table keeps its range in the first two fields.
            hinge.Minimum = info.upLimit;
            hinge.Maximum = info.leftLimit;
        }
        if (limitScript is CurveLimit cone)
        {
            float[] limits = [info.upLimit, info.leftLimit, info.downLimit, info.rightLimit, info.upLimit];
            cone.Swing = new([.. defaultKeys.Zip(limits, static (key, limit) => key with { Value = limit })]);
            cone.Twist = info.twistLimit;
        }
    }

    public void UpdateLimit()
    {
        if (limitScript is { Enabled: true }) limitScript.Apply();
    }

    // Limits store their axes in the bone's local space.
    Vector3 ToLocalDirection(Vector3 direction) => Vector3.Transform(direction, Quaternion.Inverse(Transform.Rotation));

    /// <summary>Returns the direction along the bone.</summary>
    Vector3 SwingAxis(BonePath path)
    {
        if (path is BonePath.Hips or BonePath.Spine2 or BonePath.Head) return Vector3.UnitY;
        if (Transform.Children is [var child, ..]) return ToLocalDirection(child.Position - Transform.Position);
        return Transform.Parent is { } parent ? ToLocalDirection(Transform.Position - parent.Position) : Vector3.UnitY;
    }

    /// <summary>
    /// Returns the hinge axis: sideways for knees and toes, vertical for elbows and thumbs, and across the palm for fingers.
    /// </summary>
    Vector3 HingeAxis(BonePath path) => path switch
    {
        BonePath.LeftLeg or BonePath.RightLeg or >= BonePath.LeftFootIndex1 => Vector3.UnitX,
        BonePath.LeftForeArm or BonePath.RightForeArm => ToLocalDirection(Transform.Up),
        >= BonePath.LeftHandThumb1 and <= BonePath.LeftHandThumb4 or >= BonePath.RightHandThumb1 and <= BonePath.RightHandThumb4 =>
            Vector3.UnitY,
        _ => Vector3.UnitZ,
    };
}
