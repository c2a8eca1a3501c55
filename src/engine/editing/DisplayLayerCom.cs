using Tovix.Platform;
using Tovix3.Tools;
using VuVOD;
using Border = Tovix3.DisplayLayerInfos.Types.DispalyLayerBorderType;
using OperType = Tovix3.DisplayLayerOperation.Types.OperType;

namespace Tovix3;

/// <summary>
/// Display layers: numbered sets of nodes, IK handles and bones that are hidden, locked or drawn in a plain material together, regardless
/// of the hierarchy. An item belongs to at most one layer.
/// </summary>
public sealed class DisplayLayerCom : ComSingleton<DisplayLayerCom>
{
    static readonly DisplayLayerInfos NoLayer = new() { IsShow = true, Border = Border.Shade };

    readonly SortedDictionary<int, DisplayLayerInfos> layerDic = [];
    // Ordered, because choosing a layer selects its members in the order in which they joined.
    readonly OrderedDictionary<ObjTranInfo, DisplayLayerInfos> childsLayerDic = [];
    int lastIndex = 1;

    protected override void Created() => On<DisplayLayerOperation>(Method.DisplayLayerOperation, OnOperation);

    /// <summary>The live records of all layers, sorted by id.</summary>
    public List<DisplayLayerInfos> GetData() => [.. layerDic.Values];

    public bool IsInDisplayLayer(ObjTranInfo item) => childsLayerDic.ContainsKey(item);
    public bool IsHideInDisplayLayer(ObjTranInfo item) => !LayerOf(item).IsShow;
    public bool IsLockInDisplayLayer(ObjTranInfo item) => LayerOf(item).IsLock;

    /// <summary>Whether the user has hidden the node, by itself or with its layer.</summary>
    public bool IsHidden(ArchiveBase node)
    {
        foreach (var (item, layer) in childsLayerDic)
            if (item.transform == node.Transform && !layer.IsShow) return true;
        return !node.tranInfo.Active;
    }

    /// <summary>Forgets all layers without resetting their members. The numbering continues.</summary>
    public void Clear()
    {
        layerDic.Clear();
        childsLayerDic.Clear();
    }

    /// <summary>Replaces all layers by those of a scene file. Their members join as they are restored.</summary>
    internal void LoadLayers(IEnumerable<DisplayLayerInfos> layers)
    {
        Clear();
        foreach (var layer in layers.Where(static layer => layer.LayerID is > 0 and < int.MaxValue))
        {
            layerDic[layer.LayerID] = layer;
            lastIndex = Math.Max(lastIndex, layer.LayerID + 1);
        }
    }

    /// <summary>The memberships of a node and of its handles and bones, for its record.</summary>
    internal List<DisplayLayerChildInfo> SaveLayerDatas(ArchiveBase node) =>
    [
        .. childsLayerDic.Where(member => member.Key.archiveBase == node).Select(static member =>
            new DisplayLayerChildInfo { LayerID = member.Value.LayerID, OType = (int)member.Key.objType, PathName = member.Key.pathName }),
    ];

    /// <summary>Restores the memberships of a loaded, copied or replacing node. Missing layers and parts are skipped.</summary>
    internal void LoadLayerDatas(ArchiveBase node, IEnumerable<DisplayLayerChildInfo> infos)
    {
        foreach (var info in infos)
        {
            var transform = info.PathName == "" ? node.Transform : node.Transform.Child(info.PathName);
            if (transform != null && layerDic.TryGetValue(info.LayerID, out var layer))
                Move([ObjSelectCom.Get.ItemOf(transform, (ObjType)info.OType)], layer);
        }
    }

    /// <summary>Gives the layers earlier settings. Their members stay, except those of layers that no longer exist.</summary>
    internal void RestoreLayers(IEnumerable<DisplayLayerInfos> layers)
    {
        layerDic.Clear();
        foreach (var layer in layers) layerDic[layer.LayerID] = layer;
        ObjTranInfo[] members = [.. childsLayerDic.Keys.Where(static item => item.transform.Alive())];
        foreach (var item in members)
            if (layerDic.TryGetValue(LayerOf(item).LayerID, out var layer)) childsLayerDic[item] = layer;
            else childsLayerDic.Remove(item);
        Apply(members);
    }

    /// <summary>Replaces the memberships of a node and of its handles and bones.</summary>
    internal void ReplaceLayerDatas(ArchiveBase node, IReadOnlyCollection<DisplayLayerChildInfo> infos)
    {
        ObjTranInfo[] members = [.. childsLayerDic.Keys.Where(item => item.archiveBase == node)];
        if (!infos.SequenceEqual(SaveLayerDatas(node)))
        {
            Move(members, NoLayer);
            LoadLayerDatas(node, infos);
        }
        else if (members.Length > 0) Apply(members);   // restoring the node has shown it even if its layer is hidden
    }

    void OnOperation(DisplayLayerOperation request)
    {
        foreach (var item in childsLayerDic.Keys.Where(static item => !item.transform.Alive()).ToArray()) childsLayerDic.Remove(item);
        switch (request.OperType)
        {
            case OperType.GetData:
                request.Infos.Add(layerDic.Values);
                ProtocalTools.SendProtocal(Method.DisplayLayerOperation, request);
                break;
            case OperType.CreateEmpty: CreateLayer(); break;
            case OperType.CreateSelected: Move(SelectedItems(), CreateLayer()); break;
            case OperType.ChooseSelected when request.LayerID <= 0: ObjSelectCom.Get.UpdateSelectShow(); break;
            default:
                if (layerDic.TryGetValue(request.LayerID, out var layer)) Edit(layer, request.OperType, request.IsOn);
                else if (request.OperType != OperType.Null) Log.Warn($"There is no display layer {request.LayerID}; GetData lists them");
                break;
        }
    }

    void Edit(DisplayLayerInfos layer, OperType operation, bool isOn)
    {
        ObjTranInfo[] members = [.. childsLayerDic.Keys.Where(item => LayerOf(item).LayerID == layer.LayerID)];
        switch (operation)
        {
            case OperType.AddSelected: Move(SelectedItems(), layer); break;
            case OperType.RemoveSelected: Move(Array.FindAll(SelectedItems(), IsInDisplayLayer), NoLayer); break;   // whichever it is in
            case OperType.ChooseSelected when isOn: ObjSelectCom.Get.AddSelectEntitys(members); break;
            case OperType.ChooseSelected: ObjSelectCom.Get.ClearAndAddSelectEntitys(members); break;
            case OperType.Clear: Move(members, NoLayer); break;
            case OperType.Delete:
                Move(members, NoLayer);
                layerDic.Remove(layer.LayerID);
                break;
            case OperType.Lock:
                layer.IsLock = isOn;
                Apply(members);
                break;
            case OperType.Show:
                layer.IsShow = isOn;
                Apply(members);
                break;
            case OperType.ChangeBorderType:
                layer.Border = isOn ? Border.Line : Border.Shade;
                Apply(members);
                break;
        }
    }

    DisplayLayerInfos CreateLayer()
    {
        var layer = new DisplayLayerInfos { LayerID = lastIndex++, IsShow = true, Border = Border.BoundingBox };
        return layerDic[layer.LayerID] = layer;
    }

    DisplayLayerInfos LayerOf(ObjTranInfo item) => childsLayerDic.GetValueOrDefault(item, NoLayer);

    static ObjTranInfo[] SelectedItems() => [.. ObjSelectCom.Get.Selected.Where(static item => item.transform.Alive())];

    void Move(ObjTranInfo[] items, DisplayLayerInfos layer)
    {
        foreach (var item in items)
            if (ReferenceEquals(layer, NoLayer)) childsLayerDic.Remove(item);
            else childsLayerDic[item] = layer;
        Apply(items);
    }

    /// <summary>Gives the items the whole state of their layers.</summary>
    void Apply(ObjTranInfo[] items)
    {
        foreach (var item in items)
        {
            if (item.archiveBase is not { } node) continue;
            SetShowAndLock(item, node, LayerOf(item));
            MaterialCom.Get.RestoreOriginMat(node.index);
        }
        ApplyBorders();
    }

    /// <summary>
    /// Puts the plain material on the members of all layers that ask for it. Restoring a node's materials also restores those of its
    /// children, which may belong to another layer.
    /// </summary>
    internal void ApplyBorders()
    {
        foreach (var (item, layer) in childsLayerDic)
            if (layer.Border == Border.Line && item.transform.Alive() && item.archiveBase is { } node
                && MaterialCom.LoadNormalMaterial() is { } material)
                MaterialCom.Get.ChangeMat(node.index, material);
    }

    static void SetShowAndLock(ObjTranInfo item, ArchiveBase node, DisplayLayerInfos layer)
    {
        switch (item.objType)
        {
            case ObjType.IK:
                if (IKCtrl.Of(item.transform) is not { } handle) return;
                handle.activeInDisplayer = layer.IsShow;
                handle.lockInDisplayer = layer.IsLock;
                break;
            case ObjType.FK:
                foreach (var bone in item.transform.Object.AllBelow<FKBone>(hidden: true))
                {
                    bone.activeInDisplayer = layer.IsShow;
                    bone.lockInDisplayer = layer.IsLock;
                }
                if (node is ArchiveActor { rig.fk: var fk }) fk.Show(fk.isShow);
                break;
            default:
                node.SetShown(layer.IsShow && node.tranInfo.Active);
                node.tranInfo.IsLockInDisplayLayer = layer.IsLock;
                node.SetIsLock(node.tranInfo.IsLock);
                break;
        }
    }
}
