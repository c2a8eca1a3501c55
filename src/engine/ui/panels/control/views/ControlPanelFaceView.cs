using System.Numerics;
using Tovix.Platform;
using Tovix3;
using static RuruzAdi.Menu;

namespace RuruzAdi;

/// <summary>A diagram of pads, one for each blend shape. Dragging a picked pad up or down changes all picked shapes.</summary>
/// <param name="otherView">The caption of the button that leads to the other part of the face.</param>
abstract class ControlPanelFaceView(string keyName, string logPrefix, string valueKeyName, Diagram diagram, string otherView)
    : ControlPanelPickingView(keyName, logPrefix)
{
    // A shape changes by half of what it is sent, so a drag of 100 pixels covers its whole range.
    const float MorphPerPixel = 2;

    readonly EventKey<Vector2> valueKey = new(valueKeyName);
    // Not the window's drag key, which would start the gizmo and move the figure.
    readonly EventKey dragBeginKey = new();

    public override bool IsExpression => true;

    protected override EditedPart PartOf(FKComponet figure) => figure.Face;
    protected override ButtonParams[] RightUpButtons => [.. base.RightUpButtons.Select(button => button.Posts(eventKey))];

    protected override void Created()
    {
        base.Created();
        this.Listen(dragBeginKey, () =>
        {
            LogTools.Log($"{multiSelectedList.Count}");
            ControlPanelMainView.BeginEdit();
        });
        this.Listen(valueKey,
            movement => EventManager.Post(MorphComponent.UPDATE_MORPH, movement * MorphPerPixel, multiSelectedList));
    }

    public override void Refresh()
    {
        ShowDiagram(diagram);
        rightDownGrid.Set(Push(otherView).Posts(WindowKey));
        base.Refresh();
    }

    // Pads are not part of the engine's selection.
    public override void UpdateSelect(string[] ikfkNames) { }
    protected override string HandleName(string button) => button;
    protected override void SendPick(bool isOn, string name) { }

    protected override ControlPanelDragButton CreateButton(RectNode parent, Spot spot)
    {
        var pad = base.CreateButton(parent, spot);
        pad.dragBeginEvent = dragBeginKey;
        pad.dragEventKey = valueKey;
        pad.Tapped += () => EventManager.Tips($"按住“{spot.Caption![..^1]}”，向{(spot.Caption[^1] == '↑' ? "上" : "下")}拖动");
        return pad;
    }

    protected override void OnBtnClick(bool isOn, string name)
    {
        switch (name)
        {
            case "保存默认动作": EventManager.Post(MorphComponent.SAVE_MORPH); break;
            case "读取默认动作":
                ControlPanelMainView.BeginEdit();
                EventManager.Post(MorphComponent.RESTORE_MORPH);
                break;
            case var _ when name == otherView: WindowKey.Post(true, name); break;
            default: base.OnBtnClick(isOn, name); break;
        }
    }
}
