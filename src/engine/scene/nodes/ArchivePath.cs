using System.Numerics;
using Tovix.Platform;
using Tovix3.Tools;
using VuVOD;

namespace Tovix3;

/// <summary>
/// A smooth curve over the ground, drawn point by point. While it is edited its nodes can be moved, and the handles that
/// pull the curve; each handle hangs on its node.
/// </summary>
public sealed class ArchivePath : ArchiveBase, ILateUpdate
{
    const int Steps = 100;
    const float MaxDistance = 1000, PickRadius = 0.04f;   // metres

    // node, handle, handle, node, handle, handle, node …
    readonly List<Transform> points = [];
    SceneObject nodePrefab = null!, handlePrefab = null!;
    LineRenderer m_LineRenderer = null!;
    MeshCollider m_MeshCollider = null!;

    // Beyond the last node: where the next piece of the curve would leave it.
    Transform lastHandle = null!;
    long drawnAt;

    public IReadOnlyList<Transform> Points => points;

    int CurveCount => (points.Count - 1) / 3;

    /// <summary>Nodes and handles are shown.</summary>
    public bool EditEnable
    {
        get => points is [var first, ..] && first.Object.Active;
        set
        {
            foreach (var point in points) point.Object.Active = value;
            lastHandle.Object.Active = value && points.Count > 0;
            if (!value) BakeMeshToCollider();
        }
    }

    public ArchivePath() => nodeType = NodeType.Path;

    protected override void Created()
    {
        Object.Name = "Path";
        (m_LineRenderer, m_MeshCollider) = (Get<LineRenderer>()!, Get<MeshCollider>()!);
        (nodePrefab, handlePrefab) = (Transform.Child("node")!.Object, Transform.Child("handle")!.Object);
        nodePrefab.Active = handlePrefab.Active = false;
        lastHandle = handlePrefab.Copy(Transform).Transform;
    }

    protected override void Destroyed() => InputCom.Get.onClickDownEvt -= OnClickDown;

    /// <summary>From now on every tap on the ground adds a point.</summary>
    public void AddPoint()
    {
        InputCom.Get.onClickDownEvt -= OnClickDown;
        InputCom.Get.onClickDownEvt += OnClickDown;
        EditEnable = true;
    }

    public void AddFinish()
    {
        InputCom.Get.onClickDownEvt -= OnClickDown;
        EditEnable = false;
    }

    public void Select() => InputCom.Get.SelectTargetObject(Get<GoEntity>()!, startOpt: true, isSendSelectEvt: true);

    public override void Delete()
    {
        ObjSelectCom.Get.ClearSelectEntitys();
        ModelSublineCom.Get.SetTarget(null, null, updatePos: true);
        base.Delete();
    }

    void OnClickDown(Vector3 position)
    {
        if (InputCom.Get.curCtrlLayer != CtrlLayer.Camera) return;
        var ray = InputCom.Get.optCamera.RayAt(new(position.X, position.Y));
        if (ray.ToPlane(Vector3.Zero, Vector3.UnitY) is not { } distance) return;
        var ground = ray.At(distance);
        if (Vector3.Distance(ground, Transform.Position) > MaxDistance)
        {
            Log.Warn("超出有效距离");
            return;
        }
        AddPoint(ground);
        InputCom.Get.SetCurCtrlLayer(CtrlLayer.Subline);   // or the same tap would let go of the path
    }

    /// <summary>The curve goes on to there.</summary>
    public void AddPoint(Vector3 pos)
    {
        if (points.Count == 0) points.Add(AddNode(pos));
        else
        {
            var last = points[^1];
            var third = (pos - last.Position) / 3;
            // Smoothly through the last node: on in the direction in which the curve arrives.
            if (points.Count > 1) third = Maths.Normal(last.Position - points[^2].Position) * third.Length();
            var node = AddNode(pos);
            points.AddRange([AddHandle(last, last.Position + third), AddHandle(node, pos), node]);
            lastHandle.Object.Active = true;
            lastHandle.Position = pos with { Y = 0 };
            ObjSelectCom.Get.OnOptSelect(lastHandle, ObjType.Path, null, updatePos: true, is3DSelected: true);
        }
        UpdateLineShow();
    }

    Transform AddNode(Vector3 position) => AddShown(nodePrefab, Transform, position);
    Transform AddHandle(Transform node, Vector3 position) => AddShown(handlePrefab, node, position with { Y = 0 });

    static Transform AddShown(SceneObject template, Transform parent, Vector3 position)
    {
        var point = template.Copy(parent);
        point.Transform.Position = position;
        point.Active = true;
        return point.Transform;
    }

    /// <summary>Takes the last piece of the curve away. A single point stays.</summary>
    public void Rollback()
    {
        if (points.Count == 0) return;
        Select();
        if (points.Count >= 4)
        {
            var kept = points.Count == 4 ? 0 : points.Count - 3;
            // Of the node that stays, the handle goes too.
            foreach (var point in points[kept..]) point.Object.Destroy();
            points.RemoveRange(kept, points.Count - kept);
            if (kept == 0) lastHandle.Object.Active = false;
        }
        UpdateLineShow();
        BakeMeshToCollider();
    }

    // Whoever moved something: the handles, the channel box, or a group that the path is in.
    void ILateUpdate.LateUpdate(in Tick frame)
    {
        if (points.Count >= 4 && LastMove() != drawnAt) UpdateLineShow();
    }

    long LastMove()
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
        // The curve goes smoothly on: both handles of the last node are opposite each other.
        var (node, arriving) = (points[^1], points[^2]);
        if (ModelSublineCom.Get.IsTargetObj(lastHandle)) arriving.Position = 2 * node.Position - lastHandle.Position;
        else lastHandle.Position = 2 * node.Position - arriving.Position;

        var line = new Vector3[Steps + 1];
        for (var i = 0; i <= Steps; i++) line[i] = GetPoint((float)i / Steps);
        m_LineRenderer.Points = line;
        for (var i = 0; i < points.Count; i++)
            if (i % 3 != 0) Tie(points[i], points[i].Parent!);
        Tie(lastHandle, node);
        drawnAt = LastMove();

        static void Tie(Transform handle, Transform node) => handle.Get<LineRenderer>()!.Points = [handle.Position, node.Position];
    }

    /// <summary>The curve from 0 to 1, in the world.</summary>
    public Vector3 GetPoint(float t)
    {
        var at = Math.Clamp(t, 0, 1) * CurveCount;
        var piece = Math.Min((int)at, CurveCount - 1);
        var i = piece * 3;
        return TovixUtils.GetPoint(points[i].Position, points[i + 1].Position, points[i + 2].Position, points[i + 3].Position, at - piece);
    }

    /// <summary>The point of the line that is nearest to a ray; zero without a line.</summary>
    public Vector3 GetLineNearPos(Ray ray)
    {
        var (nearest, least) = (Vector3.Zero, float.MaxValue);
        foreach (var point in m_LineRenderer.Points)
        {
            var distance = Vector3.Cross(point - ray.Origin, ray.Direction).LengthSquared();
            if (distance < least) (nearest, least) = (point, distance);
        }
        return nearest;
    }

    // Three strips around the line, and not the flat ribbon that one sees: that could not be hit from every side.
    void BakeMeshToCollider()
    {
        var line = m_LineRenderer.Points;
        if (line.Length == 0)
        {
            m_MeshCollider.Mesh = null;
            return;
        }
        var (builder, toLocal) = (new MeshBuilder(), Transform.WorldToLocal);
        for (var i = 0; i < line.Length; i++)
        {
            var turn = Maths.Look(line[Math.Min(i + 1, Steps)] - line[Math.Max(i - 1, 0)], Vector3.UnitY);
            for (var side = 0; side < 3; side++)
            {
                var (sin, cos) = MathF.SinCos(side * MathF.Tau / 3);
                var out_ = Vector3.Transform(new(sin, cos, 0), turn);
                builder.Vertex(Vector3.Transform(line[i] + out_ * PickRadius, toLocal), out_, default);
                if (i == 0) continue;
                var (a, b) = (i * 3 + side, i * 3 + (side + 1) % 3);
                builder.Triangle(a - 3, b - 3, a);
                builder.Triangle(b - 3, b, a);
            }
        }
        m_MeshCollider.Mesh = builder.Build("path");
    }

    public override ArchiveNode Archive()
    {
        var record = Record();
        if (points.Count > 0) record.Frame = ProtocalTools.ArchiveFrame(points.Select(ProtocalTools.ArchiveLocalTransform));
        return record;
    }

    public override void Unpack(ArchiveNode nd)
    {
        base.Unpack(nd);
        Object.Name = nd.Name;
        Log.Info($"读取到路径 : {nd.Name} ==> {Object.Name}");
        ProtocalTools.SetLocalTransform(nd.Root, Transform);
        RestorePoints(nd.Frame?.Nodes ?? []);
    }

    void RestorePoints(IList<NodeTransform> places)
    {
        foreach (var point in points) point.Object.Destroy();
        points.Clear();
        var count = places.Count - (places.Count + 2) % 3;   // whole pieces only
        var nodes = new List<Transform>();
        for (var i = 0; i < count; i += 3) nodes.Add(nodePrefab.Copy(Transform).Transform);
        for (var i = 0; i < count; i++)
        {
            var point = i % 3 == 0 ? nodes[i / 3] : handlePrefab.Copy(nodes[(i + 1) / 3]).Transform;
            ProtocalTools.SetLocalTransform(places[i], point);
            points.Add(point);
        }
        UpdateLineShow();
        EditEnable = false;
    }
}
