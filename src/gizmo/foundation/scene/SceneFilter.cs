namespace Zarn;

/// <summary>Selects objects by kind, identity and layer. A new filter allows no kind, so it lets nothing through.</summary>
public abstract class SceneFilter
{
    public List<WorldObjectType> AllowedObjectTypes { get; } = [];
    public List<SceneObject> IgnoreObjects { get; } = [];
    public int LayerMask { get; set; } = -1;

    private protected bool Rejects(SceneObject item) => !AllowedObjectTypes.Contains(item.GetWorldObjectType())
        || IgnoreObjects.Contains(item) || !LayerEx.IsLayerBitSet(LayerMask, item.Layer);
}

public sealed class SceneOverlapFilter : SceneFilter
{
    public void FilterOverlaps(List<SceneObject> objects) => objects.RemoveAll(Rejects);
}

public sealed class SceneRaycastFilter : SceneFilter
{
    public void FilterHits(List<WorldObjectRayHit> hits) => hits.RemoveAll(hit => Rejects(hit.HitObject));
}
