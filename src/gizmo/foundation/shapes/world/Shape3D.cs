namespace Zarn;

/// <summary>A shape in world space. It draws at once, with the material that the caller has bound.</summary>
public abstract class Shape3D
{
    public abstract void RenderSolid();
    public abstract void RenderWire();
    public abstract bool Raycast(Ray ray, out float t);
    public abstract AABB GetAABB();

    /// <summary>Tests the outline. A shape without an outline test answers with its solid test.</summary>
    public virtual bool RaycastWire(Ray ray, out float t) => Raycast(ray, out t);

    public bool Raycast(Ray ray) => Raycast(ray, out _);
    public bool RaycastWire(Ray ray) => RaycastWire(ray, out _);
}
