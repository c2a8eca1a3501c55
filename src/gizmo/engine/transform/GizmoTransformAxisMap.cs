namespace Zarn;

/// <summary>A direction that either follows one axis of a gizmo transform or is free.</summary>
public abstract class GizmoTransformAxisMap
{
    public GizmoTransform? Transform { get; private set; }
    public AxisDescriptor MappedAxisDesc { get; private set; } = new(0, AxisSign.Positive);
    public bool IsMapped => Transform != null;
    public int MappedAxisIndex => MappedAxisDesc.Index;
    public AxisSign MappedAxisSign => MappedAxisDesc.Sign;

    public void Map(GizmoTransform? transform, int axisIndex, AxisSign sign)
    {
        if (transform == null) return;
        MappedAxisDesc = new(axisIndex, sign);
        Transform = transform;
    }

    public void Unmap() => Transform = null;
}
