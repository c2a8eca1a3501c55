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

    /// <summary>Adds the records to the figure's main clip. Bones that the figure lacks are skipped.</summary>
    public static void Apply(List<AnimationDataNode> records, AnimationCtrl ctrl, IKComponent rig)
    {
        foreach (var record in records)
        {
            if ((record.bonePath == BonePath.None ? rig.Transform : rig.GetBindingNode(record.bonePath)) is not { } bone) continue;
            var node = ctrl.GetNode(bone);
            foreach (var (key, frames) in record.curves)
            {
                node.curves[key] = new([.. frames.Select(static frame => new CurveKey(frame.time, frame.value))]);
                node.Bind(ctrl.InitAnimation(), key);
            }
        }
    }

    /// <summary>Returns the curves of the model and its named bones. The format has no place for other transforms.</summary>
    public static List<AnimationDataNode> Collect(AnimationCtrl ctrl, IKComponent rig) =>
    [
        .. from node in ctrl.node_dict.Values
           let bone = rig.GetBindingNode(node.target)
           where bone != BonePath.None || node.target == rig.Transform
           let curves = node.curves.Where(static curve => curve.Value.Keys.Count > 0)
           where curves.Any()
           select new AnimationDataNode { bonePath = bone, curves = curves.ToDictionary(static c => c.Key, static c => FramesOf(c.Value)) },
    ];

    static List<TovixFrame> FramesOf(Curve curve) =>
    [
        .. from key in curve.Keys
           select new TovixFrame { time = key.Time, value = key.Value, index = AnimationCtrl.FrameOf(key.Time) },
    ];
}
