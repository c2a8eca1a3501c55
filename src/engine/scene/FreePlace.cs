using System.Numerics;
using Tovix.Platform;
using VuVOD;

namespace Tovix3;

/// <summary>
/// Finds a place for a new object: inside the walls, clear of furniture, props, pictures and figures, and in sight. Places in the picture
/// come first, so that the view can stay where it is. Small things stand on a table if there is one, notes float, and the rest stands on
/// the floor.
/// </summary>
sealed class FreePlace
{
    const float MaxFloorMetres = 0.3f;   // anything higher is furniture
    const float FloorGapMetres = 0.05f;   // carpets and joints between boards are no obstacles
    const float MarginMetres = 0.1f;
    const float GroundMetres = 20;
    const float TrunkMetres = 0.5f;
    const float ChestHeight = 0.75f;   // of the figure's height
    const float SearchMetres = 3;
    const float SearchStepMetres = 0.25f;
    const float TableStepMetres = 0.1f;   // a school desk is not much larger than a book
    const int Steps = (int)(SearchMetres / SearchStepMetres);
    const int MaxPreferred = 100;

    // A new figure stretches out its arms, which may reach over a table.
    static readonly Bounds[] figureParts =
    [
        new(new(-0.3f, 0, -0.4f), new(0.3f, 1.85f, 0.4f)),
        new(new(-0.85f, 1.2f, -0.1f), new(0.85f, 1.6f, 0.1f)),
    ];

    // Points between which boards or tiles would have to be wider than a foot.
    static readonly Vector3[] feet = [new(0.13f, 0, 0.08f), new(-0.11f, 0, 0.1f), new(0.1f, 0, -0.12f), new(-0.12f, 0, -0.09f)];
    // Parts of the object's box that should be in sight, as fractions of its width and height.
    static readonly Vector2[] sightPoints = [new(0, 0.9f), new(-0.4f, 0.7f), new(0.4f, 0.7f), new(0, 0.5f)];

    // Distances from the picture. An object of which a part is covered is better than one that the user does not see at all.
    static readonly int outside = 1 + sightPoints.Length;
    static readonly int hidden = outside + 1;

    readonly Vector3[] places;   // in order of preference
    readonly Bounds[] parts;   // relative to the object's position; the first one has to be seen
    readonly (MeshCollider Collider, Bounds Box)[] surroundings;
    readonly Bounds[] occupied;
    readonly Bounds[] trunks;   // of the other figures
    readonly Bounds[] props;   // and pictures
    readonly bool isAfloat;
    readonly Vector3 eye;
    readonly Vector3 right;

    Bounds Shape => parts[0];

    FreePlace(Transform added, Bounds[] parts, IEnumerable<Vector3> places, bool isAfloat = false)
    {
        this.parts = parts;
        this.places = [.. places];
        this.isAfloat = isAfloat;
        (eye, var rotation, _) = CameraCom.Get.View;
        right = Vector3.Transform(Vector3.UnitX, rotation);
        // A scene from a file also holds the other nodes.
        surroundings = [.. Ring.Get.GetGoEntities<ArchiveScene>().SelectMany(static scene => scene.Object.AllBelow<MeshCollider>())
            .Where(static collider => collider.Object.Above<ArchiveBase>() is ArchiveScene)
            .Select(static collider => (collider, collider.WorldBounds))];
        var figures = Others<ArchiveActor>().Select(BodyBounds).ToArray();
        trunks = Array.ConvertAll(figures, static box => Bounds.Around(box.Center, new(TrunkMetres, box.Size.Y, TrunkMetres)));
        // Each place is compared with all props, which takes long if there are thousands. Most of them lie elsewhere.
        var searched = SearchedSpace();
        var pictures = Others<ArchiveQuad>().Where(static picture => picture is not RectNode);
        props = [.. Others<ArchiveProp>().Concat(pictures).Select(TovixUtils.CalculateBounds)
            .Where(box => searched.Intersects(box) && !IsGround(box))];
        var margin = new Vector3(MarginMetres);
        occupied = [.. figures.Concat(props).Select(box => new Bounds(box.Min - margin, box.Max + margin))];

        IEnumerable<Transform> Others<T>() where T : ArchiveBase =>
            Ring.Get.GetGoEntities<T>().Select(static entity => entity.Transform).Where(other => other != added);
    }

    // Without the figure's handles, which lie around it.
    static Bounds BodyBounds(Transform figure) =>
        figure.Object.AllBelow<SkinnedRenderer>().Aggregate(Bounds.Empty, static (box, skin) => box.With(skin.WorldBounds));

    /// <summary>A box around the eye and the object at all places, with the margin that it needs.</summary>
    Bounds SearchedSpace()
    {
        var whole = parts.Aggregate(Bounds.Empty, static (box, part) => box.With(part));
        var margin = new Vector3(MarginMetres, MaxFloorMetres + MarginMetres, MarginMetres);
        var space = Bounds.Empty.With(eye);
        foreach (var place in places) space = space.With(At(place, whole));
        return new(space.Min - margin, space.Max + margin);
    }

    /// <param name="preferred">Places to try first, by number.</param>
    public static Vector3 ForFigure(Transform figure, Func<int, Vector3>? preferred)
    {
        var places = preferred == null ? PlacesOnFloor() : Enumerable.Range(0, MaxPreferred).Select(preferred).Concat(PlacesOnFloor());
        return new FreePlace(figure, figureParts, places).Find();
    }

    /// <param name="prop">A prop or a picture. It has to be at the origin.</param>
    public static Vector3 ForProp(Transform prop)
    {
        var shape = TovixUtils.CalculateBounds(prop);
        return OnTable(prop, shape) ?? new FreePlace(prop, [shape], PlacesOnFloor()).Find();
    }

    /// <summary>A place on a table near the selected object, or else near the point that the view looks at.</summary>
    static Vector3? OnTable(Transform prop, Bounds shape)
    {
        if (!TableTops.Suits(shape)) return null;
        Vector3? selected = ArchiveCom.SelectedNode switch
        {
            ArchiveActor figure => figure.Transform.Position,
            ArchiveProp or ArchiveGroup => TovixUtils.CalculateBounds(ArchiveCom.SelectedNode.Transform).Center,
            _ => null,
        };
        return (selected is { } centre ? Near(centre) : null) ?? Near(CameraCom.Get.targetPos);

        Vector3? Near(Vector3 centre) => TableTops.Find(prop, shape, centre, PlacesAround(centre, TableStepMetres));
    }

    /// <summary>The point that the view looks at, or the nearest place beside what is there.</summary>
    public static Vector3 ForNote(Transform note, Vector2 sizeMetres)
    {
        var box = Bounds.Around(Vector3.Zero, new(sizeMetres.X, sizeMetres.Y, sizeMetres.X));   // it turns with the view
        return new FreePlace(note, [box], PlacesBesideTarget(), isAfloat: true).Find();
    }

    /// <summary>Whether a prop is so large in both directions that other objects stand on it.</summary>
    public static bool IsGround(Bounds prop) => Math.Min(prop.Size.X, prop.Size.Z) >= GroundMetres;

    Vector3 Find()
    {
        Vector3? best = null;
        var bestDistance = hidden + 1;
        var canFollow = !LayerCom.Get.IsViewModeCamera;   // the free view need not stay where it is at any price
        foreach (var place in places)
        {
            var distance = DistanceFromPicture(place);
            if (distance >= bestDistance || FloorAt(place) is not { } position || !IsClear(position)) continue;
            if (bestDistance < hidden && canFollow && Vector3.Distance(position, best!.Value) > SearchMetres) continue;
            var covered = HidesFigure(position) ? sightPoints.Length : sightPoints.Count(point => !IsInSight(position, point));
            if (covered > 0) distance = covered == sightPoints.Length ? hidden : Math.Max(distance, 1 + covered);
            if (distance >= bestDistance) continue;
            best = position;
            bestDistance = distance;
            if (distance == 0) break;
        }
        // A long prop can cover all places. The user will look for the new object at the first one.
        return best ?? places[0];
    }

    /// <summary>Places on the floor around the point that the view looks at: first side by side, and then behind each other.</summary>
    static IEnumerable<Vector3> PlacesOnFloor() => PlacesAround(CameraCom.Get.targetPos, SearchStepMetres);

    static IEnumerable<Vector3> PlacesAround(Vector3 target, float stepMetres)
    {
        var steps = (int)(SearchMetres / stepMetres);
        var centre = new Vector3(MathF.Round(target.X, 1), 0, MathF.Round(target.Z, 1));
        var forward = Vector3.Transform(Vector3.UnitZ, CameraCom.Get.View.Rotation);
        var away = Math.Abs(forward.X) > Math.Abs(forward.Z)
            ? Vector3.UnitX * MathF.Sign(forward.X)
            : Vector3.UnitZ * (forward.Z < 0 ? -1 : 1);
        var side = Vector3.Cross(Vector3.UnitY, away);
        return from depth in Enumerable.Range(-steps, 2 * steps + 1)
               from offset in Enumerable.Range(-steps, 2 * steps + 1)
               orderby Math.Abs(offset) + (depth < 0 ? -2 : 1.5f) * depth
               select centre + (side * offset + away * depth) * stepMetres;
    }

    /// <summary>The point that the view looks at, and places around it in the picture plane.</summary>
    static IEnumerable<Vector3> PlacesBesideTarget()
    {
        var rotation = CameraCom.Get.View.Rotation;
        return from up in Enumerable.Range(-Steps, 2 * Steps + 1)
               from right in Enumerable.Range(-Steps, 2 * Steps + 1)
               orderby up * up + right * right, -up
               select CameraCom.Get.targetPos + Vector3.Transform(new Vector3(right, up, 0) * SearchStepMetres, rotation);
    }

    /// <summary>
    /// 0 for places at which the whole object is in the picture, and 1 if only its upper half is. The free view follows the object, so
    /// there it is 1 if the view has to move.
    /// </summary>
    int DistanceFromPicture(Vector3 place)
    {
        if (!LayerCom.Get.IsViewModeCamera)
            return Framing.Shows(parts.Aggregate(Bounds.Empty, (whole, part) => whole.With(At(place, part)))) ? 0 : 1;
        var box = At(place, Shape);
        return Framing.IsInPicture(box) ? 0 : Framing.IsInPicture(box with { Min = box.Min with { Y = box.Center.Y } }) ? 1 : outside;
    }

    /// <summary>The place at the height of the floor. Null if there is furniture, or no floor.</summary>
    Vector3? FloorAt(Vector3 place)
    {
        if (isAfloat || surroundings.Length == 0) return place;
        var found = 0;
        var height = float.MinValue;
        foreach (var foot in feet)
            if (HeightAt(place + foot) is { } surface)
            {
                found++;
                height = Math.Max(height, surface);
            }
        return found >= feet.Length - 1 && height <= MaxFloorMetres ? place with { Y = MathF.Round(height, 2) } : null;
    }

    float? HeightAt(Vector3 place)
    {
        float? height = null;
        var ray = new Ray(place with { Y = 1 }, -Vector3.UnitY);
        foreach (var (surface, box) in surroundings)
            if (Slabs.Intersect(box, ray, out _, out _) && Physics.Ray(ray, surface, out var hit)
                && hit.Point.Y > (height ?? -MaxFloorMetres)) height = hit.Point.Y;
        return height;
    }

    bool IsClear(Vector3 position) => Array.TrueForAll(parts, part =>
    {
        var box = At(position, part);
        if (Array.Exists(occupied, box.Intersects)) return false;
        box = box with { Min = box.Min with { Y = Math.Min(box.Min.Y + FloorGapMetres, box.Center.Y) } };
        var worldToBox = Matrix4x4.CreateTranslation(-box.Center);
        return !Array.Exists(surroundings, surface => surface.Box.Intersects(box) && surface.Collider.Touches(worldToBox, box.Extents));
    });

    bool IsInSight(Vector3 position, Vector2 point)
    {
        var height = Shape.Min.Y + Shape.Size.Y * point.Y;
        var ray = RayTo(position + new Vector3(Shape.Center.X, height, Shape.Center.Z) + right * (Shape.Size.X * point.X));
        return !Array.Exists(trunks, box => IsBetween(box, ray)) && !Array.Exists(props, box => IsBetween(box, ray))
            && !Array.Exists(surroundings, surface => IsBetween(surface.Box, ray)
                && Physics.Ray(ray, surface.Collider, out var hit) && hit.Distance < ray.Direction.Length());
    }

    bool HidesFigure(Vector3 position)
    {
        var box = At(position, Shape);
        return Array.Exists(trunks, trunk => IsBetween(box, RayTo(trunk.Center with { Y = trunk.Min.Y + ChestHeight * trunk.Size.Y })));
    }

    /// <summary>The direction leads from the eye to the point.</summary>
    Ray RayTo(Vector3 point) => new(eye, point - eye);

    static bool IsBetween(Bounds box, Ray ray) => Slabs.Intersect(box, ray, out var enter, out _) && enter < 1;

    static Bounds At(Vector3 position, Bounds part) => new(part.Min + position, part.Max + position);
}
