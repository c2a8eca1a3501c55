using System.Numerics;
using Google.Protobuf.Collections;
using Tovix.Platform;
using Tovix3.Native;
using Tovix3.Tools;
using VuVOD;

namespace Tovix3;

/// <summary>
/// A cubic Bezier spline that is drawn on the ground point by point. In edit mode its nodes and tangent handles can be moved; each handle
/// is a child of its node.
/// </summary>
public sealed class ArchivePath() : ArchiveBase(NodeType.Path, "路径"), ILateUpdate
{
    const int SampleSteps = 100;
    const float MaxDistance = 1000;   // metres
    const float PickRadius = 0.04f;   // metres

    /// <summary>The last press that has added a point. It does so to each path that is being drawn.</summary>
    static int drawnPress;

    // The control points in curve order: node, handle, handle, node, handle, handle, node, and so on.
    readonly List<Transform> points = [];
    SceneObject nodePrefab = null!;
    SceneObject handlePrefab = null!;
    LineRenderer m_LineRenderer = null!;
    MeshCollider m_MeshCollider = null!;

    // The outgoing handle of the last node. It is not part of the curve yet.
    Transform lastHandle = null!;
    long drawnVersion;

    public IReadOnlyList<Transform> Points => points;

    /// <summary>Whether taps on the ground add points.</summary>
    public bool IsDrawing { get; private set; }

    /// <summary>Whether there is nothing to see of it, and no other node lies on it or follows it.</summary>
    public bool IsUnused => points.Count == 0 && !IsInUse;

    int CurveCount => (points.Count - 1) / 3;

    /// <summary>Whether the nodes and handles are shown for editing.</summary>
    public bool EditEnable
    {
        get => points is [var first, ..] && first.Object.Active;
        set
        {
            foreach (var point in points) point.Object.Active = value;
            lastHandle.Object.Active = value && points.Count > 1;
            if (!value) BakeMeshToCollider();
        }
    }

    protected override void Created()
    {
        Object.Name = "Path";
        m_LineRenderer = Get<LineRenderer>()!;
        m_MeshCollider = Get<MeshCollider>()!;
        nodePrefab = Transform.Child("node")!.Object;
        handlePrefab = Transform.Child("handle")!.Object;
        nodePrefab.Active = handlePrefab.Active = false;
        lastHandle = handlePrefab.Copy(Transform).Transform;
        InputCom.Get.onClickDownEvt += OnClickDown;
    }

    protected override void Destroyed() => InputCom.Get.onClickDownEvt -= OnClickDown;

    /// <summary>Starts drawing: each tap on the ground adds a point until <see cref="AddFinish"/> is called.</summary>
    public void AddPoint()
    {
        IsDrawing = true;
        EditEnable = true;
    }

    /// <summary>Ends drawing. A path without a curve is removed, because nobody could see or select it.</summary>
    public void AddFinish()
    {
        IsDrawing = false;
        EditEnable = false;
        if (CurveCount == 0) Delete();
        else if (ObjSelectCom.Get.ActiveNode == this) Select();   // instead of a point, which is hidden now
    }

    public void Select() => InputCom.Get.SelectTargetObject(Get<GoEntity>()!, startOpt: true, isSendSelectEvt: true);

    public override void Delete()
    {
        Deselect();
        base.Delete();
    }

    static void Deselect()
    {
        ObjSelectCom.Get.ClearSelectEntitys();
        ModelSublineCom.Get.SetTarget(null, null, updatePos: true);
    }

    void OnClickDown(Vector3 position)
    {
        var (camera, pixel) = (InputCom.Get.optCamera, position.AsVector2());
        var isFree = InputCom.Get.curCtrlLayer == CtrlLayer.Camera || drawnPress == Input.PressCount;
        if (!IsDrawing || !isFree || !camera.PixelRect.Contains(pixel)) return;
        var ray = camera.RayAt(pixel);
        if (ray.ToPlane(Vector3.Zero, Vector3.UnitY) is not { } distance) return;
        var ground = ray.At(distance);
        if (Vector3.Distance(ground, Transform.Position) > MaxDistance)
        {
            Log.Warn("超出有效距离");
            return;
        }
        AddPoint(ground);
        drawnPress = Input.PressCount;
        EngineChangeCom.Get.Report();
        InputCom.Get.SetCurCtrlLayer(CtrlLayer.Subline);   // otherwise the same tap would deselect the path
    }

    /// <summary>Extends the curve to a world position.</summary>
    public void AddPoint(Vector3 pos)
    {
        if (points.Count == 0) points.Add(AddNode(pos));
        else
        {
            var last = points[^1];
            var tangent = (pos - last.Position) / 3;
            // Continue along the incoming tangent so that the curve is smooth at the last node.
            if (points.Count > 1) tangent = Maths.Normal(last.Position - points[^2].Position) * tangent.Length();
            var node = AddNode(pos);
            points.AddRange([AddHandle(last, last.Position + tangent), AddHandle(node, pos), node]);
            lastHandle.Object.Active = true;
            lastHandle.Position = pos with { Y = 0 };
            ObjSelectCom.Get.OnOptSelect(lastHandle, ObjType.Path, null, updatePos: true, is3DSelected: true);
        }
        UpdateLineShow();
    }

    Transform AddNode(Vector3 position) => AddControlPoint(nodePrefab, Transform, position);
    Transform AddHandle(Transform node, Vector3 position) => AddControlPoint(handlePrefab, node, position with { Y = 0 });

    static Transform AddControlPoint(SceneObject template, Transform parent, Vector3 position)
    {
        var point = template.Copy(parent);
        point.Transform.Position = position;
        point.Active = true;
        return point.Transform;
    }

    /// <summary>Removes the last segment. A path with only a single point is unchanged.</summary>
    public void Rollback()
    {
        if (points.Count == 0) return;
        Select();
        if (points.Count >= 4)
        {
            var kept = points.Count == 4 ? 0 : points.Count - 3;
            // This includes the outgoing handle of the node that remains.
            foreach (var point in points[kept..]) point.Object.Destroy();
            points.RemoveRange(kept, points.Count - kept);
            if (kept == 0) lastHandle.Object.Active = false;
        }
        UpdateLineShow();
        BakeMeshToCollider();
    }

    // Transform versions are polled because points can be moved by the gizmo, the channel box or a parent.
    void ILateUpdate.LateUpdate(in Tick frame)
    {
        if (points.Count >= 4 && LatestVersion() != drawnVersion) UpdateLineShow();
    }

    long LatestVersion()
    {
        var last = lastHandle.Version;
        foreach (var point in points) last = Math.Max(last, point.Version);
        return last;
    }

    void UpdateLineShow()
    {
        if (points.Count < 4)
        {
            m_LineRenderer.Points = [];
            return;
        }
        // The two handles of the last node mirror each other, which keeps the tangent continuous.
        if (ModelSublineCom.Get.IsTargetObj(lastHandle)) points[^2].Position = 2 * points[^1].Position - lastHandle.Position;
        else MirrorLastHandle();

        var line = new Vector3[SampleSteps + 1];
        for (var i = 0; i <= SampleSteps; i++) line[i] = GetPoint((float)i / SampleSteps);
        m_LineRenderer.Points = line;
        for (var i = 0; i < points.Count; i++)
            if (i % 3 != 0) DrawHandleLine(points[i], points[i].Parent!);
        DrawHandleLine(lastHandle, points[^1]);
        drawnVersion = LatestVersion();

        static void DrawHandleLine(Transform handle, Transform node) =>
            handle.Get<LineRenderer>()!.Points = [handle.Position, node.Position];
    }

    void MirrorLastHandle() => lastHandle.Position = 2 * points[^1].Position - points[^2].Position;

    /// <summary>The world position on the curve at t, from 0 to 1.</summary>
    public Vector3 GetPoint(float t)
    {
        var scaled = Math.Clamp(t, 0, 1) * CurveCount;
        var segment = Math.Min((int)scaled, CurveCount - 1);
        var i = segment * 3;
        var local = scaled - segment;
        return TovixUtils.GetPoint(points[i].Position, points[i + 1].Position, points[i + 2].Position, points[i + 3].Position, local);
    }

    /// <summary>The sampled curve point nearest to a ray, or zero if the path has no segment.</summary>
    public Vector3 GetLineNearPos(Ray ray)
    {
        var nearest = Vector3.Zero;
        var minDistance = float.MaxValue;
        foreach (var point in m_LineRenderer.Points)
        {
            var distance = Vector3.Cross(point - ray.Origin, ray.Direction).LengthSquared();
            if (distance < minDistance)
            {
                nearest = point;
                minDistance = distance;
            }
        }
        return nearest;
    }

    // The collider is a triangular tube, because the flat ribbon that is drawn could not be picked edge-on.
    void BakeMeshToCollider()
    {
        var line = m_LineRenderer.Points;
        if (line.Length == 0)
        {
            m_MeshCollider.Mesh = null;
            return;
        }
        var builder = new MeshBuilder();
        var toLocal = Transform.WorldToLocal;
        builder.Grid(3, SampleSteps, (around, along) =>
        {
            var i = (int)MathF.Round(along * SampleSteps);
            var rotation = Maths.Look(line[Math.Min(i + 1, SampleSteps)] - line[Math.Max(i - 1, 0)], Vector3.UnitY);
            var (sin, cos) = MathF.SinCos(around * MathF.Tau);
            var normal = Vector3.Transform(new(sin, cos, 0), rotation);
            return (Vector3.Transform(line[i] + normal * PickRadius, toLocal), normal);
        });
        m_MeshCollider.Mesh = builder.Build("path");
    }

    public override ArchiveNode Archive()
    {
        var record = Record();
        record.Frame = ProtocalTools.ArchiveFrame(points.Select(ProtocalTools.ArchiveLocalTransform));
        return record;
    }

    /// <summary>An unused path is neither saved nor an undo step.</summary>
    internal override ArchiveNode? ArchiveForFile() => IsUnused ? null : Archive();

    bool IsInUse => Object.AllBelow<ArchiveBase>(hidden: true).Count > 1
        || Ring.Get.GetGoEntityComs<ArchiveConstraint>().Exists(constraint => constraint.DependsOn(index));

    public override void Unpack(ArchiveNode nd)
    {
        base.Unpack(nd);
        RestorePoints(nd.Frame?.Nodes ?? []);
    }

    internal void Clear() => RestorePoints([]);

    void RestorePoints(RepeatedField<NodeTransform> transforms)
    {
        foreach (var point in points) point.Object.Destroy();
        points.Clear();
        var count = transforms.Count - (transforms.Count + 2) % 3;   // complete segments only
        var nodes = new List<Transform>();
        for (var i = 0; i < count; i += 3) nodes.Add(nodePrefab.Copy(Transform).Transform);
        for (var i = 0; i < count; i++)
        {
            var point = i % 3 == 0 ? nodes[i / 3] : handlePrefab.Copy(nodes[(i + 1) / 3]).Transform;
            ProtocalTools.SetLocalTransform(transforms[i], point);
            points.Add(point);
        }
        if (count > 1) MirrorLastHandle();   // it may be selected, and would then bend the restored curve
        UpdateLineShow();
        EditEnable = IsDrawing || points.Count == 1;   // a single point has no curve that could be seen instead
        if (points.Count < 2 && ModelSublineCom.Get.IsTargetObj(lastHandle)) Deselect();   // there is no tangent to edit
    }
}
