using System.Numerics;
using System.Runtime.CompilerServices;
using Tovix.Platform;
using Tovix3.Native;
using Tovix3.Tools;
using VuVOD;
using static Tovix3.SetSelectionMode.Types;
using static Tovix3.SetSelectionType.Types;

namespace Tovix3;

/// <summary>The selection. The gizmo is attached to the last item, and the other items follow it.</summary>
public sealed partial class ObjSelectCom : ComSingleton<ObjSelectCom>, ILateUpdate
{
    /// <summary>The scene layers that hold only objects of one type.</summary>
    static readonly (SelectionType Type, int Layer)[] typeLayers =
    [
        (SelectionType.Actor, SceneLayers.Actor),
        (SelectionType.Prop, SceneLayers.Prop),
        (SelectionType.Camera, SceneLayers.Camera),
        (SelectionType.Light, SceneLayers.Light),
        (SelectionType.Quad, SceneLayers.Quad),
        (SelectionType.Locator, SceneLayers.Locator),
        (SelectionType.Path, SceneLayers.Path),
    ];

    readonly SelectionList selectTranList = new();
    // A weak table, because a dictionary would keep the transforms of unloaded scenes alive.
    readonly ConditionalWeakTable<Transform, ObjTranInfo> objDic = [];

    /// <summary>The types that can be selected at first.</summary>
    public static readonly IReadOnlyList<SelectionType> UsualTypes =
    [
        SelectionType.Actor, SelectionType.Prop, SelectionType.Camera, SelectionType.Quad, SelectionType.Locator,
        SelectionType.Effect, SelectionType.Path, SelectionType.Ctrl, SelectionType.Group, SelectionType.Note3D,
    ];

    SelectionType[] selectTypes = [.. UsualTypes];

    public SelectionMode selectMode { get; private set; }
    /// <summary>Whether a host has chosen the mode. Its commands then add to the selection as the mode says.</summary>
    internal bool IsModeOfHost { get; private set; }

    /// <summary>Set while other code writes to the selected transforms. The items do not follow the last one during that time.</summary>
    public bool stopOpt { get; set; }

    public SelectionList Selected => selectTranList;

    public bool isLocalSpace => ModelSublineCom.Get.transformSpace == TransformSpace.Local;

    protected override void Created()
    {
        On(Method.SelectAllObj, OnSelectAllObj);
        On<SetSelectionMode>(Method.SetSelectionMode, SetSelectionMode);
        On<SetSelectionType>(Method.SetSelectionType, SetSelectionType);
        On<DelObject>(Method.DelObject, DelObject);
        On<UpdateBoxShow>(Method.UpdateBoxShow, request => UpdateBoxSelect(request.SType, request.CName, -1));
        On<CopyObject>(Method.CopyObject, CopyObject);
        ModelSublineCom.Get.onStartOpt += _ => ResetRootPos();
        SceneCom.Get.preLoadScene += _ =>
        {
            ClearOldSelect();
            lastSubject = null;
        };
        ModelSublineCom.Get.onInOpt += (_, _) => isLeaderDragged = !ModelSublineCom.Get.MovesOnlyPivot;
    }

    public void SetSelectionMode(SetSelectionMode request)
    {
        selectMode = request.Mode;
        IsModeOfHost = Request.Sender == Sender.Host;
        InputCom.Get.UnSelectTargetObject();
        SendSelectType();
    }

    /// <summary>Selects a node as in single mode, whatever mode a person has chosen.</summary>
    internal void SelectAlone(GoEntity entity)
    {
        var mode = selectMode;
        selectMode = SelectionMode.Single;
        InputCom.Get.SelectTargetObject(entity, startOpt: true, isSendSelectEvt: true);
        selectMode = mode;
        if (mode != SelectionMode.Single) Ring.Get.FindAndRemoveComponent<SelectedTarget>();
    }

    internal bool IsSelectedAlone(GoEntity entity) =>
        selectTranList.Count > 0 && selectTranList.All(info => info.archiveBase == entity.Get<ArchiveBase>());

    void SetSelectionType(SetSelectionType request)
    {
        selectTypes = [.. request.SelTypes.Where(static type => type is not (SelectionType.Constraint or SelectionType.Adsorb))];
        UpdateSelectShow();
    }

    // The numbers of the types agree. Ctrl stands for IK handles and bones, which are not nodes.
    public bool CanSelectObjType(ObjType type) =>
        CanSelect(type is ObjType.IK or ObjType.FK ? SelectionType.Ctrl : (SelectionType)type);

    public bool CanSelectObjType(NodeType type) => CanSelect(type == NodeType.None ? SelectionType.Effect : (SelectionType)type);

    public bool CanSelect(SelectionType type) => selectTypes.Contains(type);

    /// <summary>
    /// The layers that stop a click: those that the camera shows, except objects that cannot be selected. Backgrounds stop it in any
    /// case, or it would select what stands behind a wall.
    /// </summary>
    public uint ClickLayers(Camera camera)
    {
        var layers = camera.Mask & Physics.DefaultLayers;
        foreach (var (type, layer) in typeLayers)
            if (!CanSelect(type)) layers &= ~(1u << layer);
        return layers;
    }

    /// <summary>The node of the last selected item, which holds the gizmo. For an IK handle or a bone this is the figure.</summary>
    public ArchiveBase? ActiveNode => GetLastTranInfo()?.archiveBase is { } node && node.Alive() ? node : null;

    /// <summary>Whether a node or one of its handles is selected. In multi-selection no node has a <see cref="SelectedTarget"/>.</summary>
    internal bool IsSelected(ArchiveBase node) =>
        node.Get<SelectedTarget>() != null || selectTranList.Any(info => info.archiveBase == node);

    public ObjTranInfo? GetLastTranInfo() => selectTranList is [.., var last] ? last : null;
    public ObjTranInfo? GetTransformInfo(Transform? transform) => selectTranList.Find(transform);
    public bool IsSelect(Transform? transform) => GetTransformInfo(transform) != null;

    /// <summary>The item that stands for a transform. It is the same object each time the transform is selected.</summary>
    internal ObjTranInfo ItemOf(Transform transform, ObjType type) => objDic.GetValue(transform, t => new(t, type));

    /// <summary>The selected nodes, and those of the selected handles and bones, in selection order and without duplicates.</summary>
    IEnumerable<ArchiveBase> SelectedNodes =>
        selectTranList.Select(static info => info.archiveBase).OfType<ArchiveBase>().Where(static node => node.Alive()).Distinct();

    /// <summary>A snapshot of each selected node.</summary>
    public List<ArchiveNode> GetCurSelectList() => [.. SelectedNodes.Select(static node => node.Snapshot())];

    /// <summary>
    /// Selects or toggles a transform, depending on the selection mode. With <paramref name="is3DSelected"/> the host is notified.
    /// </summary>
    public void OnOptSelect(Transform? transform, ObjType type, List<SublineOptMode>? modes, bool updatePos, bool is3DSelected)
    {
        stopOpt = false;
        if (selectMode == SelectionMode.Multi && IsSelect(transform)) RemoveSelect(transform);
        else if (selectMode is SelectionMode.Single or SelectionMode.Multi)
        {
            if (selectMode == SelectionMode.Single) selectTranList.Clear();
            var added = AddSelect(transform, type);
            if (added != null || selectTranList.Count == 0) ModelSublineCom.Get.SetTarget(added, modes, updatePos);
            ShowBoxes();
        }
        if (is3DSelected) SendSelectType();
    }

    /// <summary>
    /// Adds a transform, or moves it to the end if it is already selected. If its parent is selected, adds nothing and returns null.
    /// </summary>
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
        if (transform == null || transform.Get<ArchiveScene>() is { isFileRoot: true }) return false;   // would delete the whole scene
        if (GetTransformInfo(transform) is { } selected)
        {
            selectTranList.AddLast(selected);
            return true;
        }
        if (transform.Parent is { } parent && IsSelect(parent)) return false;
        Add(ItemOf(transform, type));
        return true;
    }

    // Selecting a bone or an IK handle deselects whole figures, because moving both would apply the change twice.
    void Add(ObjTranInfo info)
    {
        if (info.objType is ObjType.IK or ObjType.FK) selectTranList.RemoveAll(static other => other.objType == ObjType.Actor);
        selectTranList.AddLast(info);
        if (info.archiveBase is { nodeType: not NodeType.Camera } node) lastSubject = node.Transform;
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
        ShowSelection();
    }

    /// <summary>Clears the list only. The gizmo and the selection marker are left as they are.</summary>
    public void ClearSelectEntitys()
    {
        selectTranList.Clear();
        ShowBoxes();
    }

    /// <summary>
    /// Selects one transform without notifying the host. The gizmo is attached only with <paramref name="startOpt"/>, and never to the
    /// current camera.
    /// </summary>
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

    /// <summary>Replaces the selection without notifying the host.</summary>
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

    /// <summary>Attaches the gizmo to the last item, or hides it when the selection is empty.</summary>
    public void SelectLastTran() => ModelSublineCom.Get.SetTarget(GetLastTranInfo()?.transform, null, updatePos: true);

    /// <summary>Deselects everything without notifying the host.</summary>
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
        SelectNodes(static _ => true);
        // The gizmo is attached to the last item, so make that one a visible item.
        if (selectTranList.LastOrDefault(info => IsOnScreen(info.transform.Position) && !ComesAlong(info.transform)) is { } visible)
            selectTranList.AddLast(visible);
        SendSelectType();
        ShowSelection();
    }

    static bool IsOnScreen(Vector3 position)
    {
        var camera = LayerCom.Get.mainCamera;
        var pixel = camera.ToPixel(position);
        return pixel.Z > camera.Near && camera.PixelRect.Contains(pixel.AsVector2());
    }

    /// <summary>
    /// Adds the matching nodes of all selectable types, by type, but neither the current camera nor the free view. Hidden nodes are left
    /// out, because they could be deleted unnoticed, and unused paths, whose changes undo does not see.
    /// </summary>
    void SelectNodes(Func<Transform, bool> match)
    {
        foreach (var node in Ring.Get.GetGoEntityComs<ArchiveBase>().OrderBy(static node => node.nodeType))
        {
            var part = HandleOf(node);
            if (!CanSelectObjType(node.nodeType) || !part.Object.ActiveInScene || !match(part)) continue;
            if (node is ArchiveCamera { IsCurrent: true } or ArchiveCamera { cameraIndex: 0 } or ArchivePath { IsUnused: true }) continue;
            if (Add(part, (ObjType)node.nodeType)) ExtTransform.SetHighlightShow(node.Transform);
        }
    }

    /// <summary>The part by which the user moves a node. A target camera moves by its body, and its node stays at the origin.</summary>
    internal static Transform HandleOf(ArchiveBase node) => (node as ArchiveCamera)?.ViewTransform ?? node.Transform;

    /// <summary>After a change of the list: records the start transforms, and updates the gizmo and the bounding boxes.</summary>
    void ShowSelection()
    {
        ResetRootPos();
        SelectLastTran();
        ShowBoxes();
    }

    void ShowBoxes() => BoundBoxCom.Get.InitBoundBoxShow(selectTranList);
}
