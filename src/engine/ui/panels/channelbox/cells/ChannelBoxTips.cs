/*
 * Shows a channel's state as a coloured caption in its row. ChannelBoxButtonCombine passes the
 * state to SwtichTips at each update, and ChannelBoxMainArea reads it back through GetTips to tell
 * whether the channel is banned.
 */
using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The marker of a channel that is forbidden, locked, keyed or driven by a relation.</summary>
public sealed class ChannelBoxTips : Component
{
    public enum Tips { None, ChannelBanned, ChannelKey, CurrentKey, AnimationKey, ConstraintKey, Path, Constraint, Locked }

    /// <summary>
    /// A kind without an entry, such as None, hides the marker.
    /// </summary>
    static readonly Dictionary<Tips, (string Text, Vector4 Color)> looks = new()
    {
        [Tips.ChannelBanned] = ("禁用该通道", ButtonDefines.pressedColor),
        [Tips.Locked] = ("锁定", ButtonDefines.pressedColor),
        [Tips.ChannelKey] = ("通道带Key", ButtonDefines.c802532),
        [Tips.CurrentKey] = ("当前带Key", ButtonDefines.cFF4963),
        [Tips.AnimationKey] = ("动画层Key", ButtonDefines.cFFB000),
        [Tips.ConstraintKey] = ("约束Key", ButtonDefines.cFF6F00),
        [Tips.Path] = ("路径关系", ButtonDefines.c2AC0FF),
        [Tips.Constraint] = ("约束关系", ButtonDefines.c9150FF),
    };

    Image bg = null!;
    Label text = null!;

    public Tips tips { get; private set; }

    protected override void Created()
    {
        var node = (RectNode)Transform;
        bg = node.AddImage(default, Look.Corner);
        text = node.New("text").Fill().AddLabel();
    }

    /// <summary>
    /// Needs Created to have run, since that makes the image and label.
    /// </summary>
    public void SwtichTips(Tips kind)
    {
        tips = kind;
        // For None the lookup fails, so the object is switched off and look holds default values,
        // which are then not seen.
        Object.Active = looks.TryGetValue(kind, out var look);
        bg.Color = look.Color;
        text.Text = look.Text;
    }
}
