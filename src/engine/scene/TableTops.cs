using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>Finds a place for a small object, such as a cup or a pen, on a table or a desk.</summary>
sealed class TableTops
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

    readonly Bounds shape;   // relative to the object's position
    readonly List<Collider> surfaces = [];
    readonly HashSet<Collider> tops;   // nothing is put onto other small objects

    TableTops(Transform added, Bounds shape, Vector3 centre)
    {
        this.shape = shape;
        var reach = new Vector3(ReachMetres + MaxLengthMetres);
        var low = (centre - reach) with { Y = MinHeightMetres };
        var high = (centre + reach) with { Y = MaxHeightMetres + HeadroomMetres };
        Physics.ListNear(new(low, high), surfaces);
        surfaces.RemoveAll(surface => surface is not (MeshCollider or SkinCollider) || surface.Transform.IsWithin(added)
            || surface.Object.Above<ArchiveBase>() is not (ArchiveProp or ArchiveScene or ArchiveActor or ArchiveQuad));
        tops = [.. surfaces.Where(static surface => surface is MeshCollider && !Suits(surface.WorldBounds))];
    }

    public static bool Suits(Bounds shape)
    {
        var size = shape.Size;
        return Math.Max(size.X, Math.Max(size.Y, size.Z)) <= MaxLengthMetres && size.X * size.Y * size.Z <= MaxCubicMetres;
    }

    /// <summary>Returns the first of the places that lies on a free part of a table near the centre, or null.</summary>
    /// <param name="shape">The object's box, relative to its position.</param>
    public static Vector3? Find(Transform added, Bounds shape, Vector3 centre, IEnumerable<Vector3> places)
    {
        var search = new TableTops(added, shape, centre);
        if (search.tops.Count == 0) return null;
        var near = places.Where(place => Vector2.Distance(new(place.X, place.Z), new(centre.X, centre.Z)) <= ReachMetres).ToArray();
        var free = gapsMetres.SelectMany(gap => near.Select(place => search.OnTop(place, gap)).OfType<Vector3>());
        Vector3? hidden = null;
        foreach (var place in free)
        {
            if (search.IsInSight(place)) return place;
            hidden ??= place;
        }
        return LayerCom.Get.IsViewModeCamera ? null : hidden;   // the free view can be turned
    }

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
        return IsClear(position, gap) ? position : null;
    }

    /// <summary>The height of the topmost surface at a place, if it belongs to furniture as high as a table.</summary>
    float? HeightAt(Vector3 place)
    {
        var ray = new Ray(place with { Y = MaxHeightMetres + HeadroomMetres }, -Vector3.UnitY);
        return Nearest(ray) is { } hit && tops.Contains(hit.Collider) && hit.Point.Y is >= MinHeightMetres and <= MaxHeightMetres
            ? hit.Point.Y
            : null;
    }

    bool IsClear(Vector3 position, float gap)
    {
        var margin = new Vector3(gap, 0, gap);
        var box = new Bounds(shape.Min + position - margin + 2 * FlatMetres * Vector3.UnitY, shape.Max + position + margin);
        var worldToBox = Matrix4x4.CreateTranslation(-box.Center);
        return !surfaces.Exists(surface => surface.WorldBounds.Intersects(box) && (surface switch
        {
            MeshCollider mesh => mesh.Touches(worldToBox, box.Extents),
            SkinCollider skin => skin.Touches(worldToBox, box.Extents),
            _ => false,
        }));
    }

    bool IsInSight(Vector3 position)
    {
        var box = new Bounds(shape.Min + position, shape.Max + position);
        if (LayerCom.Get.IsViewModeCamera && !Framing.IsInPicture(box)) return false;
        var eye = CameraCom.Get.View.Position;
        var point = box.Center with { Y = box.Max.Y };
        return Nearest(new(eye, point - eye)) is not { } hit || hit.Distance > Vector3.Distance(eye, point);
    }

    Hit? Nearest(Ray ray)
    {
        Hit? nearest = null;
        foreach (var surface in surfaces)
            if (Slabs.Intersect(surface.WorldBounds, ray, out _, out _) && Physics.Ray(ray, surface, out var hit)
                && !(hit.Distance >= nearest?.Distance)) nearest = hit;
        return nearest;
    }
}
