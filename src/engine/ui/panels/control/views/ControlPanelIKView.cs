/*
 * Picks IK handles on the body diagram and offers switches for the solver. A few buttons stand for
 * bones instead, so TurnedBones is applied both to names sent and to names received. ShowPicks
 * rebuilds the lower left column, whose content depends on the current pick.
 */
using Tovix3;
using static RuruzAdi.Menu;

namespace RuruzAdi;

/// <summary>Picks the IK handles of the whole body.</summary>
sealed class ControlPanelIKView() : ControlPanelPickingView("CONTROL_PANEL_IK_VIEW_EVENT", "CONTROL_PANEL_MAIN_IK_EVENT")
{
    /// <summary>The handles of the head and the thighs cannot be moved, but their bones can be turned.</summary>
    static readonly Dictionary<string, string> TurnedBones = new()
    {
        ["ikHead"] = "fkHead",
        ["ikLeftLegThigh"] = "fkLeftUpLeg",
        ["ikRightLegThigh"] = "fkRightUpLeg",
    };

    /// <summary>
    /// The button name of the sole pick, without the "ik" prefix; null during multi-selection or
    /// with nothing picked.
    /// </summary>
    string? curSelectedIKName => !isMultiSelect && multiSelectedList is [.., var last] ? last : null;

    /// <summary>
    /// "LeftLegThigh" becomes "ikLeftLegThigh" and then "fkLeftUpLeg"; a name outside the table
    /// keeps its "ik" form.
    /// </summary>
    protected override string HandleName(string button) => TurnedBones.GetValueOrDefault("ik" + button, "ik" + button);

    // Hosts can select the handles that the diagram replaces.
    public override void UpdateSelect(string[] ikfkNames) =>
        base.UpdateSelect([.. ikfkNames.Select(static name => TurnedBones.GetValueOrDefault(name, name))]);

    public override void Refresh()
    {
        ShowDiagram(Diagrams.IK);
        ShowBodyButtons("IK模式");
        base.Refresh();
    }

    protected override void ShowPicks()
    {
        base.ShowPicks();
        // Blending applies to one handle, so its switch is left out unless there is a single pick.
        ButtonParams[] blend = curSelectedIKName is { } name ? [Toggle("IK融合", IKFKControlCom.Get.IsIKBlend(name))] : [];
        // Without a figure the comparison with null is false, which shows the switch as off.
        var isSolvingTrunk = Rig?.fik.Iterations > 0;
        leftDownGrid.Set(Row(eventKey,
        [
            Push("固定释放").WithoutEffect(),
            Push("固定旋转").WithoutEffect(),
            Push("固定位移").WithoutEffect(),
            .. blend,
            Toggle("半身", isSolvingTrunk),
        ]));
    }

    protected override void OnBtnClick(bool isOn, string name)
    {
        if (name == "半身") EventManager.Post(IKComponent.FULL_BODY, isOn);
        else if (name == "IK融合" && curSelectedIKName is { } handle) EventManager.Post(IKComponent.IKBLEND, handle, isOn);
        else base.OnBtnClick(isOn, name);
    }
}
