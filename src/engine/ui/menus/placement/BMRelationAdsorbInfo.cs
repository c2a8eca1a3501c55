/*
 * Adds to the shared source row the parts that only adsorbing needs: picking bones, choosing which
 * source to follow, and an edit mode for moving the attached object. SourceConstraintMenu owns row
 * 2, reads the constraint and handles binding, removal and weights. Row 3 lists the sources as
 * “位置1”, “位置2” and so on, and its buttons post positions in the list instead of labels.
 */
using Tovix.Platform;
using Tovix3;
using static Tovix3.EditConstraintNode.Types;

namespace RuruzAdi;

/// <summary>Attaches the active object to bones of figures, with a parent constraint.</summary>
public sealed class BMRelationAdsorbInfo : SourceConstraintMenu
{
    const string Key = "MAIN_UI_BOTTOM_EVENT_BMRelationAdsorbInfo";

    public static readonly ClickKey<string> evtKey = new(Key);
    public static readonly EventKey<int> inputKey = new(Key + "_Input");
    static readonly ClickKey<string> subEvtKey = new(Key + "_subEvtKey");
    static readonly ClickKey<int> changeEvtKey = new(Key + "_changeEvtKey");

    public BMRelationAdsorbInfo() : base(row: 2, "指定吸附", "吸附权重", subEvtKey, inputKey)
    {
        On(evtKey, (isOn, label) => Open(isOn, label, ConstraintType.CstParent));
        On(subEvtKey, "切换对象", isOn => Bottom.Open(3, isOn, SourceRow));
        On(subEvtKey, "编辑", SetIsEdit);
        On(changeEvtKey, OnChangeSlider);
        ModelSublineCom.Get.onEndOpt += ExplainRefusedDrag;
    }

    static void ExplainRefusedDrag(Transform? dragged)
    {
        // Scaling gets no hint. For other drags the hint appears only if a parent constraint holds
        // the dragged object.
        if (ModelSublineCom.Get.transformType != SublineOptMode.Scale && ConstraintCom.Get.Holds(dragged, ConstraintType.CstParent))
            EventManager.Tips("物体已吸附，请先打开“关系 > 吸附 > 编辑”再调整位置");
    }

    protected override void StartPick(int row, Action<BindObject> picked) => TargetPick.StartBone(row, picked);

    /// <summary>The index of the source that the object follows from now on, if there is one.</summary>
    protected override int IndexForRemoval(int removed, int remaining) => remaining > 0 ? remaining - 1 : removed;

    protected override BaseButtonCombine[] ExtraCells(ConstraintNode constraint)
    {
        var isEmpty = constraint.Sliders.Count == 0;
        return [Many(Row(subEvtKey, Toggle("切换对象").Disabled(isEmpty), Toggle("编辑", constraint.IsEdit).Disabled(isEmpty)))];
    }

    ButtonParams[] SourceRow()
    {
        var constraint = ReadConstraint();
        var current = CurrentSource(constraint);
        // Captions count from 1 and the posted index from 0, so “位置1” posts 0.
        return [.. constraint.Sliders.Select((_, i) => Choice($"位置{i + 1}", i == current).Posts(changeEvtKey, i))];
    }

    /// <summary>Suspends the constraint so that the object can be moved. Switching off keeps the new offset from the bone.</summary>
    void SetIsEdit(bool isOn)
    {
        var constraint = ReadConstraint();
        constraint.IsEdit = isOn;
        // The flag travels both in the record and as the separate bool, so the two must agree.
        SendConstraintMsg(constraint, OperType.SetIsEdit, CurrentSource(constraint), isOn);
        if (isOn) SyncBoundle();
    }

    void OnChangeSlider(bool isOn, int index)
    {
        var constraint = ReadConstraint();
        // Skips the “off” post of a button, and an index past the end, which can occur if the list
        // got shorter after the row was built.
        if (isOn && index < constraint.Sliders.Count) SelectSource(constraint, OperType.ChangeSlider, index);
    }
}
