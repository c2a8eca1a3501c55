using System.Numerics;
using Tovix.Platform;
using Tovix3;
using static RuruzAdi.Menu;

namespace RuruzAdi;

/// <summary>A page of the control panel: a diagram with buttons on it, and a column of buttons in each corner.</summary>
abstract class ControlPanelBaseView(string keyName, string logPrefix) : Component
{
    static readonly Vector2 LinkSize = new(68, 44);

    protected readonly ClickKey<string> eventKey = new(keyName);

    /// <summary>The diagram's buttons that can be picked, by name.</summary>
    protected readonly Dictionary<string, ControlPanelDragButton> buttonDic = [];

    protected ControlPanelButtonGrid leftUpGrid = null!;
    protected ControlPanelButtonGrid leftDownGrid = null!;
    protected ControlPanelButtonGrid rightUpGrid = null!;
    protected ControlPanelButtonGrid rightDownGrid = null!;
    protected DiagramGraphic center = null!;

    /// <summary>Whether the view edits the face rather than the body.</summary>
    public virtual bool IsExpression => false;

    protected RectNode round => (RectNode)Transform;

    protected static ClickKey<string> WindowKey => ControlPanelMainView.eventKey;
    protected static IKComponent? Rig => IKFKControlCom.Get.curIk;
    protected static ButtonParams[] DefaultPoseButtons => Row(WindowKey, Push("保存默认动作"), Push("读取默认动作"));

    protected override void Created()
    {
        center = round.New("center").Fill().Add<DiagramGraphic>();
        leftUpGrid = new(round, "leftup", new(0, 1));
        leftDownGrid = new(round, "leftdown", new(0, 0));
        rightUpGrid = new(round, "rightup", new(1, 1));
        rightDownGrid = new(round, "rightdown", new(1, 0));
        Own(eventKey.AddListener((isOn, name) =>
        {
            LogClick(isOn, name);
            IKFKControlCom.Get.ResumePosing();
            OnBtnClick(isOn, name);
        }));
    }

    protected virtual void LogClick(bool isOn, string name) => LogTools.Log($"{logPrefix}:{name}:{isOn}");

    public virtual void Show() => Object.Active = true;
    public virtual void Hide() => Object.Active = false;

    /// <summary>The part of the figure that the diagram stands for.</summary>
    protected virtual EditedPart PartOf(FKComponet figure) => figure.Body;

    /// <summary>Brings that part into view, if it cannot be seen.</summary>
    public void ShowPart()
    {
        if (Rig is { } rig) Closeup.Show(PartOf(rig.fk));
    }

    /// <summary>Rebuilds the view for the current figure.</summary>
    public abstract void Refresh();

    /// <summary>Shows the current state of the figure, and the engine's selection of handles and bones.</summary>
    public virtual void UpdateSelect(string[] ikfkNames) { }

    /// <summary>Turns the drag arrows of the picked buttons, or hides them.</summary>
    public void UpdateButton(bool isOn, float angle)
    {
        foreach (var button in buttonDic.Values) button.UpdateArrow(isOn && button.isSelected, angle);
    }

    protected abstract void OnBtnClick(bool isOn, string name);

    /// <summary>By default, the buttons of a diagram are switches.</summary>
    protected virtual ControlPanelDragButton CreateButton(RectNode parent, Spot spot) =>
        ControlPanelDragButton.Create(parent, spot, isSwitch: true);

    protected void ShowDiagram(Diagram diagram)
    {
        if (center.Diagram == diagram) return;
        center.Diagram = diagram;
        foreach (var child in center.Node.Children.ToArray()) child.Object.Destroy();
        buttonDic.Clear();
        foreach (var spot in diagram.Spots)
        {
            var node = spot is { Caption: not null, Target: null } ? AddLink(spot) : AddButton(spot);
            node.AnchorMin = node.AnchorMax = node.Pivot = new(0.5f);
            node.Anchored = diagram.ToView(spot.Position);
        }
    }

    RectNode AddLink(Spot spot)
    {
        var link = ControlPanelButton.Create(center.Node, Push(spot.Caption!).Posts(WindowKey, spot.Name), LinkSize);
        link.text.Color = spot.Side.Accent();
        return link.Node;
    }

    RectNode AddButton(Spot spot)
    {
        var button = buttonDic[spot.Name] = CreateButton(center.Node, spot);
        button.eventKey = eventKey;
        return button.Node;
    }

    /// <summary>Shows the two columns that all views of the whole body share.</summary>
    protected void ShowBodyButtons(string mode)
    {
        leftUpGrid.Set(Row(WindowKey, ModeButtons(mode, "IK模式", "FK模式", "pose混合模式")));
        rightDownGrid.Set(Row(WindowKey,
            Push("镜像动作右至左"), Push("镜像动作左至右"), Push("镜像动作全身"), Toggle("镜像控制").WithoutEffect()));
    }

    // Push buttons and not toggles, so that a second tap leaves the current mode lit.
    protected static IEnumerable<ButtonParams> ModeButtons(string current, params string[] modes) =>
        modes.Select(mode => Push(mode) with { beginState = StateOf(mode == current) });
}
