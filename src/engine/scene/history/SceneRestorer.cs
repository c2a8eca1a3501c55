using Tovix.Platform;
using VuVOD;

namespace Tovix3;

/// <summary>
/// Brings nodes back into an earlier or later state. Nodes that exist in both are changed in place, so that references to them hold.
/// </summary>
sealed class SceneRestorer(SceneTracker scene)
{
    readonly Dictionary<int, NodeState> targets = [];
    readonly List<ArchiveBase> created = [];

    public void Restore(IReadOnlyDictionary<int, NodeVersion?> nodes, int[] order)
    {
        var removed = new List<ArchiveBase>();
        var views = new List<(ArchiveCamera Camera, Viewpoint View, bool IsTargetCamera)>();
        foreach (var (index, version) in nodes)
        {
            var current = scene.Find(index);
            if (version == current) continue;
            scene.Set(index, version);
            var node = NodeAt(index);
            if (version == null && node is ArchivePath { IsDrawing: true } path) path.Clear();   // the next tap begins it again
            else if (node != null && version?.State.Fits(node) != true) removed.Add(node);
            if (version == null) continue;
            var keepsView = version.Place == current?.Place;
            if (keepsView && node is ArchiveCamera camera) views.Add((camera, camera.Viewpoint.Centred, camera.isTargetCamera));
            targets[index] = keepsView ? version.State.WithViewpoint(current!.State) : version.State;
        }
        if (targets.Remove(SceneTracker.Settings, out var settings))
        {
            DisplayLayerCom.Get.RestoreLayers(settings.Record.Ext.Unpack<TovixScene>().DisplayLayers);
            RestoreLight(settings);
        }
        Detach(removed);
        Remove(removed);
        ArchiveCom.Get.WhileRestoring(() =>
        {
            foreach (var (index, state) in targets)
                Guard.Run(state.Record.Name, (this, index, state), static args => args.Item1.Unpack(args.index, args.state));
            Attach();
            ResolveReferences();
            Attach();   // again, because attachments and camera targets have moved nodes
            foreach (var index in targets.Keys) (NodeAt(index) as ArchiveConstraint)?.Evaluate();
        });
        foreach (var (index, state) in targets)
            if (NodeAt(index) is { } node) RestoreMemberships(node, state);
        // The two kinds of cameras keep their viewpoint in different parts.
        foreach (var (camera, view, wasTargetCamera) in views)
            if (camera.Alive() && camera.isTargetCamera != wasTargetCamera) camera.Viewpoint = view;
        Ring.Get.Arrange(order);
        // A background that comes back brings its own light.
        if (created.Exists(static node => node is ArchiveScene)) RestoreLight(scene.Find(SceneTracker.Settings)!.State);
        if (removed.Count + created.Count > 0) AssetsCom.Get.SendGetProjectInfoMsg();
        CameraCom.Get.RefreshView();
        ObjSelectCom.Get.ResetRootPos();
        // Not if it is null, because a figure can be selected without the gizmo.
        if (ModelSublineCom.Get.targetObj is { } target && !target.Alive()) ObjSelectCom.Get.SelectLastTran();
    }

    static ArchiveBase? NodeAt(int index) => Ring.Get.GetGoEntity(index)?.Get<ArchiveBase>();

    static void RestoreLight(NodeState settings) => ArchiveCom.Get.LoadGI(settings.Record.Ext.Unpack<TovixScene>().GiSettings);

    /// <summary>Takes nodes off parents that will not be theirs. Doing this first also avoids cycles.</summary>
    void Detach(List<ArchiveBase> removed)
    {
        foreach (var index in targets.Keys)
            if (NodeAt(index) is { } node && IsMoved(node)) node.Transform.SetParent(null, keepWorld: false);
        foreach (var node in removed)
            foreach (var below in node.Object.AllBelow<ArchiveBase>(hidden: true))
                if (below != node && !removed.Contains(below)) below.Transform.SetParent(null);

        bool IsMoved(ArchiveBase node) =>
            HasParent(node, targets[node.index]) && node.Transform.Parent != ParentOf(targets[node.index]);
    }

    /// <summary>False for a flat picture outside all groups, which lies on a layer of the window.</summary>
    static bool HasParent(ArchiveBase node, NodeState state) => node.Transform is not RectNode || state.Record.Object != 0;

    // All leave the ring first, because a node is destroyed with the one above it.
    static void Remove(List<ArchiveBase> nodes)
    {
        foreach (var node in nodes)
        {
            if (node is ArchiveCamera { IsCurrent: true }) CameraCom.Get.LeaveRemovedCamera();
            Ring.Get.RemoveGoEntity(node.index, destroy: false);
        }
        foreach (var node in nodes)
            if (node.Alive()) node.Object.DestroyNow();   // later its callbacks would undo what is restored now
    }

    void Unpack(int index, NodeState state)
    {
        if (NodeAt(index) is not { } node)
        {
            node = NodeMakers.Make(state.Record, index)?.Get<ArchiveBase>();
            if (node == null)
            {
                Log.Error($"The node \"{state.Record.Name}\" could not be restored");
                return;
            }
            (node as ArchiveScene)?.isFileRoot = state.IsFileRoot;
            created.Add(node);
            node.Unpack(state.Record);
        }
        else
        {
            var alignIndex = node.tranInfo.AlignIndex;   // choosing a target for alignments is no edit
            node.UnpackEdits(state.Record);
            node.tranInfo.AlignIndex = alignIndex;
        }
        node.Object.Name = state.Record.Name;
    }

    static Transform? ParentOf(NodeState state)
    {
        if (NodeAt(state.Record.Object)?.Transform is not { } node) return null;
        return state.Record.ParentPath == "" ? node : node.Child(state.Record.ParentPath) ?? node;
    }

    void Attach()
    {
        foreach (var (index, state) in targets)
            if (NodeAt(index) is { } node && HasParent(node, state) && node.Transform.Parent != ParentOf(state))
                node.Transform.SetParent(ParentOf(state), keepWorld: false);
        foreach (var (index, state) in targets) NodeAt(index)?.RestorePlace(state.Record);
        foreach (var (index, state) in targets.OrderBy(static target => target.Value.Order))
            if (NodeAt(index) is { Transform: not RectNode } node) node.Transform.Index = state.Order;
    }

    /// <summary>Rebuilds the ties of the restored nodes, and those that other nodes have with a node that was created anew.</summary>
    void ResolveReferences()
    {
        var indexes = created.Select(static node => node.index).ToHashSet();
        foreach (var node in Ring.Get.GetGoEntityList<ArchiveBase>().Select(static entity => entity.Get<ArchiveBase>()!))
        {
            if (targets.ContainsKey(node.index) || node is ArchiveConstraint constraint && indexes.Any(constraint.DependsOn))
                node.ResolveReferences();
            else if (node is ArchiveConstraint tie && targets.ContainsKey(tie.targetIndex)) tie.UpdateDrivenChannels();
        }
    }

    static void RestoreMemberships(ArchiveBase node, NodeState state)
    {
        node.isSceneChild = state.IsSceneChild;
        if (node is INodeHolder { Members: var members })
        {
            members.Clear();
            members.AddRange(state.Members.Select(NodeAt).OfType<ArchiveBase>());
        }
        node.SetIsLock(node.tranInfo.IsLock);   // again, so that it covers what was attached since
        DisplayLayerCom.Get.ReplaceLayerDatas(node, state.Record.DisplayLayers);
    }
}
