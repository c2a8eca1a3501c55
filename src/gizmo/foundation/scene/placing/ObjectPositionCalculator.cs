namespace Zarn;

public static class ObjectPositionCalculator
{
    /// <summary>Where the root must go so that, with the given scale and rotation, the centre of its box lies at the given point.</summary>
    public static Vector3 CalculateRootPosition(SceneObject root, Vector3 desiredOBBCenter, Vector3 desiredWorldScale,
        Quaternion desiredWorldRotation)
    {
        var modelCenter = ObjectBounds.CalcHierarchyModelAABB(root, ObjectBounds.DefaultQConfig).Center;
        return desiredOBBCenter - Vector3.Transform(modelCenter * desiredWorldScale, desiredWorldRotation);
    }
}
