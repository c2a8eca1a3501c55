/*
 * Shows one row of the type list and posts the choice when a type is clicked. Rows are reused, so
 * onUpdateItem sets everything that differs between a heading and a type each time.
 */
using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A heading or a type in the list of <see cref="FloatView"/>.</summary>
public sealed class FloatViewCellType : Component
{
    static readonly Vector4 HeadingColor = new(0, 1, 0, 1);

    /// <summary>
    /// Belongs to the index filled last. The click handler reads it at the moment of the click, so
    /// it needs to be attached only once.
    /// </summary>
    BS_TYPE_CONFIG? type;

    /// <summary>The rows of the list. Headings have no type.</summary>
    internal static (string Caption, BS_TYPE_CONFIG? Type)[] Rows() =>
    [
        ("Body", null),
        .. FloatViewModel.Instance.GetBodyTypeConfig().Select(static type => (type.head_name, type)),
        ("Head", null),
        .. FloatViewModel.Instance.GetHeadTypeConfig().Select(static type => (type.head_name, type)),
    ];

    internal static RectNode Build(RectNode parent)
    {
        var row = parent.Button("").Node;
        row.Add<FloatViewCellType>();
        return row;
    }

    protected override void Created() => Get<PushButton>()!.Clicked += () =>
    {
        if (type != null) EventManager.Post(FLOAT_VIEW_EVENT.CHANGE_TYPE, type);
    };

    /// <summary>
    /// The index counts headings too: with two body types, 0 is "Body", 1 and 2 are the types, and
    /// 3 is "Head".
    /// </summary>
    public void onUpdateItem(int index, BS_TYPE_CONFIG? chosen)
    {
        var text = Object.Below<Label>()!;
        (text.Text, type) = Rows()[index];
        text.Align = type == null ? Align.Left : Align.Middle;
        text.Color = type == null ? HeadingColor : Look.White;
        Get<Image>()!.Color = type == null ? Vector4.Zero : type == chosen ? Look.Lit : Look.Dark;
        Get<PushButton>()!.Enabled = type != null;
    }
}
