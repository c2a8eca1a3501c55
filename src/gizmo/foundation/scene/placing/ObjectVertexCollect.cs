namespace Zarn;

/// <summary>Gathers the vertices of meshes and sprites that lie in a box.</summary>
public static class ObjectVertexCollect
{
    public static List<Vector3> CollectModelSpriteVerts(Sprite sprite, AABB box) => sprite.GetModelVerts().FindAll(box.ContainsPoint);

    public static List<Vector3> CollectWorldSpriteVerts(Sprite sprite, Transform transform, OBB box) =>
        sprite.GetWorldVerts(transform).FindAll(point => BoxMath.ContainsPoint(point, box.Center, box.Size, box.Rotation));

    /// <summary>
    /// The world vertices in a slab at one face of the hierarchy's box. The slab takes the fraction <paramref name="collectBoxScale"/>
    /// of the box, and is grown by <paramref name="collectEps"/> on all sides.
    /// </summary>
    public static List<Vector3> CollectHierarchyVerts(SceneObject root, BoxFace collectFace, float collectBoxScale, float collectEps)
    {
        var box = ObjectBounds.CalcHierarchyWorldOBB(root, ObjectBounds.MeshesAndSprites);
        if (!box.IsValid) return [];
        var slab = Slab(box, collectFace, box.Size[BoxMath.GetFaceAxisIndex(collectFace)] * collectBoxScale);
        slab.Inflate(2 * collectEps);

        var collected = new List<Vector3>();
        var meshVerts = new List<Vector3>();
        foreach (var item in root.GetMeshObjectsInHierarchy())
        {
            ZarnMeshDb.Get.GetRTMesh(item.GetMesh())!.OverlapVerts(slab, item.Transform, meshVerts);
            collected.AddRange(meshVerts);
        }
        foreach (var item in root.GetSpriteObjectsInHierarchy())
            collected.AddRange(CollectWorldSpriteVerts(item.GetSprite()!, item.Transform, slab));
        return collected;
    }

    /// <summary>The box that reaches from one face of the given box <paramref name="depth"/> inwards.</summary>
    internal static OBB Slab(OBB box, BoxFace face, float depth)
    {
        var size = box.Size;
        size[BoxMath.GetFaceAxisIndex(face)] = depth;
        var faceCenter = BoxMath.CalcBoxFaceCenter(box.Center, box.Size, box.Rotation, face);
        return new(faceCenter - BoxMath.CalcBoxFaceNormal(box.Center, box.Size, box.Rotation, face) * depth / 2, size, box.Rotation);
    }
}
