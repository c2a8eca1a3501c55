/*
 * Keeps the sources of one constraint type in nodeList and mirrors them in slider rows. Changes by
 * the user end in saveEvt, whose owner then collects the section's record through ToNode. SetShow,
 * ClearConstraint and AddConstraint only change the data and the rows, so code that calls them
 * decides whether to save.
 */
using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>One section of <see cref="ConstraintPanel"/>: a switch, and a weight for each source.</summary>
public sealed class ConstraintItem
{
    const float FullWeight = 100;

    readonly List<ConstraintSlider> nodeList = [];
    /// <summary>
    /// Row i shows nodeList[i]. Rows are only ever added, so there may be more of them than
    /// sources.
    /// </summary>
    readonly List<SliderRow> sliderList = [];
    readonly ConstraintType type;
    readonly RectNode sliderParent;
    readonly Toggle enableTog;
    readonly Action saveEvt;
    /// <summary>The index of the node that cannot be picked as a source.</summary>
    int curIndex;

    /// <param name="saveEvt">Called after every change by the user.</param>
    internal ConstraintItem(RectNode parent, ConstraintType type, string caption, Action saveEvt)
    {
        this.type = type;
        this.saveEvt = saveEvt;
        sliderParent = parent.Row(column: true);
        var buttons = sliderParent.Row();
        enableTog = buttons.Toggle(caption, cells: SliderRow.Cells - 2).Slim();
        enableTog.Changed += _ => saveEvt();
        buttons.Button("添加").Slim().Clicked += () => SelectTransformView.SetShow(OnSourcePicked, curIndex);
        buttons.Button("清空").Slim().Clicked += () =>
        {
            ClearConstraint();
            saveEvt();
        };
    }

    /// <summary>The section's record, or null if it is off and has no sources.</summary>
    public ConstraintNode? ToNode() =>
        enableTog.IsOn || nodeList.Count > 0 ? new() { CstType = type, IsOn = enableTog.IsOn, Sliders = { nodeList } } : null;

    public void SetShow(ConstraintNode? node, int curIndex)
    {
        this.curIndex = curIndex;
        nodeList.Clear();
        // The slider objects are shared with the given record, so moving a row changes that record
        // as well.
        nodeList.AddRange(node?.Sliders ?? []);
        // Set silently, because Changed would call saveEvt for a state that is merely being
        // displayed.
        enableTog.SetSilently(node?.IsOn ?? false);
        UpdateShow();
    }

    public void ClearConstraint()
    {
        nodeList.Clear();
        UpdateShow();
    }

    public void AddConstraint(ConstraintSlider source)
    {
        nodeList.Add(source);
        UpdateShow();
    }

    void OnSourcePicked(ArchiveBase source)
    {
        // The picking dialog can outlive this section; a pick that arrives afterwards is dropped.
        if (!sliderParent.Alive()) return;
        AddConstraint(new() { Value = FullWeight, CstIndex = source.index, CstName = source.Object.Name });
        saveEvt();
    }

    void UpdateShow()
    {
        while (sliderList.Count < nodeList.Count) sliderList.Add(CreateRow(sliderList.Count));
        foreach (var (index, row) in sliderList.Index())
        {
            // Surplus rows are hidden for later reuse: after going from three sources to one, rows
            // 1 and 2 are inactive.
            row.Object.Active = index < nodeList.Count;
            if (index >= nodeList.Count) continue;
            row.Caption = Menu.NodeLabel(nodeList[index].CstName);
            row.Show(nodeList[index].Value);
        }
    }

    SliderRow CreateRow(int index)
    {
        var row = new SliderRow(sliderParent, "", FullWeight, digits: 0);
        row.Changed += weight =>
        {
            // The source is looked up at the time of the change, because the row stays while
            // SetShow or a clearing replaces the list's content.
            nodeList[index].Value = weight;
            saveEvt();
        };
        return row;
    }
}
