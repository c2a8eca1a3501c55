/*
 * Adds its shapes to the handle once, in the constructor, and afterwards switches and draws them
 * through the indices that the handle gave back. Derived classes fit the shapes to their owner in
 * UpdateTransforms and can set hover tolerances in UpdateEpsilons.
 */
namespace Zarn;

/// <summary>Creates the shapes of a form and adds them to the part's handle. <typeparamref name="TShape"/> is a 2D or a 3D shape.</summary>
abstract class GizmoPartController<TPart, TShape> : IGizmoPartController where TPart : GizmoPart where TShape : class, new()
{
    readonly int[] indices;

    protected GizmoPartController(TPart part, int shapeCount = 1)
    {
        Part = part;
        Shapes = [.. Enumerable.Range(0, shapeCount).Select(_ => new TShape())];
        // Part and Shapes must be set before this, since Handle and Is3D read them. indices[i]
        // belongs to Shapes[i].
        indices = Array.ConvertAll(Shapes, shape => Is3D ? Handle.Add3DShape((shape as Shape3D)!) : Handle.Add2DShape((shape as Shape2D)!));
    }

    public TShape Shape => Shapes[0];

    protected TPart Part { get; }
    protected TShape[] Shapes { get; }

    object IGizmoPartController.Shape => Shape;
    GizmoHandle Handle => Part.Handle;
    /// <summary>
    /// The shapes are all of type TShape, so the first can answer for the rest. This needs a
    /// shapeCount of at least 1.
    /// </summary>
    bool Is3D => Shape is Shape3D;

    public abstract void UpdateTransforms(float zoom);
    public virtual void UpdateEpsilons(float zoom) { }
    /// <summary>
    /// Draws the first shape only, so a form with several has to override this.
    /// </summary>
    public virtual void Render(Camera camera, bool asWire) => RenderShape(0, camera, asWire);

    public void UpdateHandles(bool isVisible)
    {
        foreach (var index in indices)
        {
            if (Is3D) Handle.Set3DShapeVisible(index, isVisible);
            else Handle.Set2DShapeVisible(index, isVisible);
        }
    }

    public void SetHoverable(bool isHoverable)
    {
        foreach (var index in indices)
        {
            if (Is3D) Handle.Set3DShapeHoverable(index, isHoverable);
            else Handle.Set2DShapeHoverable(index, isHoverable);
        }
    }

    protected void RenderShape(int shape, Camera camera, bool asWire)
    {
        // The argument is a position in Shapes and is translated first, because the handle also
        // numbers the shapes of other forms.
        if (Is3D && asWire) Handle.Render3DWire(indices[shape]);
        else if (Is3D) Handle.Render3DSolid(indices[shape]);
        else if (asWire) Handle.Render2DWire(camera, indices[shape]);
        else Handle.Render2DSolid(camera, indices[shape]);
    }
}
