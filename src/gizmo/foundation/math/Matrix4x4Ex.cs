namespace Zarn;

public static class Matrix4x4Ex
{
    public static Matrix4x4 Translation(Vector3 translation) => Matrix4x4.CreateTranslation(translation);
    public static Vector3 GetTranslation(this Matrix4x4 matrix) => matrix.Translation;
    public static Vector3 GetScale(this Matrix4x4 m) => new(m.GetAxis(0).Length(), m.GetAxis(1).Length(), m.GetAxis(2).Length());
    public static Vector3 GetNormalizedAxis(this Matrix4x4 matrix, int axisIndex) => matrix.GetAxis(axisIndex).Normalized();
    public static Vector3[] GetNormalizedAxes(this Matrix4x4 m) => [m.GetNormalizedAxis(0), m.GetNormalizedAxis(1), m.GetNormalizedAxis(2)];

    /// <summary>Returns a matrix with a determinant below 1e-5 unchanged, which includes any uniform scale below 0.02.</summary>
    public static Matrix4x4 GetInverse(this Matrix4x4 matrix) =>
        Math.Abs(matrix.GetDeterminant()) >= MathEx.Tolerance && Matrix4x4.Invert(matrix, out var inverse) ? inverse : matrix;

    public static Matrix4x4 GetRelativeTransform(this Matrix4x4 matrix, Matrix4x4 referenceTransform) =>
        matrix * referenceTransform.ExactInverse();

    /// <summary>The third axis is up × right, so the result is a mirror image of the frame with these two axes.</summary>
    public static Matrix4x4 RotationMatrixFromRightUp(Vector3 right, Vector3 up) => Matrix4x4.Create(
        new Vector4(right.Normalized(), 0), new(up.Normalized(), 0), new(Vector3.Cross(up, right).Normalized(), 0), Vector4.UnitW);

    public static List<Vector3> TransformPoints(this Matrix4x4 matrix, IEnumerable<Vector3>? points) =>
        [.. (points ?? []).Select(point => Vector3.Transform(point, matrix))];

    /// <summary>Inverts small scales too. Zero for a singular matrix.</summary>
    internal static Matrix4x4 ExactInverse(this Matrix4x4 matrix) => Matrix4x4.Invert(matrix, out var inverse) ? inverse : default;

    static Vector3 GetAxis(this Matrix4x4 matrix, int axisIndex) => matrix.GetRow(axisIndex).AsVector3();
}
