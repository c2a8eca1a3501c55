using System.Numerics;
using System.Runtime.CompilerServices;
using Tovix.Platform;
using Tovix3.Tools;
using VuVOD;
using static Tovix3.SetSelectionMode.Types;
using static Tovix3.SetSelectionType.Types;

namespace Tovix3;

/// <summary>What is selected. The last item is the one with the handles; the others follow it.</summary>
public sealed partial class ObjSelectCom : ComSingleton<ObjSelectCom>, ILateUpdate
{
    readonly record struct SelectTypeInfoStruct(SelectionType Key, ObjType oType, NodeType nType);

    // In this order select-all and the lasso go through the kinds. Ctrl: handles and bones, which are no nodes.
    static readonly SelectTypeInfoStruct[] selectTypeMap =
    [
        new(SelectionType.Actor, ObjType.Actor, NodeType.Actor),
        new(SelectionType.Prop, ObjType.Prop, NodeType.Prop),
        new(SelectionType.Camera, ObjType.Camera, NodeType.Camera),
        new(SelectionType.Light, ObjType.Light, NodeType.Light),
        new(SelectionType.Scene, ObjType.Scene, NodeType.Scene),
        new(SelectionType.Group, ObjType.Group, NodeType.Group),
        new(SelectionType.Quad, ObjType.Quad, NodeType.Quad),
        new(SelectionType.Locator, ObjType.Locator, NodeType.Locator),
        new(SelectionType.Effect, ObjType.Effect, NodeType.None),
        new(SelectionType.Path, ObjType.Path, NodeType.Path),
        new(SelectionType.Note3D, ObjType.Note3D, NodeType.Note3D),
        new(SelectionType.Ctrl, ObjType.None, NodeType.None),
    ];

    readonly SelectionList selectTranList = new();
    // Goes with its transforms: a table of the usual kind would keep all scenes of the day.
    readonly ConditionalWeakTable<Transform, ObjTranInfo> objDic = [];

    SelectionType[] selectTypes =
    [
        SelectionType.Actor, SelectionType.Prop, SelectionType.Camera, SelectionType.Quad, SelectionType.Locator,
        SelectionType.Effect, SelectionType.Path, SelectionType.Ctrl, SelectionType.Group, SelectionType.Note3D,
    ];

    public SelectionMode selectMode { get; private set; }

    /// <summary>Somebody writes values into the selected objects: they are not carried along with the last one meanwhile.</summary>
    public bool stopOpt { get; set; }

    public SelectionList Selected => selectTranList;

    public bool isLocalSpace => ModelSublineCom.Get.transformSpace == TransformSpace.Local;

    protected override void Created()
    {
        On(Method.SelectAllObj, OnSelectAllObj);
        On<SetSelectionMode>(Method.SetSelectionMode, SetSelectionMode);
        On<SetSelectionType>(Method.SetSelectionType, SetSelectionType);
        On(Method.DelObject, DelObject);
        On<UpdateBoxShow>(Method.UpdateBoxShow, request => UpdateBoxSelect(request.SType, request.CName, -1));
        On<CopyObject>(Method.CopyObject, CopyObject);
    }

    public void SetSelectionMode(SetSelectionMode request)
    {
        selectMode = request.Mode;
        InputCom.Get.UnSelectTargetObject();
        if (selectMode == SelectionMode.All) UpdateSelectShow();
        SendSelectType();
    }

    void SetSelectionType(SetSelectionType request)
    {
        selectTypes = [.. request.SelTypes];
        UpdateSelectShow();
    }

    public bool CanSelectObjType(ObjType type) =>
        type is ObjType.IK or ObjType.FK ? selectTypes.Contains(SelectionType.Ctrl) : CanSelect(Array.FindIndex(selectTypeMap, kind => kind.oType == type));

    public bool CanSelectObjType(NodeType type) => CanSelect(Array.FindIndex(selectTypeMap, kind => kind.nType == type));

    bool CanSelect(int kind) => kind >= 0 && selectTypes.Contains(selectTypeMap[kind].Key);

    public ObjTranInfo? GetLastTranInfo() => selectTranList is [.., var last] ? last : null;
    public ObjTranInfo? GetTransformInfo(Transform? transform) => selectTranList.Find(transform);
    public bool IsSelect(Transform? transform) => GetTransformInfo(transform) != null;

    /// <summary>A short record of each selected node, once, in the order of the selection.</summary>
    public List<ArchiveNode> GetCurSelectList() =>
        [.. selectTranList.Select(static info => info.archiveBase).OfType<ArchiveBase>().Where(static n => n.Alive()).Distinct().Select(static n => n.Snapshot())];

    /// <summary>What a tap does, by the present mode. <paramref name="is3DSelected"/>: the host is told.</summary>
    public void OnOptSelect(Transform? transform, ObjType type, List<SublineOptMode>? modes, bool updatePos, bool is3DSelected)
    {
        stopOpt = false;
        switch (selectMode)
        {
            case SelectionMode.Multi when IsSelect(transform):
                RemoveSelect(transform);
                break;
            case SelectionMode.Multi:
                if (AddSelect(transform, type) is { } added) ModelSublineCom.Get.SetTarget(added, modes, updatePos);
                ShowBoxes();
                break;
            case SelectionMode.Single:
                selectTranList.Clear();
                ModelSublineCom.Get.SetTarget(AddSelect(transform, type), modes, updatePos);
                ShowBoxes();
                break;
        }
        if (is3DSelected) SendSelectType();
    }

    /// <summary>One that is selected already becomes the last. Null, and nothing is added, when its parent is selected.</summary>
    public Transform? AddSelect(Transform? transform, ObjType type)
    {
        if (!Add(transform, type)) return null;
        ResetRootPos();
        return transform;
    }

    /// <inheritdoc cref="AddSelect(Transform?, ObjType)"/>
    public void AddSelect(ObjTranInfo info)
    {
        Add(info);
        ResetRootPos();
    }

    bool Add(Transform? transform, ObjType type)
    {
        Log.Info($"点选增加：{transform?.Object.Name}   Count:{selectTranList.Count}");
        if (transform == null) return false;
        if (GetTransformInfo(transform) is { } known)
        {
            selectTranList.AddLast(known);
            return true;
        }
        if (transform.Parent is { } parent && IsSelect(parent)) return false;
        Add(objDic.GetValue(transform, t => new(t, type)));
        return true;
    }

    // A figure and its own handles would pull at each other.
    void Add(ObjTranInfo info)
    {
        if (info.objType is ObjType.IK or ObjType.FK) selectTranList.RemoveAll(static other => other.objType == ObjType.Actor);
        selectTranList.AddLast(info);
    }

    public void RemoveSelect(Transform? transform)
    {
        Log.Info($"点选减少{transform?.Object.Name}   Count:{selectTranList.Count}");
        if (GetTransformInfo(transform) is not { } info) return;
        if (selectTranList.Count == 1 && info.archiveBase is { nodeType: NodeType.Actor } actor && actor.Transform == transform)
        {
            Ring.Get.FindAndRemoveComponent<SelectedTarget>();
            OptModelIkCom.Get.SetTarget(null);
        }
        selectTranList.Remove(info.transform);
        if (selectTranList.Count > 0) ResetRootPos();
        SelectLastTran();
        ShowBoxes();
    }

    /// <summary>The list alone: handles and markers stay.</summary>
    public void ClearSelectEntitys()
    {
        selectTranList.Clear();
        ShowBoxes();
    }

    /// <summary>Without a report. The camera that one looks through gets no handles, nor does anything without <paramref name="startOpt"/>.</summary>
    public void ClearAndAddSelectEntity(Transform transform, ObjType type, bool startOpt)
    {
        selectTranList.Clear();
        AddSelect(transform, type);
        var isCurrentCamera = type == ObjType.Camera && transform.Object.Name == CameraCom.Get.curVCameraId;
        ModelSublineCom.Get.SetTarget(startOpt && !isCurrentCamera ? transform : null, null, updatePos: true);
        ShowBoxes();
    }

    public void ClearAndAddSelectEntitys(ObjTranInfo[] infos)
    {
        selectTranList.Clear();
        AddSelectEntitys(infos);
    }

    public void AddSelectEntitys(ObjTranInfo[] infos)
    {
        foreach (var info in infos) Add(info);
        ShowSelection();
        SendSelectType();
    }

    /// <summary>Without a report.</summary>
    public void ClearAndAddSelectEntitys(ArchiveBase[] nodes)
    {
        selectTranList.Clear();
        AddSelectEntitys(nodes);
    }

    /// <inheritdoc cref="ClearAndAddSelectEntitys(ArchiveBase[])"/>
    public void AddSelectEntitys(ArchiveBase[] nodes)
    {
        foreach (var node in nodes) Add(node.Transform, (ObjType)node.nodeType);
        ShowSelection();
    }

    /// <summary>The handles go to the last item, and away without one.</summary>
    public void SelectLastTran() => ModelSublineCom.Get.SetTarget(GetLastTranInfo()?.transform, null, updatePos: true);

    /// <summary>Lets go of everything without a word to the host.</summary>
    public void UpdateSelectShow()
    {
        ClearSelectEntitys();
        ModelSublineCom.Get.SetTarget(null, null, updatePos: true);
        Ring.Get.FindAndRemoveComponent<SelectedTarget>();
        OptModelIkCom.Get.SetTarget(null);
    }

    public void SendSelectType() => ProtocalTools.SendProtocal(Method.OnSelectChangeBy3D);

    void OnSelectAllObj()
    {
        selectTranList.Clear();
        // What moves of a target camera is its body; its node stays at the origin.
        SelectNodes(static _ => true, static node => node is ArchiveCamera { isTargetCamera: true } camera ? camera.cameraTran : node.Transform);
        // The handles go to the last one: to a camera far behind the viewer, nobody would find them.
        if (selectTranList.LastOrDefault(static info => IsInPicture(info.transform.Position)) is { } visible)
            selectTranList.AddLast(visible);
        SendSelectType();
        ShowSelection();
    }

    static bool IsInPicture(Vector3 place)
    {
        var (pixel, size) = (LayerCom.Get.mainCamera.ToPixel(place), LayerCom.Get.mainCamera.SizePx);
        return pixel.Z > 0 && pixel.X >= 0 && pixel.Y >= 0 && pixel.X < size.X && pixel.Y < size.Y;
    }

    /// <summary>Adds nodes of the kinds that may be selected, kind by kind, but not the camera that one looks through.</summary>
    void SelectNodes(Func<ArchiveBase, bool> isWanted, Func<ArchiveBase, Transform> part)
    {
        foreach (var kind in selectTypeMap)
            if (selectTypes.Contains(kind.Key))
                Ring.Get.Execute<ArchiveBase>(node =>
                {
                    if (node.nodeType != kind.nType || node is ArchiveCamera { IsCurrent: true } || !isWanted(node)) return;
                    Add(part(node), kind.oType);
                    ExtTransform.SetHighlightShow(node.Transform);
                });
    }

    /// <summary>After the list has changed: places are noted, handles and boxes go where they belong.</summary>
    void ShowSelection()
    {
        ResetRootPos();
        SelectLastTran();
        ShowBoxes();
    }

    void ShowBoxes() => BoundBoxCom.Get.InitBoundBoxShow(selectTranList);
}
