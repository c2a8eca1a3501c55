using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>Converts between a figure's keyframes and saved animations. Files name bones, so they fit any figure.</summary>
public static class AnimationFile
{
    /// <summary>Logs an error and returns null if the file cannot be read or holds no animation.</summary>
    public static List<AnimationDataNode>? Read(string path)
    {
        if (Files.Read(path) is not { } bytes || Json.Read<List<AnimationDataNode>>(bytes, path) is not { } records) return null;
        if (records.TrueForAll(IsComplete)) return records;
        LogTools.LogError($"{path} is not what was expected: it has null in place of a record");
        return null;
    }

    static bool IsComplete(AnimationDataNode? record) =>
        record?.curves != null && record.curves.Values.All(static frames => frames != null && !frames.Contains(null!));

    /// <summary>
    /// Adds the records to the figure's main clip. Bones that the figure lacks are skipped. Bones only turn, because their places and
    /// scales are the build of the figure that was animated; the hips are also placed, to suit the length of the legs.
    /// </summary>
    public static void Apply(List<AnimationDataNode> records, AnimationCtrl ctrl, IKComponent rig)
    {
        foreach (var record in records)
        {
            if (FindTarget(record.bonePath, ctrl, rig) is not { } target) continue;
            var isHips = record.bonePath == BonePath.Hips;
            var placeScale = isHips && record.hipsHeight > 0 ? rig.Figure.HipsHeight / record.hipsHeight : 1;
            var node = ctrl.GetNode(target);
            foreach (var (key, frames) in record.curves)
            {
                var isPlace = key.StartsWith("localPosition.");
                var isTurn = key.StartsWith("localRotation.") || key.StartsWith("localEulerAngles.");
                if (record.bonePath > BonePath.None && !isTurn && !(isHips && isPlace)) continue;
                var scale = isPlace ? placeScale : 1;
                node.curves[key] = new([.. frames.Select(frame => new CurveKey(frame.time, frame.value * scale))]);
                node.Bind(ctrl.InitAnimation(), key);
            }
        }
    }

    static Transform? FindTarget(BonePath path, AnimationCtrl ctrl, IKComponent rig) => path switch
    {
        AnimationDataNode.WholeFigure => ctrl.Transform,
        BonePath.None => rig.Transform,
        _ => rig.GetBindingNode(path),
    };

    /// <summary>Returns the curves of the figure, its model and its named bones. The format has no place for other transforms.</summary>
    public static List<AnimationDataNode> Collect(AnimationCtrl ctrl, IKComponent rig) =>
    [
        .. from node in ctrl.node_dict.Values
           let bone = node.target == ctrl.Transform ? AnimationDataNode.WholeFigure : rig.GetBindingNode(node.target)
           where bone != BonePath.None || node.target == rig.Transform
           let keyed = bone == AnimationDataNode.WholeFigure ? MovementOf(node) : node.curves
           let curves = keyed.Where(static curve => curve.Value.Keys.Count > 0)
           where curves.Any()
           select new AnimationDataNode
           {
               bonePath = bone,
               hipsHeight = bone == BonePath.Hips ? rig.Figure.HipsHeight : 0,
               curves = curves.ToDictionary(static c => c.Key, static c => FramesOf(c.Value)),
           },
    ];

    /// <summary>Leaves out the properties that never change, so that another figure stays where it stands.</summary>
    static IEnumerable<KeyValuePair<string, Curve>> MovementOf(AnimationNode node) =>
        from property in node.curves.GroupBy(static curve => curve.Key.Split('.')[0])
        where property.Any(static curve => curve.Value.Keys.DistinctBy(static key => key.Value).Skip(1).Any())
        from curve in property
        select curve;

    static List<TovixFrame> FramesOf(Curve curve) =>
    [
        .. from key in curve.Keys
           select new TovixFrame { time = key.Time, value = key.Value, index = AnimationCtrl.FrameOf(key.Time) },
    ];
}
