/*
 * Runs a scene in which props are dragged over hills, a globe, a ramp, the grid and one another.
 * Created makes the surfaces and props and subscribes DrawGuides to the camera. In each late
 * update the pointer ray goes to Hover while nothing is dragged, or to Place when the pointer
 * moves with a prop in hand. Hover leaves its hit in hovered, which the press check and DrawGuides
 * read. Just the objects listed in props can be picked up; the hills, globe and ramp only serve as
 * surfaces.
 */
using Surface = Zarn.ObjectSurfaceSnap.Type;

namespace Zarn;

/// <summary>The workbench scene for scene queries: props that can be dragged over every kind of surface, spawned and lined up.</summary>
public sealed class PlacingScene : Component, ILateUpdate
{
    enum TreeView { Hidden, Outlines, Solid }

    static readonly Vector4 Stone = new(0.62f, 0.64f, 0.68f, 1);
    static readonly Vector4 Wood = new(0.9f, 0.62f, 0.3f, 1);

    readonly List<SceneObject> props = [];
    /// <summary>
    /// Shared by Hover and Place. Place fills the ignore list for its own raycast and clears it
    /// again, so that Hover can still find the prop afterwards.
    /// </summary>
    readonly SceneRaycastFilter filter = new() { AllowedObjectTypes = { WorldObjectType.Mesh } };
    Camera camera = null!;
    SceneObject hills = null!;
    SceneObject globe = null!;

    /// <summary>The prop that was last pressed. It is the one that gets copied, and the one that the others line up with.</summary>
    SceneObject current = null!;
    SceneObject? dragged;
    WorldObjectRayHit? hovered;
    (Ray Ray, long SceneVersion) hoveredFor;
    TreeView treeView;

    public static void Build(Workbench bench)
    {
        bench.LookFrom(new(0.8f, 4.6f, -7), new(-0.2f, 0, 0));
        ZarnSceneGrid.Get!.Settings.IsVisible = true;
        ZarnScene.Get!.SetRootObjectIgnored(bench.Object, true);
        // Created subscribes to the camera's Guides, so this callback has to set the camera before
        // Created runs.
        bench.Add<PlacingScene>(scene => scene.camera = bench.Camera);
    }

    protected override void Created()
    {
        AddHills();
        globe = Workbench.AddProp("Globe", Shapes.Sphere(64, 32), new(4.5f, 1.5f, 2.5f), new(0.45f, 0.62f, 0.85f, 1));
        globe.Transform.LocalScale = new(3);
        var ramp = Workbench.AddProp("Ramp", Shapes.Cube(), new(0.5f, 0.75f, 3), Stone);
        ramp.Transform.LocalScale = new(2.5f, 0.2f, 3.5f);
        ramp.Transform.Euler = new(-22, 0, 0);

        props.Add(Workbench.AddProp("Crate", Shapes.Cube(), new(0, 0.5f, -2), Wood));
        props.Add(Workbench.AddProp("Block", Shapes.Cube(), new(2.5f, 0.5f, -1.2f), ZarnSystemValues.XAxisColor));
        props.Add(AddTable(new(-2.8f, 0, -2.6f)));
        current = props[0];
        camera.Guides += DrawGuides;
    }

    /// <summary>
    /// The release is handled first, so a drag has ended before the ray is used. Hover comes before
    /// the press check, so a press picks what is under the pointer in this frame.
    /// </summary>
    void ILateUpdate.LateUpdate(in Frame frame)
    {
        var ray = camera.RayAt(Input.Pointer);
        if (!Input.ButtonHeld(0)) dragged = null;
        if (dragged == null) Hover(ray);
        else if (Input.PointerMoved != Vector2.Zero) Place(dragged, ray);

        if (Input.ButtonDown(0) && PropOf(hovered) is { } pressed) dragged = current = pressed;
        if (Input.Pressed(Key.N)) Spawn();
        if (Input.Pressed(Key.L)) ObjectAlign.AlignToWorldAxis(props, Axis.X, BoxOf(current).Center);
        if (Input.Pressed(Key.T)) Settings.Set(ref treeView, treeView == TreeView.Solid ? TreeView.Hidden : treeView + 1);
    }

    static OBB BoxOf(SceneObject root) => ObjectBounds.CalcHierarchyWorldOBB(root, ObjectBounds.MeshesAndSprites);

    /// <summary>
    /// The boards are laid out and parented while the table stands at the origin, and moving it
    /// last carries them along. The legs reach from 0 to 0.8, where the underside of the top begins
    /// (0.85 - 0.1 / 2).
    /// </summary>
    static SceneObject AddTable(Vector3 position)
    {
        var table = new SceneObject("Table");
        AddBoard(new(0, 0.85f, 0), new(1.6f, 0.1f, 1));
        foreach (var x in new[] { -0.7f, 0.7f })
            foreach (var z in new[] { -0.4f, 0.4f }) AddBoard(new(x, 0.4f, z), new(0.1f, 0.8f, 0.1f));
        table.Transform.Position = position;
        return table;

        void AddBoard(Vector3 center, Vector3 size)
        {
            var board = Workbench.AddProp("Board", Shapes.Cube(), center, Wood);
            board.Transform.LocalScale = size;
            board.Transform.SetParent(table.Transform);
        }
    }

    /// <summary>
    /// The product of sines is about 0 along the edges and 1 in the middle, so the hills run out
    /// flat at their border. The second factor stays between 0.5 and 1 and breaks the symmetry: at
    /// x = z = 16 the height is about 0.74.
    /// </summary>
    void AddHills()
    {
        const int Cells = 32;
        var heights = new float[Cells + 1, Cells + 1];
        for (var z = 0; z <= Cells; z++)
        {
            for (var x = 0; x <= Cells; x++)
            {
                var mound = MathF.Sin(MathF.PI * x / Cells) * MathF.Sin(MathF.PI * z / Cells);
                heights[z, x] = mound * (0.75f + 0.25f * MathF.Sin(x * 0.35f) * MathF.Cos(z * 0.3f));
            }
        }
        var data = new TerrainData(heights, new(5.5f, 1.6f, 5.5f));
        hills = Terrain.Create("Hills", data).Object;
        Workbench.AddProp("Grass", data.Mesh, Vector3.Zero, new(0.45f, 0.66f, 0.36f, 1)).Transform.SetParent(hills.Transform);
        hills.Transform.Position = new(-7, 0, -0.5f);
    }

    /// <summary>
    /// A hit may be on a child, such as a board of the table, so the search goes by ancestry. No
    /// hit, or a hit on a mere surface, gives null.
    /// </summary>
    SceneObject? PropOf(WorldObjectRayHit? hit) => props.Find(prop => hit != null && hit.HitObject.Transform.IsWithin(prop.Transform));

    void Hover(Ray ray)
    {
        // A pointer at rest costs no raycast until the scene version changes.
        if (hoveredFor == (ray, Changes.Latest)) return;
        hoveredFor = (ray, Changes.Latest);
        var hit = ZarnScene.Get!.Raycast(ray, SceneRaycastPrecision.BestFit, filter).ObjectHit;
        if (hit?.HitPoint != hovered?.HitPoint) Drawing.InvalidateOverlays();
        hovered = hit;
    }

    void Place(SceneObject prop, Ray ray)
    {
        // Without this the ray would hit the dragged prop itself instead of the surface behind it.
        // The nearer of object and grid wins, with the object preferred on a tie; if neither is
        // hit, the prop stays where it is.
        prop.GetAllChildrenAndSelf(filter.IgnoreObjects);
        var (objectHit, gridHit) = ZarnScene.Get!.Raycast(ray, SceneRaycastPrecision.BestFit, filter);
        filter.IgnoreObjects.Clear();
        if (objectHit != null && objectHit.HitEnter <= (gridHit?.HitEnter ?? float.MaxValue))
            SetDown(prop, objectHit.HitObject, objectHit.HitPoint, objectHit.HitNormal);
        else if (gridHit != null) SetDown(prop, null, gridHit.HitPoint, gridHit.HitNormal);
        if (Input.Held(Key.LeftCtrl)) Object2ObjectSnap.Snap(prop, new() { DestinationLayers = -1, SnapRadius = 0.5f });
    }

    void SetDown(SceneObject prop, SceneObject? surface, Vector3 point, Vector3 normal)
    {
        // The ray hits the grass mesh, a child of the hills. Without this step the surface would
        // be classed as a plain mesh below.
        if (surface?.Transform.Parent == hills.Transform) surface = hills;
        prop.Transform.Position = point;
        // Each placement starts from the same pose, so tilts from earlier surfaces don't add up
        // during a drag.
        prop.Transform.Rotation = Quaternion.Identity;
        ObjectSurfaceSnap.SnapHierarchy(prop, new()
        {
            AlignAxis = !Input.Held(Key.LeftShift),
            AlignmentAxis = TransformAxis.PositiveY,
            SurfaceType = surface == null ? Surface.SceneGrid
                : surface == hills ? Surface.StageTerrain
                : surface == globe ? Surface.SphericalMesh : Surface.Mesh,
            SurfaceObject = surface,
            SurfaceHitPoint = point,
            SurfaceHitNormal = normal,
            SurfaceHitPlane = PlaneEx.FromNormalAndPoint(normal, point),
        });
    }

    void Spawn()
    {
        var copy = ObjectSpawnUtil.SpawnInFrontOfCamera(current, camera, objectSize: 0.25f)!;
        copy.Name = UniqueNameGen.Generate(current.Name, props.Select(prop => prop.Name));
        props.Add(copy);
    }

    void DrawGuides(Camera _)
    {
        if (treeView == TreeView.Outlines) DrawOutlines(ZarnScene.Get!.Tree.Root);
        if (treeView == TreeView.Solid) ZarnScene.Get!.Tree.DebugDraw();
        GizmoPaint.UseLines(ZarnSystemValues.HoveredAxisColor);
        if ((dragged ?? PropOf(hovered)) is { } prop) GraphicsEx.DrawWireCornerBox(BoxOf(prop), 0.5f);
        // Hover doesn't run during a drag, so hovered is out of date then and its marker is left
        // out.
        if (dragged != null || hovered == null) return;
        var frame = Maths.Look(hovered.HitNormal, Vector3.UnitY);
        GLRenderer.DrawCircleBorder3D(hovered.HitPoint, 0.15f, frame.Right, frame.Up, 24);
        GLRenderer.DrawLine3D(hovered.HitPoint, hovered.HitPoint + hovered.HitNormal * 0.6f);
    }

    void DrawOutlines(SphereTreeNode<SceneObject>? node)
    {
        if (node == null) return;
        GizmoPaint.UseLines(node.IsLeaf ? ZarnSystemValues.YAxisColor : new(1, 1, 1, 0.35f));
        GLRenderer.DrawSphereBorder(camera, node.Center, node.Radius, 96);
        foreach (var child in node.Children) DrawOutlines(child);
    }
}
