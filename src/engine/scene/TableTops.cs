using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>Finds a place for a small object, such as a cup or a pen, on a table or a desk.</summary>
/// <param name="shape">The object's box, relative to its position.</param>
sealed class TableTops(Bounds shape, NearbySurfaces surfaces)
{
    const float MaxLengthMetres = 0.5f;
    const float MaxCubicMetres = 0.03f;   // less than a stool
    const float MinHeightMetres = 0.55f;   // seats are lower
    const float MaxHeightMetres = 1.2f;
    const float HeadroomMetres = 0.3f;   // leaves out the shelves of a bookcase
    const float ReachMetres = 2.5f;
    const float FlatMetres = 0.003f;

    // The distances to other objects and to the edge, which shrink on a full table.
    static readonly float[] gapsMetres = [0.06f, 0.01f];

    public static bool Suits(Bounds shape)
    {
        var size = shape.Size;
        return Math.Max(size.X, Math.Max(size.Y, size.Z)) <= MaxLengthMetres && size.X * size.Y * size.Z <= MaxCubicMetres;
    }

    /// <summary>Returns the first of the places that lies on a free part of a table near the centre, or null.</summary>
    public static Vector3? Find(Transform added, Bounds shape, Vector3 centre, IEnumerable<Vector3> places)
    {
        var reach = new Vector3(ReachMetres + MaxLengthMetres);
        var low = (centre - reach) with { Y = MinHeightMetres };
        var high = (centre + reach) with { Y = MaxHeightMetres + HeadroomMetres };
        var surfaces = new NearbySurfaces(new(low, high), node =>
            node is ArchiveProp or ArchiveScene or ArchiveActor or ArchiveQuad && node.Transform != added);
        if (!surfaces.Colliders.Any(IsFurniture)) return null;

        var search = new TableTops(shape, surfaces);
        var near = places.Where(place => Vector2.Distance(new(place.X, place.Z), new(centre.X, centre.Z)) <= ReachMetres).ToArray();
        var free = gapsMetres.SelectMany(gap => near.Select(place => search.OnTop(place, gap))).Where(static place => place != null);
        return free.FirstOrDefault(place => search.IsInSight(place!.Value))
            ?? (LayerCom.Get.IsViewModeCamera ? null : free.FirstOrDefault());   // the free view can be turned
    }

    // Nothing is put onto other small objects.
    static bool IsFurniture(Collider surface) => surface is MeshCollider && !Suits(surface.WorldBounds);

    Vector3? OnTop(Vector3 place, float gap)
    {
        float? top = null;
        for (var i = 0; i < 9; i++)
        {
            var corner = new Vector3(i % 3 - 1, 0, i / 3 - 1) * (shape.Extents + new Vector3(gap));
            if (HeightAt(place + shape.Center + corner) is not { } height) return null;
            top ??= height;
            if (Math.Abs(height - top.Value) > FlatMetres) return null;
        }
        var position = place with { Y = top!.Value - shape.Min.Y };
        var box = (shape + position).Grown(new(gap, 0, gap));
        return surfaces.Touch(box with { Min = box.Min + 2 * FlatMetres * Vector3.UnitY }) ? null : position;
    }

    /// <summary>The height of the topmost surface at a place, if it belongs to furniture as high as a table.</summary>
    float? HeightAt(Vector3 place) =>
        surfaces.Below(place with { Y = MaxHeightMetres + HeadroomMetres }) is { Point.Y: >= MinHeightMetres and <= MaxHeightMetres } hit
        && IsFurniture(hit.Collider) ? hit.Point.Y : null;

    bool IsInSight(Vector3 position)
    {
        var box = shape + position;
        return (!LayerCom.Get.IsViewModeCamera || Framing.IsInPicture(box)) && !surfaces.Hide(box.Center with { Y = box.Max.Y });
    }
}
