using Tovix3;

namespace RuruzAdi;

/// <summary>The relation menu: walks up the hierarchy, sets or clears the parent, and offers the kinds of constraint.</summary>
public sealed class BottomMenuRelationInfo : PlacementMenu
{
    const string Key = "MAIN_UI_BOTTOM_EVENT_BottomMenuRelationInfo";

    public static readonly ClickKey<string> evtKey = new(Key);
    static readonly ClickKey<string> layerKey = new(Key + "_layerKey");
    static readonly ClickKey<string> parentKey = new(Key + "_parentKey");
    static readonly ClickKey<string> pathKey = new(Key + "_pathKey");

    public BottomMenuRelationInfo()
    {
        On(evtKey, static (_, label) => ReportClick(label));
        On(evtKey, "层级", static isOn => Bottom.Open(2, isOn, LayerRow));
        On(evtKey, "父子", static isOn => Bottom.Open(2, isOn && ActiveNode != null, ParentRow));
        On(evtKey, "约束", static isOn => Bottom.Open(2, isOn, BMRelationConstraintInfo.TypeRow));
        On(evtKey, "路径", static isOn => Bottom.Open(2, isOn, PathRow));
        OnTap(layerKey, "上一层级", static () => SelectLevel(ParentNode));
        OnTap(layerKey, "全部子级", static () => SelectLevel(ActiveNode));
        On(parentKey, "指定父亲", static _ => OnPickSwitch());
        On(parentKey, "解除", static _ => OnUnBindParent());
    }

    static ArchiveBase? ParentNode => ActiveNode?.ParentNode;

    static ButtonParams[] LayerRow() => Row(layerKey,
        Push("上一层级").Disabled(ParentNode == null),
        Push("全部子级").Disabled(ActiveNode?.Object.AllBelow<ArchiveBase>().Skip(1).Any() != true));

    static BaseButtonCombine[] ParentRow()
    {
        var parent = ParentNode;
        var bind = Toggle("指定父亲", parent != null).Posts(parentKey);
        return [Binding(bind, Toggle("解除").Disabled(parent == null).Posts(parentKey), LabelOf(parent))];
    }

    // Groups, cameras and lights come from no package and share one id.
    static string LabelOf(ArchiveBase? node) => node?.id == AssetsCom.BuiltInAssetId ? NodeLabel(node.Object.Name) : node?.id ?? "";

    // Path constraints do not exist yet.
    static BaseButtonCombine[] PathRow() =>
    [
        Binding(Toggle("指定路径").WithoutEffect().Posts(pathKey), Toggle("解除").Disabled().Posts(pathKey), ""),
        Triple("约束权重",
            Toggle("开关").Disabled().Posts(pathKey),
            Value(0).Disabled().Posts(pathKey, "input"),
            Toggle("key").Disabled().Posts(pathKey)),
        Many(Toggle("切换对象").Disabled().Posts(pathKey)),
    ];

    static void SelectLevel(ArchiveBase? node)
    {
        if (node == null) return;
        SelectOnly(node);
        // The new selection gets its own rows at once, so that the user can go on to the next level.
        EventManager.Post(MODEL_EVENT.SELECT_TYPE, (ObjType)node.nodeType);
        Bottom.Remove(1);   // if the same node is selected, its rows are still open, and closing them would switch these buttons off
        Bottom.SetToggle(0, "关系", true);
        EventManager.Post(UIEvent.MAIN_UI_ON_BOTTOM_BUTTON_CLICK, true, "关系");
        Bottom.SetToggle(1, "层级", true);
        Bottom.Open(2, true, LayerRow);
    }

    // The button is lit while there is a parent, so a tap that chooses another one switches it off.
    static void OnPickSwitch()
    {
        if (TargetPick.IsRunning) TargetPick.End();
        else TargetPick.StartObject(2, OnFind3DTargetToBindParent);
    }

    static void OnFind3DTargetToBindParent(BindObject parent)
    {
        TargetPick.End();
        EditSelection(EditCurSelectNodes.Types.OperType.BindParent, value: parent.BindIndex);
    }

    static void OnUnBindParent()
    {
        TargetPick.End();
        EditSelection(EditCurSelectNodes.Types.OperType.UnbindParent);
    }
}
