namespace Zarn;

/// <summary>Moves hierarchies so that a corner or the centre of one of their snap areas lands on that of a nearby object.</summary>
public static class Object2ObjectSnap
{
    public const int MaxSourceObjects = 100;
    const float MaxAreaDifference = 1000;

    [Flags]
    public enum Prefs { None = 0, TryMatchArea = 1, All = TryMatchArea }

    public enum SnapFailReson { None, MaxObjectsExceeded, InvalidSourceObjects, NoDestinationFound }

    /// <summary>Nothing snaps until <see cref="DestinationLayers"/> and <see cref="SnapRadius"/> are set.</summary>
    public record struct Config
    {
        /// <summary>Kept for callers' settings; the calculation takes the areas that differ least, however much that is.</summary>
        public float AreaMatchEps { get; set => field = Math.Abs(value); }
        public List<SceneObject>? IgnoreDestObjects { get; set; }
        public int DestinationLayers { get; set; }
        public float SnapRadius { get; set; }
        public Prefs Prefs { get; set; }
    }

    public readonly record struct SnapResult(Vector3 SnapPivot, Vector3 SnapDestination, float SnapDistance)
    {
        public SnapResult(SnapFailReson failReason) : this(Vector3.Zero, Vector3.Zero, 0)
        {
            Success = false;
            FailReason = failReason;
        }

        public bool Success { get; } = true;
        public SnapFailReson FailReason { get; }
    }

    /// <summary>A snap area in world space.</summary>
    readonly record struct Area(BoxFaceAreaDesc Desc, List<Vector3> Points);

    /// <summary><paramref name="FaceAreaDiff"/> is infinite unless the areas match, so that matches sort first.</summary>
    readonly record struct SnapSortData(SnapResult Snap, float FaceAreaDiff);

    public static Config DefaultConfig => new() { AreaMatchEps = 1e-5f };

    public static SnapResult Snap(SceneObject root, Config config) => Snap(root, CalculateSnapResult(root, config));

    /// <summary>Moves all roots together, by the shortest snap that any of them finds.</summary>
    public static SnapResult Snap(IReadOnlyList<SceneObject> roots, Config config)
    {
        var best = new SnapResult(SnapFailReson.NoDestinationFound);
        foreach (var root in roots)
        {
            var result = CalculateSnapResult(root, config);
            if (result.FailReason == SnapFailReson.MaxObjectsExceeded) return result;
            if (result.Success && (!best.Success || result.SnapDistance < best.SnapDistance)) best = result;
        }
        foreach (var root in roots) Snap(root, best);
        return best;
    }

    public static SnapResult CalculateSnapResult(SceneObject root, Config config)
    {
        var sources = root.GetAllChildrenAndSelf();
        if (sources.Count > MaxSourceObjects) return new(SnapFailReson.MaxObjectsExceeded);
        if (!root.HierarchyHasMesh() && !root.HierarchyHasSprite()) return new(SnapFailReson.InvalidSourceObjects);
        var candidates = sources.SelectMany(source => Candidates(source, root, config)).ToList();
        if (candidates.Count == 0) return new(SnapFailReson.NoDestinationFound);
        return candidates.MinBy(candidate => (candidate.FaceAreaDiff, candidate.Snap.SnapDistance)).Snap;
    }

    static SnapResult Snap(SceneObject root, SnapResult result)
    {
        if (result.Success) ObjectSnap.Snap(root, result.SnapPivot, result.SnapDestination);
        return result;
    }

    static IEnumerable<SnapSortData> Candidates(SceneObject source, SceneObject root, Config config)
    {
        var destinations = Destinations(source, root, config).SelectMany(Areas).ToList();
        if (destinations.Count == 0) return [];
        return from area in Areas(source)
               from destination in destinations
               let difference = AreaDifference(area.Desc, destination.Desc, config.Prefs)
               from pivot in area.Points
               from point in destination.Points
               let distance = Vector3.Distance(pivot, point)
               where distance < config.SnapRadius
               select new SnapSortData(new(pivot, point, distance), difference);
    }

    static List<SceneObject> Destinations(SceneObject source, SceneObject root, Config config)
    {
        var searchBox = ObjectBounds.CalcWorldOBB(source, ObjectBounds.MeshesAndSprites);
        if (!searchBox.IsValid) return [];
        searchBox.Inflate(2 * config.SnapRadius);
        var nearby = new List<SceneObject>();
        ZarnScene.Get?.OverlapBox(searchBox, nearby);
        return nearby.FindAll(item => !item.Transform.IsWithin(root.Transform) && config.IgnoreDestObjects?.Contains(item) != true
            && LayerEx.IsLayerBitSet(config.DestinationLayers, item.Layer));
    }

    static List<Area> Areas(SceneObject item) => Object2ObjectSnapDataDb.Get.GetObject2ObjectSnapData(item) is { } data
        ? BoxMath.AllBoxFaces.ConvertAll(face =>
            new Area(data.GetWorldSnapAreaDesc(face), data.GetWorldSnapAreaBounds(face).GetCenterAndCornerPoints()))
        : [];

    static float AreaDifference(BoxFaceAreaDesc a, BoxFaceAreaDesc b, Prefs prefs)
    {
        var difference = Math.Abs(a.Area - b.Area);
        var isMatch = prefs.HasFlag(Prefs.TryMatchArea) && a.AreaType == b.AreaType && difference <= MaxAreaDifference;
        return isMatch ? difference : float.PositiveInfinity;
    }
}
