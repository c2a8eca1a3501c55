namespace Zarn;

/// <summary>A handle whose drag scales along several axes, so that the sliders of those axes stretch with it.</summary>
public sealed class GizmoScalerHandle(int handleId, IEnumerable<int> scaleDragAxisIndices)
{
    readonly List<int> axisIndices = [.. scaleDragAxisIndices];

    public int HandleId => handleId;
    public List<int> ScaleDragAxisIndices => [.. axisIndices];

    public bool ContainsScaleDragAxisIndex(int axisIndex) => axisIndices.Contains(axisIndex);
}
