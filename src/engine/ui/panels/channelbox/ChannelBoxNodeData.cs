/*
 * Turns a channel reply into row data lazily, one record per channel with a known label, and
 * translates between labels and axes. Both directions use the position in one array, so its order
 * must match the numbers of ChannelAxis; a label that moves would show and edit another channel.
 */
using Tovix3;
using static RuruzAdi.ChannelBoxTips;
using static Tovix3.ChannelBoxNode.Types;

namespace RuruzAdi;

/// <summary>What a row shows of one channel.</summary>
/// <param name="nodeName">The channel's label, which is also the key of its row.</param>
/// <param name="beginValue">The current value.</param>
public readonly record struct ChannelBoxNodeData(
    string nodeName, float beginValue, bool isLimitMin, float minValue, bool isLimitMax, float maxValue, Tips tips)
{
    public const string VisibilityLabel = "可见性";

    // Indexed by ChannelAxis.
    static readonly string[] labels = ["平移X", "平移Y", "平移Z", "旋转X", "旋转Y", "旋转Z", "缩放X", "缩放Y", "缩放Z", VisibilityLabel];

    /// <summary>The rows for a reply of <see cref="ChannelBoxCom.GetData"/>; none if nothing is selected.</summary>
    public static IEnumerable<ChannelBoxNodeData> DecodeData(EditChannelBoxNode node)
    {
        foreach (var channel in node.TranInfo?.Axis ?? [])
        {
            if (DecodeNodeName(channel.CAxis) is not { } label) continue;
            // Visibility takes its value from the node's flag, not from the channel: OptBool true
            // gives 1, false gives 0.
            var value = label != VisibilityLabel ? channel.CurValue : node.OptBool ? 1 : 0;
            // The first match wins, so a forbidden channel that also has a key at the current
            // frame shows ChannelBanned.
            var tips = channel.IsForbidden ? Tips.ChannelBanned
                : ChannelBoxCom.IgnoresNumbers(channel) ? Tips.Locked
                : DecodeNodeTips(channel.State);
            yield return new(label, value, channel.IsLimitMin, channel.MinValue, channel.IsLimitMax, channel.MaxValue, tips);
        }
    }

    /// <summary>
    /// An axis outside the array gives null, and DecodeData then skips that channel.
    /// </summary>
    public static string? DecodeNodeName(ChannelAxis axis) => labels.ElementAtOrDefault((int)axis);

    /// <summary>
    /// "平移Y" gives index 1; an unknown label gives -1 and so falls back to Active.
    /// </summary>
    public static ChannelAxis DecodeNodeAxis(string label) =>
        Array.IndexOf(labels, label) is >= 0 and var index ? (ChannelAxis)index : ChannelAxis.Active;

    static Tips DecodeNodeTips(ChannelBoxState state) => state switch
    {
        ChannelBoxState.CurKey => Tips.CurrentKey,
        ChannelBoxState.ChannelKey => Tips.ChannelKey,
        ChannelBoxState.AnimationKey => Tips.AnimationKey,
        ChannelBoxState.ConstraintKey => Tips.ConstraintKey,
        ChannelBoxState.ConstraintRelation => Tips.Constraint,
        ChannelBoxState.PathRelation => Tips.Path,
        _ => Tips.None,
    };
}
