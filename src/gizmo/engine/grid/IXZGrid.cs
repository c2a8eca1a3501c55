namespace Zarn;

/// <summary>An infinite plane of cells. In the grid's own space it is the XZ plane.</summary>
public interface IXZGrid
{
    Plane WorldPlane { get; }
    Matrix4x4 WorldMatrix { get; }

    XZGridCell CellFromWorldPoint(Vector3 worldPoint);
    bool Raycast(Ray ray, out float t);
}
