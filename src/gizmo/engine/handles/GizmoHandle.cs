/*
 * Groups the 3D and 2D shapes that act as one grabbable part of a gizmo, and draws and hit-tests
 * them. Each shape has its own visible and hoverable flags, which count only while the matching
 * flags of the handle are on. GetHoverData tries the screen shapes, then the world shapes, and
 * finally lets CanHover listeners refuse the result. Shapes are addressed by their position in the
 * list.
 */
namespace Zarn;

public sealed class GizmoHandle(Gizmo gizmo, int id) : IGizmoHandle
{
    readonly ShapeList<Shape3D> shapes3D = [];
    readonly ShapeList<Shape2D> shapes2D = [];
    /// <summary>
    /// One answer object is reused for all hover queries, so it must be reset before listeners see
    /// it.
    /// </summary>
    readonly YesNoAnswer hoverAnswer = new();
    /// <summary>
    /// Null means that the gizmo's own transform is used.
    /// </summary>
    GizmoTransform? zoomFactorTransform;

    /// <summary>Lets listeners veto a hover. The first argument is the handle id.</summary>
    public event Action<int, Gizmo, GizmoHandleHoverData, YesNoAnswer>? CanHover;

    public int Id => id;
    public Gizmo Gizmo => gizmo;
    public IGizmoDragSession? DragSession { get; set; }
    public Priority GenericHoverPriority { get; } = new();
    public Priority HoverPriority2D { get; } = new();
    public Priority HoverPriority3D { get; } = new();
    public int Num3DShapes => shapes3D.Count;
    public int Num2DShapes => shapes2D.Count;
    public bool Has3DShapes => Num3DShapes > 0;
    public bool Has2DShapes => Num2DShapes > 0;
    /// <summary>
    /// Hovering also needs the visible flag, so hiding a handle stops it from being grabbed even
    /// while this stays true.
    /// </summary>
    public bool Is2DHoverable { get; set; } = true;
    public bool Is3DHoverable { get; set; } = true;
    public bool Is2DVisible { get; set => Settings.Set(ref field, value); } = true;
    public bool Is3DVisible { get; set => Settings.Set(ref field, value); } = true;

    /// <summary>
    /// Measured at the transform's position, so a handle placed away from its gizmo can be given a
    /// transform of its own.
    /// </summary>
    public float GetZoomFactor(Camera camera) => camera.EstimateZoomFactor((zoomFactorTransform ?? gizmo.Transform).Position3D);
    public void SetZoomFactorTransform(GizmoTransform? transform) => zoomFactorTransform = transform;
    public void SetHoverable(bool hoverable) => Is2DHoverable = Is3DHoverable = hoverable;
    public void SetVisible(bool visible) => Is2DVisible = Is3DVisible = visible;

    public Shape3D Get3DShape(int index) => shapes3D[index].Shape;
    /// <summary>
    /// Returns the index of the new shape, or -1 if the handle already holds it.
    /// </summary>
    public int Add3DShape(Shape3D shape) => shapes3D.AddOnce(new GizmoHandleShape3D(shape));
    /// <summary>
    /// Later shapes move down by one, so indices kept from before are no longer valid.
    /// </summary>
    public void Remove3DShape(Shape3D shape) => shapes3D.RemoveAll(entry => entry.Shape == shape);
    public bool Contains3DShape(Shape3D shape) => shapes3D.Holds(shape);
    public bool Is3DShapeVisible(int index) => shapes3D[index].IsVisible;
    public void Set3DShapeVisible(int index, bool visible) => shapes3D[index].IsVisible = visible;
    public void Set3DShapeHoverable(int index, bool hoverable) => shapes3D[index].IsHoverable = hoverable;
    /// <summary>
    /// Overwrites the flag of every shape, whereas Is3DVisible hides them all and keeps their
    /// flags.
    /// </summary>
    public void SetAll3DShapesVisible(bool visible) => shapes3D.SetAllVisible(visible);

    public Shape2D Get2DShape(int index) => shapes2D[index].Shape;
    public int Add2DShape(Shape2D shape) => shapes2D.AddOnce(new GizmoHandleShape2D(shape));
    public void Remove2DShape(Shape2D shape) => shapes2D.RemoveAll(entry => entry.Shape == shape);
    public bool Contains2DShape(Shape2D shape) => shapes2D.Holds(shape);
    public bool Is2DShapeVisible(int index) => shapes2D[index].IsVisible;
    public void Set2DShapeVisible(int index, bool visible) => shapes2D[index].IsVisible = visible;
    public void Set2DShapeHoverable(int index, bool hoverable) => shapes2D[index].IsHoverable = hoverable;
    public void SetAll2DShapesVisible(bool visible) => shapes2D.SetAllVisible(visible);

    /// <summary>
    /// A hidden shape is skipped without error, but an index outside the list throws if the handle
    /// is visible.
    /// </summary>
    public void Render3DSolid(int index) => Shown3D(index)?.RenderSolid();
    public void Render3DWire(int index) => Shown3D(index)?.RenderWire();
    public void Render2DSolid(Camera camera, int index) => Shown2D(index)?.RenderArea(camera);
    public void Render2DWire(Camera camera, int index) => Shown2D(index)?.RenderBorder(camera);

    public void Render3DSolid()
    {
        for (var i = 0; i < Num3DShapes; i++) Render3DSolid(i);
    }

    public void Render3DWire()
    {
        for (var i = 0; i < Num3DShapes; i++) Render3DWire(i);
    }

    public void Render2DSolid(Camera camera)
    {
        for (var i = 0; i < Num2DShapes; i++) Render2DSolid(camera, i);
    }

    public void Render2DWire(Camera camera)
    {
        for (var i = 0; i < Num2DShapes; i++) Render2DWire(camera, i);
    }

    /// <summary>
    /// Returns null when nothing is hit or a listener says no. Listeners are asked only after a
    /// hit.
    /// </summary>
    public GizmoHandleHoverData? GetHoverData(Ray ray)
    {
        // A screen hit wins over any world hit, whatever the distance, and the world shapes are
        // then not tested.
        if ((HoverOnScreen(ray) ?? HoverInWorld(ray)) is not { } data) return null;
        CanHover?.Invoke(id, gizmo, data, hoverAnswer.Reset());
        // Without listeners the arguments above are not evaluated, so Reset does not run and an
        // old no could remain. The null test keeps that from counting.
        return CanHover != null && hoverAnswer.HasNo ? null : data;
    }

    /// <summary>
    /// The handle's flag is checked first, then the shape's; either one can hide it.
    /// </summary>
    Shape3D? Shown3D(int index) => Is3DVisible && Is3DShapeVisible(index) ? Get3DShape(index) : null;
    Shape2D? Shown2D(int index) => Is2DVisible && Is2DShapeVisible(index) ? Get2DShape(index) : null;

    GizmoHandleHoverData? HoverOnScreen(Ray ray)
    {
        if (!Is2DHoverable || !Is2DVisible || !Has2DShapes) return null;
        // The pixel comes from projecting the ray's origin, so the ray must start at a point seen
        // under the pointer.
        var pixel = gizmo.GetWorkCamera().ToPixel(ray.Origin).AsVector2();
        // The first match in the order of adding wins, since screen shapes have no depth to
        // compare.
        foreach (var entry in shapes2D)
            if (entry is { IsVisible: true, IsHoverable: true } && entry.Shape.ContainsPoint(pixel)) return new(ray, this, pixel);
        return null;
    }

    GizmoHandleHoverData? HoverInWorld(Ray ray)
    {
        if (!Is3DHoverable || !Is3DVisible) return null;
        // MaxValue stands for no hit. Hits at 7 and 3 leave 3, whatever the order of the shapes.
        var nearest = float.MaxValue;
        foreach (var entry in shapes3D)
            if (entry is { IsVisible: true, IsHoverable: true } && entry.Shape.Raycast(ray, out var t)) nearest = Math.Min(nearest, t);
        return nearest < float.MaxValue ? new(ray, this, nearest) : null;
    }

    sealed class ShapeList<TShape> : List<GizmoHandleShape<TShape>> where TShape : class
    {
        /// <summary>
        /// Compares references, so two equal but separate shapes both count.
        /// </summary>
        public bool Holds(TShape shape) => Exists(entry => entry.Shape == shape);

        /// <summary>
        /// Keeps shapes unique, so a shape has one entry and one pair of flags.
        /// </summary>
        public int AddOnce(GizmoHandleShape<TShape> entry)
        {
            if (Holds(entry.Shape)) return -1;
            Add(entry);
            return Count - 1;
        }

        public void SetAllVisible(bool visible)
        {
            foreach (var entry in this) entry.IsVisible = visible;
        }
    }
}
