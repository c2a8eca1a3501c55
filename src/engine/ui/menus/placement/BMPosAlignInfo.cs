/*
 * Aligns the selection in two steps that share the target stored by the engine. “对齐对象” starts a
 * pick, and each tapped target is sent as BindAlign; “对齐” then sends one edit for each type in
 * chosenTypes and ends the pick. Row 2 holds both buttons, and row 3 holds the toggles that fill
 * chosenTypes.
 */
using Tovix3;
using VuVOD;
using static Tovix3.EditCurSelectNodes.Types;

namespace RuruzAdi;

/// <summary>Gives the selected objects the world position or rotation of a target that the user picks in the viewport.</summary>
public sealed class BMPosAlignInfo : PlacementMenu
{
    const string KeyPrefix = "MAIN_UI_ON_BMPosAlignInfo_";

    public static readonly ClickKey<string> evtKey = new(KeyPrefix + "evtKey");
    static readonly ClickKey<string> subEvtKey = new(KeyPrefix + "subEvtKey");
    static readonly ClickKey<string> alignTypeEvtKey = new(KeyPrefix + "alignTypeEvtKey");

    static readonly (string Label, OperType Operation)[] alignTypes =
    [
        ("对齐X", OperType.AlignX),
        ("对齐Y", OperType.AlignY),
        ("对齐Z", OperType.AlignZ),
        ("对齐旋转", OperType.AlignRotate),
    ];

    /// <summary>
    /// Sorted, so the edits go out in the order of the enum values, whatever order the user tapped
    /// the toggles in. The set belongs to the menu and not to the row, so the choice survives
    /// closing row 3.
    /// </summary>
    readonly SortedSet<OperType> chosenTypes = [OperType.AlignX];

    public BMPosAlignInfo()
    {
        On(evtKey, (isOn, _) => OnBtnClick(isOn));
        On(subEvtKey, "对齐对象", OnPickSwitch);
        On(subEvtKey, "对齐", _ => AlignAll());
        On(subEvtKey, "对齐方式", OpenAlignTypes);
        foreach (var (label, operation) in alignTypes) On(alignTypeEvtKey, label, isOn => OnAlignTypeBtnClick(isOn, operation));
    }

    /// <summary>A handle or bone is selected. Those stay with their figure.</summary>
    static bool IsPart => OptModelIkCom.Get.CurIsSelectBoneOrCtrl();

    /// <summary>
    /// Looked up on each call from the index in the active node's record, so a target that was
    /// deleted or changed is noticed. There is no name for a handle or bone, without an active
    /// node, or when the index leads to no entity.
    /// </summary>
    static string TargetName =>
        !IsPart && ActiveNode is { } node && Ring.Get.GetGoEntity(node.tranInfo.AlignIndex) is { } target
            ? NodeLabel(target.Object.Name)
            : "";

    static BaseButtonCombine[] BindRow() =>
    [
        Binding(Toggle("对齐对象").Posts(subEvtKey), Push("对齐").Posts(subEvtKey), TargetName),
        Many(Toggle("对齐方式").Posts(subEvtKey)),
    ];

    ButtonParams[] AlignTypeRow() =>
        Row(alignTypeEvtKey, alignTypes.Select(entry => Toggle(entry.Label, chosenTypes.Contains(entry.Operation))));

    static void OnBtnClick(bool isOn)
    {
        Bottom.Open(2, isOn, BindRow);
        if (isOn) Send(Method.BindObject, new BindObject { OperType = BindObject.Types.OperType.UnBind });
    }

    void OnPickSwitch(bool isOn)
    {
        if (!isOn)
        {
            TargetPick.End();
            return;
        }
        // Row 3 and a running pick exclude each other: a pick closes the row of types here, and
        // OpenAlignTypes ends the pick.
        Bottom.Remove(3);
        TargetPick.StartObject(2, OnFind3DTargetToBindAlign);
    }

    // The pick goes on, so that another tap corrects the target.
    static void OnFind3DTargetToBindAlign(BindObject target) => EditSelection(OperType.BindAlign, value: target.BindIndex);

    /// <summary>
    /// With AlignX and AlignRotate chosen and a target set, two edits are sent and the message
    /// names “对齐X、对齐旋转”. With an empty set no edit is sent, and the message says that all types are
    /// off.
    /// </summary>
    void AlignAll()
    {
        foreach (var operation in chosenTypes) EditSelection(operation);
        TargetPick.End();
        var labels = alignTypes.Where(entry => chosenTypes.Contains(entry.Operation)).Select(static entry => entry.Label);
        EventManager.Tips(IsPart ? "手柄和骨骼不能单独对齐，请选择整个角色"
            : TargetName == "" ? "请先点击“对齐对象”，再点击目标物体"
            : $"已{string.Join("、", labels.DefaultIfEmpty("关闭全部对齐方式"))}，可在“对齐方式”中更改");
    }

    void OpenAlignTypes(bool isOn)
    {
        TargetPick.End();
        Bottom.Open(3, isOn, AlignTypeRow);
    }

    /// <summary>
    /// Only changes the set. Nothing moves until “对齐” is pressed again.
    /// </summary>
    void OnAlignTypeBtnClick(bool isOn, OperType operation)
    {
        if (isOn) chosenTypes.Add(operation);
        else chosenTypes.Remove(operation);
        TargetPick.End();
    }
}
