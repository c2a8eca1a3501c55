using Tovix.Platform;
using Tovix3;
using VuVOD;
using static Tovix3.EditConstraintNode.Types;

namespace RuruzAdi;

/// <summary>
/// What the constraint menu and the adsorb menu share: a row that adds, removes and weights the sources of one constraint. It starts with
/// the source that the object follows. The others only have a weight.
/// </summary>
public abstract class SourceConstraintMenu : PlacementMenu
{
    const int FullWeight = 100;
    const int ReselectDelayMs = 100;

    readonly int row;
    readonly string bindLabel;
    readonly string weightTitle;
    readonly ClickKey<string> subEvtKey;
    readonly EventKey<int> inputKey;
    readonly ValueKey<int> otherWeightKey;

    /// <summary>The constrained object, which was the active one when the row was opened.</summary>
    ArchiveBase? curTartget;
    ConstraintType cstType;
    /// <summary>The first source of the row when the user changed a weight. It stays there, even if another one now has more.</summary>
    (int Node, string Path)? first;

    protected SourceConstraintMenu(int row, string bindLabel, string weightTitle, ClickKey<string> subEvtKey, EventKey<int> inputKey)
    {
        this.row = row;
        this.bindLabel = bindLabel;
        this.weightTitle = weightTitle;
        this.subEvtKey = subEvtKey;
        this.inputKey = inputKey;
        otherWeightKey = new($"{inputKey}_Other");

        On(subEvtKey, OnSubBtnClick);
        On(subEvtKey, "解除", _ => OnUnBindConstraint());
        On(subEvtKey, "开关", SetActive);
        On(inputKey, weight => SetWeight(weight));
        On(otherWeightKey, (weight, source) => SetWeight(weight, source));
    }

    /// <summary>The position of the row's first source. Not stored, because undo and deleted sources change the list.</summary>
    protected int CurrentSource(ConstraintNode constraint) => constraint.Sliders.Index()
        .OrderByDescending(source => KeyOf(source.Item) == first).ThenByDescending(static source => source.Item.Value)
        .FirstOrDefault().Index;

    static (int, string) KeyOf(ConstraintSlider source) => (source.CstIndex, source.LocalPath);

    /// <summary>A copy of the engine's record, or an empty record if the object has no such constraint.</summary>
    protected ConstraintNode ReadConstraint() =>
        (curTartget.Alive() ? ConstraintCom.Get.GetConstraint(curTartget.index, cstType)?.Clone() : null)
        ?? new() { CstType = cstType, IsOn = true };

    protected abstract void StartPick(int row, Action<BindObject> picked);

    /// <summary>The cells that follow the source and its weight.</summary>
    protected virtual BaseButtonCombine[] ExtraCells(ConstraintNode constraint) => [];

    protected void Open(bool isOn, string label, ConstraintType type)
    {
        ReportClick(label);
        if (isOn)
        {
            curTartget = ActiveNode;
            cstType = type;
            first = null;
            if (curTartget == null) ShowFeedback(NothingSelected);
        }
        Bottom.Open(row, isOn, ConstraintRow);
    }

    BaseButtonCombine[]? ConstraintRow()
    {
        if (!curTartget.Alive()) return null;
        var constraint = ReadConstraint();
        var current = CurrentSource(constraint);
        var source = constraint.Sliders.ElementAtOrDefault(current);
        var isEmpty = source == null;
        var weight = Value(WeightOf(source), inputKey);
        return
        [
            Binding(
                Toggle(bindLabel, TargetPick.IsRunning).Posts(subEvtKey),
                Toggle("解除").Disabled(isEmpty).Posts(subEvtKey),
                NodeLabel(source?.CstName ?? "")),
            Triple(weightTitle,
                Toggle("开关", constraint.IsOn).Disabled(isEmpty).Posts(subEvtKey),
                isEmpty ? weight.WithoutEffect() : weight with { beginState = ButtonState.Input },
                Toggle("key").Disabled(isEmpty).Posts(subEvtKey)),
            .. constraint.Sliders.Index().Where(other => other.Index != current)
                .Select(other => Titled(NodeLabel(other.Item.CstName), Value(WeightOf(other.Item), otherWeightKey, other.Index))),
            .. ExtraCells(constraint),
        ];

        float WeightOf(ConstraintSlider? source) => constraint.IsOn ? source?.Value ?? 0 : 0;
    }

    void OnSubBtnClick(bool isOn, string label)
    {
        ReportClick(label);
        if (label == bindLabel && isOn) StartPick(row, OnFind3DTargetToBindConstraint);
        else TargetPick.End();
    }

    void OnFind3DTargetToBindConstraint(BindObject picked)
    {
        if (curTartget.Alive() && Ring.Get.GetGoEntity(picked.BindIndex)?.Transform.IsWithin(curTartget.Transform) == true)
        {
            EventManager.Tips("子物体会随父物体移动，不能作为它的约束目标");
            return;
        }
        TargetPick.End();
        var constraint = ReadConstraint();
        constraint.Sliders.Add(new ConstraintSlider
        {
            CstIndex = picked.BindIndex,
            CstName = picked.BindName,
            LocalPath = picked.BindPath,
            Value = FullWeight,
        });
        SendSources(constraint, OperType.AddSlider, picked.BindIndex);
        SyncBoundle();
    }

    void OnUnBindConstraint()
    {
        var constraint = ReadConstraint();
        if (constraint.Sliders.Count == 0) return;
        var removed = CurrentSource(constraint);
        constraint.Sliders.RemoveAt(removed);
        SendSources(constraint, OperType.RemoveSlider, IndexForRemoval(removed, constraint.Sliders.Count));
    }

    /// <summary>The index that a removal names: that of the removed source.</summary>
    protected virtual int IndexForRemoval(int removed, int remaining) => removed;

    void SendSources(ConstraintNode constraint, OperType operation, int value)
    {
        Bottom.Remove(row + 1);   // it lists the old sources
        SelectSource(constraint, operation, value);
    }

    /// <summary>Sends a change after which the engine gives one source the full weight.</summary>
    protected void SelectSource(ConstraintNode constraint, OperType operation, int value)
    {
        first = null;
        SendConstraintMsg(constraint, operation, value);
    }

    void SetActive(bool isOn)
    {
        var constraint = ReadConstraint();
        constraint.IsOn = isOn;
        SendConstraintMsg(constraint, OperType.SetActive, isOn: isOn);
        if (isOn) SyncBoundle();
    }

    void SetWeight(int weight, int? other = null)
    {
        var constraint = ReadConstraint();
        if (constraint.Sliders.Count == 0) return;
        var current = CurrentSource(constraint);
        first = KeyOf(constraint.Sliders[current]);
        constraint.Sliders[other ?? current].Value = weight;
        SendConstraintMsg(constraint, OperType.SetWeight, weight);
    }

    protected void SendConstraintMsg(ConstraintNode constraint, OperType operation, float value = 0, bool isOn = false)
    {
        if (!curTartget.Alive()) return;
        var request = new EditConstraintNode
        {
            TargetIndex = curTartget.index,
            CstType = cstType,
            OperType = operation,
            Node = constraint,
            OptValue = value,
            OptBool = isOn,
        };
        Send(Method.EditConstraintNode, request);
    }

    /// <summary>A parent constraint can move the object, so the selection is updated once the constraint has been solved.</summary>
    protected void SyncBoundle()
    {
        if (cstType == ConstraintType.CstParent)
            AfterCommands("SelectTargetObject", Bottom.WhileOpen(row, ReselectTarget), ReselectDelayMs);
    }

    void ReselectTarget()
    {
        if (curTartget.Alive()) Reselect(curTartget);
    }
}
