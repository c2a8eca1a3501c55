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
    const float FloorRayMetres = 1;   // the height at which the search for the floor starts
    const float MarginMetres = 0.1f;
    const float GroundMetres = 20;
    const float TrunkMetres = 0.5f;
    const float ChestHeight = 0.75f;   // of the figure's height
    const float SearchMetres = 3;
    const float SearchStepMetres = 0.25f;
    const float TableStepMetres = 0.1f;   // a school desk is not much larger than a book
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

    // Penalties. Each covered sight point costs 2. An object of which a part is covered is better than one outside the picture, and that is
    // better than one that the user does not see at all.
    static readonly int hidden = 2 * sightPoints.Length;
    static readonly int outside = hidden - 1;

    readonly Vector3[] places;   // in order of preference
    readonly Bounds[] parts;   // relative to the object's position; the first one has to be seen
    readonly Bounds whole;
    readonly NearbySurfaces background;
    readonly Bounds[] occupied;   // by figures, props and pictures
    readonly Bounds[] opaque;   // the same without the figures' limbs
    readonly Vector3[] chests;   // of the other figures
    readonly bool isAfloat;
    readonly Viewpoint view = CameraCom.Get.View;

    FreePlace(Transform added, Bounds[] parts, IEnumerable<Vector3> places, bool isAfloat = false)
    {
        this.parts = parts;
        this.places = [.. places];
        this.isAfloat = isAfloat;
        whole = parts.Aggregate(static (box, part) => box.With(part));

        // Each place is compared with everything around, which takes long if there are thousands of props. Most of them lie elsewhere.
        var centres = Bounds.Of(this.places);
        var searched = new Bounds(centres.Min + whole.Min, centres.Max + whole.Max).With(view.Position)
            .Grown(new(MarginMetres, FloorRayMetres, MarginMetres));
        background = new(searched, static node => node is ArchiveScene);   // a scene from a file also holds the other nodes
        var figures = Others<ArchiveActor>().Select(BodyBounds).ToArray();
        var pictures = Others<ArchiveQuad>().Where(static picture => picture is not RectNode);
        // Only these have to make room for each other.
        var afloat = isAfloat ? Others<ArchiveNote3D>().Concat(Others<ArchiveLight>()).Concat(Others<ArchiveCamera>()) : [];
        var props = Others<ArchiveProp>().Concat(pictures).Concat(afloat).Select(TovixUtils.CalculateBounds)
            .Where(box => box != default && searched.Intersects(box) && !IsGround(box)).ToArray();
        occupied = [.. figures.Concat(props).Select(static box => box.Grown(new(MarginMetres)))];
        opaque = [.. figures.Select(static box => Bounds.Around(box.Center, new(TrunkMetres, box.Size.Y, TrunkMetres))), .. props];
        chests = Array.ConvertAll(figures, static box => box.Center with { Y = box.Min.Y + ChestHeight * box.Size.Y });

        IEnumerable<Transform> Others<T>() where T : ArchiveBase =>
            Ring.Get.GetGoEntities<T>().Select(static entity => ObjSelectCom.HandleOf(entity.Get<T>()!)).Where(other => other != added);
    }

    // Without the figure's handles, which lie around it.
    static Bounds BodyBounds(Transform figure) =>
        figure.Object.AllBelow<SkinnedRenderer>().Aggregate(Bounds.Empty, static (box, skin) => box.With(skin.WorldBounds));

    /// <param name="preferred">Places to try first, by number.</param>
    public static Vector3 ForFigure(Transform figure, Func<int, Vector3>? preferred)
    {
        var first = preferred == null ? [] : Enumerable.Range(0, MaxPreferred).Select(preferred);
        return new FreePlace(figure, figureParts, first.Concat(PlacesOnFloor(CameraCom.Get.targetPos))).Find();
    }

    /// <param name="prop">A prop or a picture. It has to be at the origin.</param>
    public static Vector3 ForProp(Transform prop)
    {
        var shape = TovixUtils.CalculateBounds(prop);
        return OnTable(prop, shape) ?? new FreePlace(prop, [shape], PlacesOnFloor(CameraCom.Get.targetPos)).Find();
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

        Vector3? Near(Vector3 centre) => TableTops.Find(prop, shape, centre, PlacesOnFloor(centre, TableStepMetres));
    }

    /// <summary>The point that the view looks at, or the nearest place beside what is there.</summary>
    public static Vector3 ForNote(Transform note, Vector2 sizeMetres)
    {
        var box = Bounds.Around(Vector3.Zero, new(sizeMetres.X, sizeMetres.Y, sizeMetres.X));   // it turns with the view
        var rotation = CameraCom.Get.View.Rotation;
        var places = Grid(CameraCom.Get.targetPos, Vector3.Transform(Vector3.UnitX, rotation), Vector3.Transform(Vector3.UnitY, rotation),
            SearchStepMetres, static (right, up) => right * right + up * (up - 0.01f));   // rather above than below
        return new FreePlace(note, [box], places, isAfloat: true).Find();
    }

    /// <summary>
    /// Finds room for a lamp or a camera near its usual place. If the view does not show that, it is placed between the eye and what the
    /// view looks at, and aimed at this instead.
    /// </summary>
    /// <param name="body">Stands at the usual place.</param>
    /// <param name="aim">What it is aimed at.</param>
    public static Vector3 ForAimed(Transform body, ref Vector3 aim)
    {
        var view = CameraCom.Get.View;
        var centre = body.Position;
        var box = TovixUtils.CalculateBounds(body) + -centre;
        if (!Framing.Shows(box + centre))
        {
            var toEye = view.Position - view.Target;
            centre = view.Target + toEye * Math.Min(0.5f, Vector3.Distance(centre, aim) / toEye.Length());
            aim = view.Target;
        }
        var places = Grid(centre, Vector3.Transform(Vector3.UnitX, view.Rotation), Vector3.Transform(Vector3.UnitY, view.Rotation),
            SearchStepMetres, static (right, up) => right * right + 4 * up * up);   // rather side by side
        return new FreePlace(body, [box], places.Where(place => !Hides(view.Position, box + place, view.Target)), isAfloat: true).Find();
    }

    /// <summary>Places around the target: first side by side, and then behind each other.</summary>
    static IEnumerable<Vector3> PlacesOnFloor(Vector3 target, float stepMetres = SearchStepMetres)
    {
        var forward = Vector3.Transform(Vector3.UnitZ, CameraCom.Get.View.Rotation);
        var away = Math.Abs(forward.X) > Math.Abs(forward.Z)
            ? Vector3.UnitX * MathF.Sign(forward.X)
            : Vector3.UnitZ * (forward.Z < 0 ? -1 : 1);
        return Grid(new(MathF.Round(target.X, 1), 0, MathF.Round(target.Z, 1)), Vector3.Cross(Vector3.UnitY, away), away,
            stepMetres, static (offset, depth) => Math.Abs(offset) + (depth < 0 ? -2 : 1.5f) * depth);
    }

    /// <summary>The points of a grid around its centre. Those with the lowest cost, which depends on column and row, come first.</summary>
    static IEnumerable<Vector3> Grid(Vector3 centre, Vector3 alongRow, Vector3 alongColumn, float stepMetres, Func<int, int, float> cost)
    {
        var steps = (int)(SearchMetres / stepMetres);
        var range = Enumerable.Range(-steps, 2 * steps + 1);
        return from row in range
               from column in range
               orderby cost(column, row)
               select centre + (alongRow * column + alongColumn * row) * stepMetres;
    }

    /// <summary>Whether a prop is so large in both directions that other objects stand on it.</summary>
    public static bool IsGround(Bounds prop) => Math.Min(prop.Size.X, prop.Size.Z) >= GroundMetres;

    Vector3 Find()
    {
        var best = places[0];   // a long prop can cover all places; the user will look for the new object here
        var lowest = hidden + 1;
        var canFollow = !LayerCom.Get.IsViewModeCamera;   // the free view need not stay where it is at any price
        foreach (var place in places)
        {
            var penalty = DistanceFromPicture(place);
            if (penalty >= lowest || FloorAt(place) is not { } position || !IsClear(position)) continue;
            if (lowest < hidden && canFollow && Vector3.Distance(position, best) > SearchMetres) continue;
            penalty = Math.Max(penalty, HidesFigure(position) ? hidden : 2 * sightPoints.Count(point => IsHidden(position, point)));
            if (penalty >= lowest) continue;
            best = position;
            lowest = penalty;
            if (penalty == 0) break;
        }
        return best;
    }

    /// <summary>
    /// 0 for places at which the whole object is in the picture, and 1 if only its upper half is. The free view follows the object, so
    /// there it is 1 if the view has to move.
    /// </summary>
    int DistanceFromPicture(Vector3 place)
    {
        if (!LayerCom.Get.IsViewModeCamera) return Framing.Shows(whole + place) ? 0 : 1;
        var box = parts[0] + place;
        return Framing.IsInPicture(box) ? 0 : Framing.IsInPicture(box with { Min = box.Min with { Y = box.Center.Y } }) ? 1 : outside;
    }

    /// <summary>The place at the height of the floor. Null if there is furniture, or no floor.</summary>
    Vector3? FloorAt(Vector3 place)
    {
        if (isAfloat || background.Colliders.Count == 0) return place;
        var heights = feet.Select(foot => background.Below(place + foot + FloorRayMetres * Vector3.UnitY)?.Point.Y)
            .Where(static height => height > -MaxFloorMetres).ToArray();
        return heights.Length >= feet.Length - 1 && heights.Max() is { } height and <= MaxFloorMetres
            ? place with { Y = MathF.Round(height, 2) }
            : null;
    }

    bool IsClear(Vector3 position) => Array.TrueForAll(parts, part =>
    {
        var box = part + position;
        return !Array.Exists(occupied, box.Intersects)
            && !background.Touch(box with { Min = box.Min with { Y = Math.Min(box.Min.Y + FloorGapMetres, box.Center.Y) } });
    });

    bool IsHidden(Vector3 position, Vector2 sightPoint)
    {
        var shape = parts[0] + position;
        var centre = shape.Center with { Y = shape.Min.Y + shape.Size.Y * sightPoint.Y };
        var point = centre + Vector3.Transform(Vector3.UnitX, view.Rotation) * (shape.Size.X * sightPoint.X);
        return Array.Exists(opaque, box => Hides(view.Position, box, point)) || background.Hide(point);
    }

    bool HidesFigure(Vector3 position) => Array.Exists(chests, chest => Hides(view.Position, parts[0] + position, chest));

    static bool Hides(Vector3 eye, Bounds box, Vector3 point) =>
        Slabs.Intersect(box, new(eye, point - eye), out var enter, out _) && enter < 1;
}
