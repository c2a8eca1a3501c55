using Tovix3;

namespace RuruzAdi;

/// <summary>Makes the active object follow the position, rotation or scale of other objects.</summary>
public sealed class BMRelationConstraintInfo : SourceConstraintMenu
{
    const string KeyPrefix = "MAIN_UI_BOTTOM_EVENT_BMRelationConstraint_";

    public static readonly ClickKey<string> evtKey = new(KeyPrefix + "BtnClick");
    public static readonly EventKey<int> inputKey = new(KeyPrefix + "Input");
    static readonly ClickKey<string> subEvtKey = new(KeyPrefix + "subEvtKey");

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
    }

    internal static ButtonParams[] TypeRow() => Row(evtKey, Choice("父子约束"), Choice("位移约束"), Choice("旋转约束"), Choice("缩放约束"));

    protected override void StartPick(int row, Action<BindObject> picked) => TargetPick.StartObject(row, picked);
}
