/*
 * Ties a plane and a quadrant to the two signed axes that bound it, which PlaneIdHelper looks up
 * once, when the constructor runs.
 */
namespace Zarn;

/// <summary>One quadrant of an axis plane.</summary>
public readonly struct PlaneDescriptor(PlaneId planeId, PlaneQuadrantId planeQuadrant)
{
    public PlaneId Id { get; } = planeId;
    public PlaneQuadrantId Quadrant { get; } = planeQuadrant;
    /// <summary>
    /// A default value skips the constructor, so its descriptors do not come from this lookup.
    /// </summary>
    public AxisDescriptor FirstAxisDescriptor { get; } = PlaneIdHelper.GetFirstAxisDescriptor(planeId, planeQuadrant);
    public AxisDescriptor SecondAxisDescriptor { get; } = PlaneIdHelper.GetSecondAxisDescriptor(planeId, planeQuadrant);

    public AxisSign FirstAxisSign => FirstAxisDescriptor.Sign;
    public AxisSign SecondAxisSign => SecondAxisDescriptor.Sign;
    public int FirstAxisIndex => FirstAxisDescriptor.Index;
    public int SecondAxisIndex => SecondAxisDescriptor.Index;
}
