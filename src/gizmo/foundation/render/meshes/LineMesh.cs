/*
 * Builds line meshes by passing end points and index pairs to MeshFactory.Lines; axes shorter than
 * MinSize give null, whereas a single line has no length check.
 */
namespace Zarn;

public static class LineMesh
{
    public static Mesh? CreateCoordSystemAxesLines(float axisLength, Vector4 color) => axisLength < MeshFactory.MinSize
        ? null
        : MeshFactory.Lines([Vector3.Zero, new(axisLength, 0, 0), new(0, axisLength, 0), new(0, 0, axisLength)], [0, 1, 0, 2, 0, 3], color);

    public static Mesh CreateLine(Vector3 startPoint, Vector3 endPoint, Vector4 color) =>
        MeshFactory.Lines([startPoint, endPoint], [0, 1], color);
}
