namespace Zarn;

/// <summary>Moves hierarchies so that the centres of their boxes lie on one plane.</summary>
public static class ObjectAlign
{
    public enum Result { Err_NoObjects, Success }

    /// <summary>Lines objects up along X or Z by moving them along the other of the two. Y puts them at the same height.</summary>
    public static Result AlignToWorldAxis(IEnumerable<SceneObject> objects, Axis axis, Vector3 alignmentPlaneOrigin)
    {
        var normal = axis switch { Axis.X => Vector3.UnitZ, Axis.Y => Vector3.UnitY, _ => Vector3.UnitX };
        return AlignToWorldPlane(objects, PlaneEx.FromNormalAndPoint(normal, alignmentPlaneOrigin));
    }

    public static Result AlignToWorldPlane(IEnumerable<SceneObject> objects, Plane plane)
    {
        var roots = WorldObjectEx.FilterParentsOnly(objects);
        AlignRootsToPlane(roots, plane);
        return roots.Count == 0 ? Result.Err_NoObjects : Result.Success;
    }

    public static void AlignRootsToPlane(IEnumerable<SceneObject> roots, Plane plane)
    {
        foreach (var root in roots)
        {
            var box = ObjectBounds.CalcHierarchyWorldOBB(root, ObjectBounds.DefaultQConfig);
            if (box.IsValid) ObjectSnap.Snap(root, box.Center, plane.ProjectPoint(box.Center));
        }
    }
}
