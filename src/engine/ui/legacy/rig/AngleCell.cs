using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>A bone in the list of <see cref="AngleView"/>.</summary>
public sealed class AngleCell : Component
{
    BoneLimitInfo angle = null!;

    Label text => Object.Below<Label>(hidden: true)!;

    internal static RectNode Build(RectNode parent)
    {
        var row = parent.Button("").Node;
        row.Add<AngleCell>();
        return row;
    }

    protected override void Created() => Get<PushButton>()!.Clicked += OnClick;

    /// <summary>Shows an entry of the limit table, highlighted if it is the chosen one.</summary>
    public void onUpdateItem(int index, BoneLimitInfo? chosen)
    {
        (var path, angle) = LimitJointAngle.GetBoneLimitInfo().ElementAt(index);
        text.Text = path.ToString();
        Get<Image>()!.Color = angle == chosen ? Look.Lit : Look.Dark;
    }

    void OnClick() => EventManager.Post(AngleView.ON_SELECT_ANGLE_ITEM, angle, text.Text);
}
