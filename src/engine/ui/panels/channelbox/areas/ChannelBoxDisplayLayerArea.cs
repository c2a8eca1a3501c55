/*
 * Keeps one row for each display layer and turns clicks into DisplayLayerOperation messages.
 * UpdateData matches the rows to the layers that DisplayLayerCom returns, then refreshes the top
 * and left buttons. Clicks on row cells arrive in OnBtnClick, clicks on the surrounding buttons in
 * OnOutsideBtnClick; both send their edits through EditLayer and end with UpdateData, which reads
 * the layers again. Rows are keyed by the layer id as text.
 */
using System.Globalization;
using Tovix3;
using static RuruzAdi.ChannelBoxDisplayLayerButtons;
using static RuruzAdi.Menu;
using static Tovix3.DisplayLayerOperation.Types;

namespace RuruzAdi;

/// <summary>The display layers: groups of objects that are locked, hidden or drawn plainly together.</summary>
public sealed class ChannelBoxDisplayLayerArea : ChannelBoxAreaBase
{
    /// <summary>
    /// The layer id for operations that have no layer to name; EditLayer parses it to 0.
    /// </summary>
    const string NoLayer = "0";

    static readonly ClickKey<string> outsideKey = new("ON_CHANNEL_BOX_DISPLAY_LAYER_OUTSIDE_BUTTON_CLICK");

    protected override void Created()
    {
        base.Created();
        Own(outsideKey.AddListener(OnOutsideBtnClick));
    }

    // The chosen layer stays selected while the user picks the objects to add to it.
    public override void UpdateSelect() => UpdateData();

    public override void UpdateData()
    {
        var layers = DisplayLayerCom.Get.GetData();
        // Rows must end up in this order. Once deleted keys are gone, buttonDic holds no key that
        // is missing here, so keys[i] below stays in range. With rows 1, 3 and layers 1, 2, 3, row
        // 3 stands where 2 belongs, so it is removed and made again after 2.
        var keys = layers.Select(KeyOf).ToArray();
        foreach (var deleted in buttonDic.Keys.Except(keys).ToArray()) RemoveRow(deleted);
        // New rows are appended, but a loaded scene can bring layers that belong between the remaining ones.
        foreach (var misplaced in buttonDic.Keys.Where((key, i) => key != keys[i]).ToArray()) RemoveRow(misplaced);
        foreach (var layer in layers) RowFor<ChannelBoxDisplayLayerButtons>(KeyOf(layer)).UpdateData(layer);
        RefreshTop();
        RefreshLeft();
    }

    static string KeyOf(DisplayLayerInfos layer) => layer.LayerID.ToString(CultureInfo.InvariantCulture);

    void RefreshTop()
    {
        topGroup.Show(Push("显示层").Posts(ChannelBoxView.changeAreaKey), Toggle("多选", isMultiSelect).Posts(outsideKey));
        Caption = curSelectedName == null ? "" : "显示层" + curSelectedName;
    }

    void RefreshLeft()
    {
        var hasLayer = curSelectedName != null;
        // Read anew at each refresh. UpdateSelect calls UpdateData, so the buttons that need
        // objects follow the selection.
        var hasObjects = ObjSelectCom.Get.Selected.Count > 0;
        leftGroup.Show(Row(outsideKey,
            Push("关闭").Posts(ChannelBoxView.changeAreaKey),
            Push("选定新建").Disabled(isMultiSelect),
            Push("新建").Disabled(isMultiSelect),
            Push("删除层").Disabled(!hasLayer),
            Push("禁用动画").Disabled(),
            Push("清空成员").Disabled(!hasLayer),
            Push("选定全部").Disabled(!hasLayer),
            Push("移除选定").Disabled(!hasLayer || !hasObjects),
            Push("添加选定").Disabled(!hasLayer || !hasObjects || isMultiSelect)));
    }

    /// <summary>
    /// In multi-select mode a click on the lock, show or border cell matches no case and sends
    /// nothing.
    /// </summary>
    public override void OnBtnClick(string name, int index)
    {
        BaseButton.FinishEarlierEdits();
        UpdateData();   // two fingers can click in one frame
        if (!buttonDic.TryGetValue(name, out var row)) return;
        // Taken after the refresh, so that it reverses the state the layer has now.
        var isOn = !row.IsSelected(index);
        switch (index)
        {
            case NameCell: ToggleRow(name, index); break;
            case LockCell when !isMultiSelect: EditLayer(OperType.Lock, name, isOn); break;
            case ShowCell when !isMultiSelect: EditLayer(OperType.Show, name, isOn); break;
            case BorderCell when !isMultiSelect: EditLayer(OperType.ChangeBorderType, name, isOn); break;
        }
        UpdateData();
    }

    void OnOutsideBtnClick(bool isOn, string label)
    {
        switch (label)
        {
            case "多选": SwitchSelectMode(isOn); break;
            case "新建": EditSelectedLayers(OperType.CreateEmpty); break;
            case "选定新建": EditSelectedLayers(OperType.CreateSelected); break;
            case "添加选定": EditSelectedLayers(OperType.AddSelected); break;
            case "移除选定": EditSelectedLayers(OperType.RemoveSelected); break;
            case "清空成员": EditSelectedLayers(OperType.Clear); break;
            case "删除层": EditSelectedLayers(OperType.Delete); break;
            case "选定全部":
                // Several layers each add their members to the selection, so it is emptied first.
                if (isMultiSelect) EditLayer(OperType.ChooseSelected, NoLayer, isOn: true);
                EditSelectedLayers(OperType.ChooseSelected, isMultiSelect);
                break;
        }
        UpdateData();
    }

    /// <summary>
    /// Single mode sends one operation, for layer 0 if none is chosen, so a layer can be created
    /// without a selection. Multi-select mode sends one for each chosen layer, which is why the
    /// create buttons are disabled there.
    /// </summary>
    void EditSelectedLayers(OperType operation, bool isOn = false)
    {
        foreach (var id in isMultiSelect ? SelectedNames : [curSelectedName ?? NoLayer]) EditLayer(operation, id, isOn);
    }

    /// <summary>
    /// The id must come from KeyOf or be NoLayer, because int.Parse throws on text that is no
    /// number.
    /// </summary>
    static void EditLayer(OperType operation, string id, bool isOn = false) => Send(Method.DisplayLayerOperation,
        new DisplayLayerOperation { OperType = operation, LayerID = int.Parse(id, CultureInfo.InvariantCulture), IsOn = isOn });
}
