/*
 * Keeps the list of picked buttons in step with the engine's selection, in both directions. A
 * click goes through OnBtnClick to Pick, which changes the list, shows it and sends it to the
 * engine. In the other direction, UpdateSelect rebuilds the list from the engine's names.
 * HandleName translates button names, and subclasses override PickableNames, ShowPicks or the send
 * methods to add rows or keep picks local.
 */
using Tovix.Platform;
using Tovix3;
using static RuruzAdi.Menu;
using static Tovix3.IKFKOperation.Types;
using static Tovix3.SetSelectionMode.Types;

namespace RuruzAdi;

/// <summary>A view on whose diagram the user picks one button or several, and then drags them.</summary>
abstract class ControlPanelPickingView(string keyName, string logPrefix) : ControlPanelBaseView(keyName, logPrefix)
{
    /// <summary>The names of the picked buttons, in picking order.</summary>
    protected readonly List<string> multiSelectedList = [];

    protected bool isMultiSelect;

    protected virtual ButtonParams[] RightUpButtons => Row(eventKey, [.. DefaultPoseButtons, Toggle("多选", isMultiSelect)]);

    /// <summary>The engine's name for the handle or bone that a button selects.</summary>
    protected abstract string HandleName(string button);

    /// <summary>
    /// Shows no picks until UpdateSelect supplies the engine's selection.
    /// </summary>
    public override void Refresh() => ShowSelection([]);
    public override void UpdateSelect(string[] ikfkNames) => ShowSelection(ikfkNames);

    void ShowSelection(string[] ikfkNames)
    {
        // Read first, because RightUpButtons and the overrides of ShowPicks depend on it.
        isMultiSelect = ObjSelectCom.Get.selectMode == SelectionMode.Multi;
        multiSelectedList.Clear();
        // Keeps the order of the engine's names. A handle that no button stands for is dropped.
        multiSelectedList.AddRange(ikfkNames.SelectMany(handle => PickableNames.Where(name => HandleName(name) == handle)));
        rightUpGrid.Set(RightUpButtons);
        ShowPicks();
    }

    protected virtual IEnumerable<string> PickableNames => buttonDic.Keys;

    protected virtual void ShowPicks()
    {
        foreach (var (name, button) in buttonDic) button.isSelected = multiSelectedList.Contains(name);
    }

    protected override ControlPanelDragButton CreateButton(RectNode parent, Spot spot)
    {
        var button = ControlPanelDragButton.Create(parent, spot, isSwitch: false);
        button.dragBeginEvent = UIEvent.CONTROL_PANEL_DRAG;
        return button;
    }

    protected override void OnBtnClick(bool isOn, string name)
    {
        if (buttonDic.ContainsKey(name)) Pick(isOn, name);
        if (name != "多选") return;
        // Changing the mode in either direction starts with an empty list.
        isMultiSelect = isOn;
        multiSelectedList.Clear();
        ShowPicks();
        SendMultiSelect();
    }

    protected void Pick(bool isOn, string name)
    {
        // Removing before adding prevents duplicates and moves a repeated pick to the end: with
        // Head and Neck picked, Head again gives Neck, Head. In single mode the new pick replaces
        // the old one, and isOn false leaves nothing picked.
        if (isMultiSelect) multiSelectedList.Remove(name);
        else multiSelectedList.Clear();
        if (isOn) multiSelectedList.Add(name);
        ShowPicks();
        SendPick(isOn, name);
    }

    protected virtual void SendPick(bool isOn, string name) =>
        ControlPanelMainView.Send(new() { OperType = OperType.Select, Ikfkname = HandleName(name), OptBool = isOn });

    protected virtual void SendMultiSelect() =>
        ControlPanelMainView.Send(new() { OperType = OperType.MultiSelect, OptBool = isMultiSelect });
}
