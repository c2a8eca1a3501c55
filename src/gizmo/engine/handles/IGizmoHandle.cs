namespace Zarn;

/// <summary>The unit in which a gizmo is picked and drawn: shapes in the world and on the screen, under one id.</summary>
public interface IGizmoHandle
{
    int Id { get; }
    Gizmo Gizmo { get; }
    IGizmoDragSession? DragSession { get; set; }
    Priority GenericHoverPriority { get; }
    Priority HoverPriority2D { get; }
    Priority HoverPriority3D { get; }
    int Num3DShapes { get; }
    int Num2DShapes { get; }
    bool Has3DShapes { get; }
    bool Has2DShapes { get; }
    bool Is2DHoverable { get; set; }
    bool Is3DHoverable { get; set; }
    bool Is2DVisible { get; set; }
    bool Is3DVisible { get; set; }

    float GetZoomFactor(Camera camera);
    void SetZoomFactorTransform(GizmoTransform? transform);
    void SetHoverable(bool hoverable);
    void SetVisible(bool visible);
    Shape3D Get3DShape(int index);
    Shape2D Get2DShape(int index);
    void SetAll3DShapesVisible(bool visible);
    void Set3DShapeVisible(int index, bool visible);
    void Set3DShapeHoverable(int index, bool hoverable);
    void SetAll2DShapesVisible(bool visible);
    void Set2DShapeVisible(int index, bool visible);
    void Set2DShapeHoverable(int index, bool hoverable);
    bool Is3DShapeVisible(int index);
    bool Is2DShapeVisible(int index);
    bool Contains3DShape(Shape3D shape);
    bool Contains2DShape(Shape2D shape);

    /// <summary>Returns the shape's index, or -1 if the handle already has it.</summary>
    int Add3DShape(Shape3D shape);
    /// <inheritdoc cref="Add3DShape"/>
    int Add2DShape(Shape2D shape);
    void Remove3DShape(Shape3D shape);
    void Remove2DShape(Shape2D shape);
    void Render3DSolid();
    void Render3DWire();
    void Render3DSolid(int index);
    void Render3DWire(int index);
    void Render2DSolid(Camera camera);
    void Render2DWire(Camera camera);
    void Render2DSolid(Camera camera, int index);
    void Render2DWire(Camera camera, int index);

    /// <summary>Returns null if the ray meets no visible, hoverable shape. Screen shapes win over world shapes.</summary>
    GizmoHandleHoverData? GetHoverData(Ray ray);
}
