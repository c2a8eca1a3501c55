/*
 * Builds five sections that share SaveConstraint as their callback, so a change in one sends the
 * records of all. Opening the panel empties the source lists and loads none from the target, whose
 * index goes out with each command.
 */
using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>
/// Composes the constraints of an object, and sends the whole set after every change. The engine has no handler for that command: the
/// constraints that take effect are those of the relation menu.
/// </summary>
public sealed class ConstraintPanel : BaseSimpleView
{
    ArchiveBase? curTartget;

    static ConstraintPanel() => LegacyWindow.RegisterHigh<ConstraintPanel>();

    public ConstraintItem moveCst { get; private set; } = null!;
    public ConstraintItem rotateCst { get; private set; } = null!;
    public ConstraintItem scaleCst { get; private set; } = null!;
    public ConstraintItem parentCst { get; private set; } = null!;
    public ConstraintItem aimCst { get; private set; } = null!;

    /// <summary>
    /// Builds a new array from the sections at each read, so it is usable only after Init. The
    /// order differs from the one on screen.
    /// </summary>
    ConstraintItem[] SectionsInSendingOrder => [scaleCst, rotateCst, moveCst, parentCst, aimCst];

    protected override void Init()
    {
        rect.Title("约束", SliderRow.Cells, rect);
        moveCst = new(rect, ConstraintType.CstPos, "移动约束", SaveConstraint);
        rotateCst = new(rect, ConstraintType.CstRot, "旋转约束", SaveConstraint);
        scaleCst = new(rect, ConstraintType.CstScale, "缩放约束", SaveConstraint);
        parentCst = new(rect, ConstraintType.CstParent, "父子约束", SaveConstraint);
        aimCst = new(rect, ConstraintType.CstAim, "目标约束", SaveConstraint);
    }

    protected override void TurnedOn() => OnShowConstraint();

    public void OnShowConstraint()
    {
        // ClearConstraint does not call the save callback, so opening the panel sends nothing.
        foreach (var section in SectionsInSendingOrder) section.ClearConstraint();
        curTartget = ArchiveCom.SelectedNode ?? curTartget;
    }

    public void SaveConstraint()
    {
        Log.Info("SaveConstraint");
        if (!curTartget.Alive()) return;
        // ToNode returns null for a section that is off and has no sources, and OfType drops it.
        // If all are dropped, the command still goes out with an empty list.
        var nodes = SectionsInSendingOrder.Select(static section => section.ToNode()).OfType<ConstraintNode>();
        Menu.Send(Method.SetConstraintInfo, new SetConstraintInfo { Info = new() { TargetIndex = curTartget.index, Nodes = { nodes } } });
    }
}
