using Tovix.Platform;
using VuVOD;
using static Tovix3.SetSelectionMode.Types;

namespace Tovix3;

/// <summary>What is selected. The last item is the one with the handles.</summary>
public sealed class ObjSelectCom : ComSingleton<ObjSelectCom>
{
    readonly List<ObjTranInfo> selectTranList = [];

    public SelectionMode selectMode { get; private set; }
    /// <summary>From the start of a lasso to its end.</summary>
    public bool startLasso { get; private set; }

    public IReadOnlyList<ObjTranInfo> Selected => selectTranList;

    public ObjTranInfo? GetLastTranInfo() => selectTranList.LastOrDefault();

    /// <summary>A short record of each selected node, once, in the order of the selection.</summary>
    public List<ArchiveNode> GetCurSelectList() =>
        [.. selectTranList.Where(static s => s.transform.Alive()).Select(static s => s.transform.Get<ArchiveBase>()).OfType<ArchiveBase>().Distinct().Select(static n => n.Snapshot())];

    public bool CanSelectObjType(NodeType type) => type != NodeType.None;

    public void ClearAndAddSelectEntity(Transform transform, ObjType type, bool startOpt)
    {
        selectTranList.Clear();
        selectTranList.Add(new(transform, type));
    }

    public void OnOptSelect(Transform transform, ObjType type, List<SublineOptMode>? modes, bool updatePos, bool is3DSelected) =>
        ClearAndAddSelectEntity(transform, type, startOpt: true);

    public void ClearSelectEntitys() => selectTranList.Clear();

    /// <summary>A tap: repeated copies begin a new row.</summary>
    public void ClearOldSelect() { }

    /// <summary>Brings objects into the picture.</summary>
    public void UpdateBoxSelect(UpdateBoxShow.Types.ShowType type, string cameraName, int nodeIndex) { }

    public void OnLassoStart() { }
    public void OnLassoing() { }
    public void OnLassoEnd() { }
}
