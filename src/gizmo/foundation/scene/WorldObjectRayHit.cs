namespace Zarn;

/// <summary>Where a ray meets a scene object, in world space.</summary>
public sealed class WorldObjectRayHit(SceneObject hitObject, Vector3 hitPoint, Vector3 hitNormal, float hitEnter)
{
    public WorldObjectRayHit(Hit hit) : this(hit.Object, hit.Point, hit.Normal, hit.Distance) { }

    public WorldObjectRayHit(Ray ray, SceneObject hitObject, Vector3 hitNormal, float hitEnter)
        : this(hitObject, ray.At(hitEnter), hitNormal, hitEnter) { }

    public WorldObjectRayHit(SceneObject hitObject, MeshRayHit hit) : this(hitObject, hit.HitPoint, hit.HitNormal, hit.HitEnter) =>
        MeshRayHit = hit;

    public SceneObject HitObject => hitObject;
    public Vector3 HitPoint => hitPoint;
    public Vector3 HitNormal => hitNormal;
    public float HitEnter => hitEnter;
    public Plane HitPlane => PlaneEx.FromNormalAndPoint(hitNormal, hitPoint);

    /// <summary>Null unless the hit was found in a mesh's triangle tree.</summary>
    public MeshRayHit? MeshRayHit { get; }

    public static void SortByHitDistance(List<WorldObjectRayHit> hits) => hits.Sort(static (a, b) => a.HitEnter.CompareTo(b.HitEnter));

    /// <summary>Replaces the contents of <paramref name="hits"/> with the results of a collider query.</summary>
    public static void Store(IEnumerable<Hit>? colliderHits, List<WorldObjectRayHit> hits)
    {
        hits.Clear();
        foreach (var hit in colliderHits ?? []) hits.Add(new(hit));
    }
}
