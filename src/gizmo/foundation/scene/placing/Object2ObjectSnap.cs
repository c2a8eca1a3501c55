/*
 * Finds the best snap for a hierarchy and moves it there. CalculateSnapResult lists the active
 * source objects, gathers the nearby ones for each, and lets CompareAreas and ComparePoints match
 * the six areas of both sides point by point; the Snap overloads then apply the result. The
 * smallest area difference wins, and distance decides between equal ones. The static lists and
 * Areas buffers are overwritten by each calculation, so calculations must not overlap. The areas
 * themselves come from Object2ObjectSnapDataDb, which caches them per object.
 */
namespace Zarn;

/// <summary>Moves hierarchies so that a corner or the centre of one of their snap areas lands on that of a nearby object.</summary>
public static class Object2ObjectSnap
{
    /// <summary>
    /// Counts the active objects of one hierarchy, the root included; exactly 100 still pass.
    /// </summary>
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
        /// <summary>
        /// Only the listed objects themselves are ignored, not their children.
        /// </summary>
        public List<SceneObject>? IgnoreDestObjects { get; set; }
        public int DestinationLayers { get; set; }
        /// <summary>
        /// A point pair must be closer than this, so zero finds nothing.
        /// </summary>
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

        /// <summary>
        /// The initializer makes a result built from two points a success; the constructor for
        /// failures runs after it and sets this to false.
        /// </summary>
        public bool Success { get; } = true;
        public SnapFailReson FailReason { get; }
    }

    /// <summary>An object's snap areas in world space. Reused, because a drag snaps at every pointer move.</summary>
    sealed class Areas
    {
        /// <summary>
        /// The eight corners of the area's box, then its centre. Face 2, for example, owns the
        /// points 18 to 26.
        /// </summary>
        const int PointsPerArea = 9;
        readonly BoxFaceAreaDesc[] descriptions = new BoxFaceAreaDesc[Count];
        readonly Vector3[] points = new Vector3[Count * PointsPerArea];

        public const int Count = 6;

        /// <summary>Returns false if the object has no snap areas.</summary>
        public bool Read(SceneObject item)
        {
            // The cached data is in model space; the world bounds below are worked out at every
            // read, so they follow an object that moves.
            if (Object2ObjectSnapDataDb.Get.GetObject2ObjectSnapData(item) is not { } data) return false;
            for (var face = 0; face < Count; face++)
            {
                var bounds = data.GetWorldSnapAreaBounds((BoxFace)face);
                var ofFace = points.AsSpan(face * PointsPerArea, PointsPerArea);
                BoxMath.CalcBoxCornerPoints(bounds.Center, bounds.Size, bounds.Rotation, ofFace);
                ofFace[^1] = bounds.Center;
                descriptions[face] = BoxMath.GetBoxFaceAreaDesc(bounds.Size, (BoxFace)face);
            }
            return true;
        }

        public BoxFaceAreaDesc Description(int face) => descriptions[face];
        public ReadOnlySpan<Vector3> Points(int face) => points.AsSpan(face * PointsPerArea, PointsPerArea);
    }

    /// <summary><paramref name="AreaDifference"/> is infinite unless the areas match, so that matches win.</summary>
    readonly record struct Candidate(SnapResult Snap, float AreaDifference);

    static readonly List<SceneObject> sources = [];
    static readonly List<SceneObject> nearby = [];
    static readonly Areas sourceAreas = new();
    static readonly Areas destinationAreas = new();

    public static Config DefaultConfig => new() { AreaMatchEps = 1e-5f };

    public static SnapResult Snap(SceneObject root, Config config) => Snap(root, CalculateSnapResult(root, config));

    /// <summary>Moves all roots together, by the shortest snap that any of them finds.</summary>
    public static SnapResult Snap(IReadOnlyList<SceneObject> roots, Config config)
    {
        // A root without a mesh or sprite does not replace this, so it is reported as
        // NoDestinationFound here. An empty list ends the same way.
        var best = new SnapResult(SnapFailReson.NoDestinationFound);
        foreach (var root in roots)
        {
            var result = CalculateSnapResult(root, config);
            // Returning here leaves every root in place, since nothing has moved yet.
            if (result.FailReason == SnapFailReson.MaxObjectsExceeded) return result;
            // Across roots only the distance counts, not the area difference; on a tie the earlier
            // root wins.
            if (result.Success && (!best.Success || result.SnapDistance < best.SnapDistance)) best = result;
        }
        // Moving starts after all roots are calculated, so no root's move can change another's
        // search. All get the same pivot and destination, and a failed result moves nothing.
        foreach (var root in roots) Snap(root, best);
        return best;
    }

    public static SnapResult CalculateSnapResult(SceneObject root, Config config)
    {
        // An inactive root leaves this list empty, which ends as InvalidSourceObjects.
        root.GetAllChildrenAndSelf(sources);
        if (sources.Count > MaxSourceObjects) return new(SnapFailReson.MaxObjectsExceeded);
        if (!sources.Exists(static item => item.GetMesh() != null || item.GetSprite() != null))
            return new(SnapFailReson.InvalidSourceObjects);
        var best = new Candidate(new(SnapFailReson.NoDestinationFound), float.PositiveInfinity);
        foreach (var source in sources)
        {
            FindNearby(source, config);
            var isRead = false;
            foreach (var item in nearby)
            {
                if (!IsDestination(item, root, config)) continue;
                // The source's areas are read only when a first valid destination turns up, and
                // then once for all of them. Without areas no destination can help, so the loop
                // ends for this source.
                if (!isRead && !sourceAreas.Read(source)) break;
                isRead = true;
                if (destinationAreas.Read(item)) CompareAreas(config, ref best);
            }
        }
        return best.Snap;
    }

    static SnapResult Snap(SceneObject root, SnapResult result)
    {
        if (result.Success) ObjectSnap.Snap(root, result.SnapPivot, result.SnapDestination);
        return result;
    }

    /// <summary>
    /// Clearing comes first, so a source without a valid box leaves the list empty instead of
    /// keeping the previous source's neighbours.
    /// </summary>
    static void FindNearby(SceneObject source, Config config)
    {
        nearby.Clear();
        var searchBox = ObjectBounds.CalcWorldOBB(source, ObjectBounds.MeshesAndSprites);
        if (!searchBox.IsValid) return;
        searchBox.Inflate(2 * config.SnapRadius);
        ZarnScene.Get?.OverlapBox(searchBox, nearby);
    }

    /// <summary>
    /// Objects in the moved hierarchy are excluded, as they would otherwise be the nearest targets.
    /// </summary>
    static bool IsDestination(SceneObject item, SceneObject root, Config config) =>
        !item.Transform.IsWithin(root.Transform) && config.IgnoreDestObjects?.Contains(item) != true
        && LayerEx.IsLayerBitSet(config.DestinationLayers, item.Layer);

    static void CompareAreas(Config config, ref Candidate best)
    {
        for (var from = 0; from < Areas.Count; from++)
        {
            for (var to = 0; to < Areas.Count; to++)
            {
                var difference = AreaDifference(sourceAreas.Description(from), destinationAreas.Description(to), config.Prefs);
                // Equal differences must pass too: without a match both sides are infinite, and
                // the points then compete by distance. Skipping a worse pair of areas saves its 9
                // x 9 point comparisons.
                if (difference <= best.AreaDifference) ComparePoints(from, to, difference, config.SnapRadius, ref best);
            }
        }
    }

    static void ComparePoints(int from, int to, float areaDifference, float snapRadius, ref Candidate best)
    {
        foreach (var pivot in sourceAreas.Points(from))
        {
            foreach (var point in destinationAreas.Points(to))
            {
                var distance = Vector3.Distance(pivot, point);
                if (distance >= snapRadius) continue;
                // Distance matters only between equal area differences. A match with difference
                // 0.5 at distance 0.4 therefore replaces an unmatched pair at distance 0.1, and
                // from then on pairs with the same 0.5 must be closer than 0.4.
                if (best.Snap.Success && areaDifference == best.AreaDifference && distance >= best.Snap.SnapDistance) continue;
                best = new(new(pivot, point, distance), areaDifference);
            }
        }
    }

    /// <summary>
    /// Areas of 4 and 3.5 with the same type give 0.5. Without TryMatchArea each pair is infinite,
    /// so the nearest points win.
    /// </summary>
    static float AreaDifference(BoxFaceAreaDesc a, BoxFaceAreaDesc b, Prefs prefs)
    {
        var difference = Math.Abs(a.Area - b.Area);
        var isMatch = (prefs & Prefs.TryMatchArea) != 0 && a.AreaType == b.AreaType && difference <= MaxAreaDifference;
        return isMatch ? difference : float.PositiveInfinity;
    }
}
