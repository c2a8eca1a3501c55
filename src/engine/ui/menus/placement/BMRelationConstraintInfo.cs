/*
 * Offers the kinds of constraint in row 2 and opens the shared source row below it, in row 3, for
 * the chosen kind. One table links each label to its type; it serves both the handlers and the
 * hint after a refused drag. Sources are whole objects, and SourceConstraintMenu does the reading,
 * weighting and sending.
 */
using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>Makes the active object follow the position, rotation or scale of other objects.</summary>
public sealed class BMRelationConstraintInfo : SourceConstraintMenu
{
    const string KeyPrefix = "MAIN_UI_BOTTOM_EVENT_BMRelationConstraint_";

    public static readonly ClickKey<string> evtKey = new(KeyPrefix + "BtnClick");
    public static readonly EventKey<int> inputKey = new(KeyPrefix + "Input");
    static readonly ClickKey<string> subEvtKey = new(KeyPrefix + "subEvtKey");

    /// <summary>
    /// The captions in TypeRow and the labels in ExplainRefusedDrag must be keys here: a caption
    /// without a key opens nothing, and a missing label throws.
    /// </summary>
    static readonly Dictionary<string, ConstraintType> csTypeDic = new()
    {
        ["父子约束"] = ConstraintType.CstParent,
        ["位移约束"] = ConstraintType.CstPos,
        ["旋转约束"] = ConstraintType.CstRot,
        ["缩放约束"] = ConstraintType.CstScale,
        ["目标约束"] = ConstraintType.CstAim,
    };

    public BMRelationConstraintInfo() : base(row: 3, "指定约束", "约束权重", subEvtKey, inputKey)
    {
        foreach (var (label, type) in csTypeDic) On(evtKey, label, isOn => Open(isOn, label, type));
        ModelSublineCom.Get.onEndOpt += ExplainRefusedDrag;
    }

    static void ExplainRefusedDrag(Transform? dragged)
    {
        // Turns the kind of drag into the constraint that would resist it, so a move is checked
        // against “位移约束” only. Parent constraints are left to the hint in BMRelationAdsorbInfo.
        var label = ModelSublineCom.Get.transformType switch
        {
            SublineOptMode.Move => "位移约束",
            SublineOptMode.Rotate => "旋转约束",
            _ => "缩放约束",
        };
        if (ConstraintCom.Get.Holds(dragged, csTypeDic[label]))
            EventManager.Tips($"物体受约束控制，请先关闭“关系 > 约束 > {label}”的开关再调整");
    }

    internal static ButtonParams[] TypeRow() => Row(evtKey, Choice("父子约束"), Choice("位移约束"), Choice("旋转约束"), Choice("缩放约束"));

    protected override void StartPick(int row, Action<BindObject> picked) => TargetPick.StartObject(row, picked);
}
