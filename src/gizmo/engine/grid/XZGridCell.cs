namespace Zarn;

/// <summary>One cell of a grid. Its corners are in world space.</summary>
public sealed class XZGridCell
{
    readonly Vector3[] corners;   // clockwise from the minimum, seen from above

    XZGridCell(IXZGrid parentGrid, int xIndex, int zIndex, Vector3[] corners)
    {
        ParentGrid = parentGrid;
        XIndex = xIndex;
        ZIndex = zIndex;
        this.corners = corners;
    }

    public IXZGrid ParentGrid { get; }
    public int XIndex { get; }
    public int ZIndex { get; }
    public Vector3 Min => corners[0];
    public Vector3 Max => corners[2];
    public Vector3 Center => (Min + Max) / 2;

    /// <summary>A point on a line belongs to the cell that begins there.</summary>
    public static XZGridCell FromPoint(Vector3 point, float cellSizeX, float cellSizeZ, IXZGrid parentGrid)
    {
        var gridToWorld = parentGrid.WorldMatrix;
        Matrix4x4.Invert(gridToWorld, out var worldToGrid);
        var local = Vector3.Transform(point, worldToGrid);
        var x = (int)MathF.Floor(local.X / cellSizeX);
        var z = (int)MathF.Floor(local.Z / cellSizeZ);
        return new(parentGrid, x, z, [Corner(x, z), Corner(x, z + 1), Corner(x + 1, z + 1), Corner(x + 1, z)]);

        Vector3 Corner(int column, int row) => Vector3.Transform(new Vector3(column * cellSizeX, 0, row * cellSizeZ), gridToWorld);
    }

    public List<Vector3> GetCenterAndCorners() => [Center, .. corners];
}
