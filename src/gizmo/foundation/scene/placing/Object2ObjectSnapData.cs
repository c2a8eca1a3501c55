namespace Zarn;

/// <summary>
/// An object's snap areas: for each face of its box, the rectangle that the geometry near that face covers. On a table the top area is
/// the whole board, and the bottom area spans the feet.
/// </summary>
public sealed class Object2ObjectSnapData
{
    /// <summary>How far behind a face vertices still count, in model units.</summary>
    const float AreaDepth = 0.2f;

    readonly AABB[] modelAreas = new AABB[6];
    SceneObject? worldObject;

    /// <summary>Fails if it was done before, or if the object has neither a visible mesh nor a sprite.</summary>
    public bool Initialize(SceneObject? item)
    {
        if (item == null || worldObject != null) return false;
        var mesh = item.GetMeshRenderer() is { Enabled: true } ? ZarnMeshDb.Get.GetRTMesh(item.GetMesh()) : null;
        var box = mesh?.AABB ?? ObjectBounds.CalcSpriteModelAABB(item);
        if (!box.IsValid) return false;

        worldObject = item;
        var verts = new List<Vector3>();
        foreach (var face in BoxMath.AllBoxFaces)
        {
            // The margin keeps rounding errors from losing the vertices that lie exactly on the box.
            var slab = ObjectVertexCollect.Slab(new(box), face, AreaDepth);
            slab.Inflate(0.001f);
            if (mesh != null) mesh.OverlapModelVerts(slab, verts);
            else if (face is BoxFace.Front or BoxFace.Back) continue;
            else verts = ObjectVertexCollect.CollectModelSpriteVerts(item.GetSprite()!, new(slab.Center, slab.Size));
            modelAreas[(int)face] = new(BoxMath.CalcBoxFacePlane(box.Center, box.Size, Quaternion.Identity, face).ProjectAllPoints(verts));
        }
        return true;
    }

    public BoxFaceAreaDesc GetWorldSnapAreaDesc(BoxFace face) =>
        worldObject.Alive() ? BoxMath.GetBoxFaceAreaDesc(GetWorldSnapAreaBounds(face).Size, face) : BoxFaceAreaDesc.GetInvalid();

    /// <summary>A sprite's front and back areas are points at its pivot.</summary>
    public OBB GetWorldSnapAreaBounds(BoxFace face) => worldObject.Alive() ? new(modelAreas[(int)face], worldObject.Transform) : default;

    public List<OBB> GetAllWorldSnapAreaBounds() => worldObject.Alive() ? BoxMath.AllBoxFaces.ConvertAll(GetWorldSnapAreaBounds) : [];
}
