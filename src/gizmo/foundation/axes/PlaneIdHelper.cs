/*
 * Translates between planes, quadrants and signed axes, with axis indices 0, 1, 2 for X, Y, Z. One
 * sign table serves both directions: the getters read a pair by plane and quadrant, and
 * GetQuadrantFromAxesSigns searches the plane's row for a pair.
 */
namespace Zarn;

public static class PlaneIdHelper
{
    const AxisSign Plus = AxisSign.Positive;
    const AxisSign Minus = AxisSign.Negative;

    // Indexed by plane, then by quadrant. The quadrants of YZ start a quarter turn earlier than the others.
    static readonly List<List<(AxisSign First, AxisSign Second)>> quadrantSigns =
    [
        [(Plus, Plus), (Minus, Plus), (Minus, Minus), (Plus, Minus)],
        [(Plus, Minus), (Plus, Plus), (Minus, Plus), (Minus, Minus)],
        [(Plus, Plus), (Minus, Plus), (Minus, Minus), (Plus, Minus)],
    ];

    public static PlaneId[] AllPlaneIds => [PlaneId.XY, PlaneId.ZX, PlaneId.YZ];

    public static int PlaneIdToFirstAxisIndex(PlaneId planeId) => planeId switch { PlaneId.XY => 0, PlaneId.ZX => 2, _ => 1 };
    /// <summary>
    /// The next axis in the cycle X, Y, Z: for ZX, (2 + 1) % 3 = 0, which is X.
    /// </summary>
    public static int PlaneIdToSecondAxisIndex(PlaneId planeId) => (PlaneIdToFirstAxisIndex(planeId) + 1) % 3;
    /// <summary>
    /// The normal is the axis that the plane lacks, so 1 (Y) gives ZX.
    /// </summary>
    public static PlaneId NormalAxisIndexToPlaneId(int axisIndex) => axisIndex switch { 0 => PlaneId.YZ, 1 => PlaneId.ZX, _ => PlaneId.XY };

    public static AxisSign GetFirstAxisSign(PlaneId planeId, PlaneQuadrantId planeQuadrant) =>
        quadrantSigns[(int)planeId][(int)planeQuadrant].First;

    public static AxisSign GetSecondAxisSign(PlaneId planeId, PlaneQuadrantId planeQuadrant) =>
        quadrantSigns[(int)planeId][(int)planeQuadrant].Second;

    public static AxisDescriptor GetFirstAxisDescriptor(PlaneId planeId, PlaneQuadrantId planeQuadrant) =>
        new(PlaneIdToFirstAxisIndex(planeId), GetFirstAxisSign(planeId, planeQuadrant));

    public static AxisDescriptor GetSecondAxisDescriptor(PlaneId planeId, PlaneQuadrantId planeQuadrant) =>
        new(PlaneIdToSecondAxisIndex(planeId), GetSecondAxisSign(planeId, planeQuadrant));

    /// <summary>
    /// Each row holds the four sign pairs once, so a match is unique. A pair that is not in the row
    /// gives -1 cast to the enum.
    /// </summary>
    public static PlaneQuadrantId GetQuadrantFromAxesSigns(PlaneId planeId, AxisSign firstAxisSign, AxisSign secondAxisSign) =>
        (PlaneQuadrantId)quadrantSigns[(int)planeId].IndexOf((firstAxisSign, secondAxisSign));
}
