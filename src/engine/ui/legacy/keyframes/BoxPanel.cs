using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The timeline's channel panel: a row for each axis of the target's local position, angles and scale.</summary>
public sealed class BoxPanel : BaseSimpleView, IUpdate
{
    static readonly string[] NameLabel = ["位移x", "位移y", "位移z", "角度x", "角度y", "角度z", "缩放x", "缩放y", "缩放z"];
    static readonly string[] PropertyNames = [.. AnimationCtrl.PositionKeys, .. AnimationCtrl.EulerKeys, .. AnimationCtrl.ScaleKeys];

    Label selectName = null!;
    AnimationNode? tempNode;

    public List<BoxDataPanel> dataPanels { get; } = [];

    protected override void Init()
    {
        selectName = rect.Title("", cells: 5, rect);
        foreach (var (index, caption) in NameLabel.Index())
            dataPanels.Add(rect.Row().Add<BoxDataPanel>(row =>
            {
                row.property = index;
                row.caption = caption;
            }));
    }

    void IUpdate.Update(in Tick frame)
    {
        foreach (var row in dataPanels) row.UpdateProperty(AnimModel.Instance.animTarget);
    }

    public void SetSelectTarget(Transform? target, AnimationNode? node)
    {
        // A lock must not carry one object's value over to another.
        if (target == null || target != tempNode?.target)
            foreach (var row in dataPanels) row.ClearData();
        selectName.Text = target == null ? "未选择对象" : Menu.NodeLabel(target.Object.Name);
        tempNode = node;
        UpdateData();
    }

    public void UpdateData()
    {
        foreach (var row in dataPanels) row.InitData(tempNode, PropertyNames[row.property]);
    }

    /// <summary>Binds the target's curves into its clip again, after they have been edited directly.</summary>
    public static void OnDataAlter()
    {
        if (AnimModel.Instance.animTarget is not { } target) return;
        var ctrl = AnimationCtrl.GetAnimationCtrl(target);
        var node = ctrl.GetNode(target);
        foreach (var key in node.curves.Keys) node.Bind(ctrl.InitAnimation(), key);
    }
}
