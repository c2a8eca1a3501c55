using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using VuVOD;

namespace Tovix3;

/// <summary>
/// Moves the view so that objects are seen in the part of the window that no bar or panel covers. Rectangles are in the picture plane one
/// metre in front of the camera, unless they say otherwise.
/// </summary>
static class Framing
{
    const float MinHeightMetres = 0.3f;
    const float NearestMetres = 0.05f;
    const float FramedMetres = 0.01f;   // from the position that frames an object
    const float SteepestDegrees = 25;
    const float SteepestSlope = -0.8f;   // of a view that has to stay above the ground
    const float FramedShare = 0.7f;   // of the free area; the corners of an object's box stick out of the object
    static readonly Vector3 FigureSize = new(1.6f, 1.85f, 0.4f);   // a tall adult with outstretched arms

    /// <summary>The window pixels that bars and panels cover. The user interface sets this, if there is one.</summary>
    public static Func<IEnumerable<Rect>>? CoveredPixels { get; set; }

    static Camera Camera => LayerCom.Get.mainCamera;
    static Viewpoint View => CameraCom.Get.View;

    /// <summary>Whether the user composes the picture of a camera, or aims a light with the view.</summary>
    static bool IsComposed => LayerCom.Get.IsViewModeCamera || CameraCom.Get.IsAlignViewing;

    public static Bounds FigureBox(Vector3 feet) => Bounds.Around(feet + Vector3.UnitY * FigureSize.Y / 2, FigureSize);

    public static Bounds BoxAround(IEnumerable<ArchiveActor> figures) =>
        figures.Aggregate(Bounds.Empty, static (box, figure) => box.With(FigureBox(figure.Transform.Position)));

    /// <summary>Whether the whole box lies in the picture, even if a menu covers it for now.</summary>
    public static bool IsInPicture(Bounds box) => Project(box, View) is { } area && area.Intersect(Picture()) == area;

    /// <summary>Whether the whole box is in the picture, and neither bars nor panels cover it.</summary>
    public static bool Shows(Bounds box) => Shows(box, View);

    /// <summary>
    /// Brings a new object into the free view, unless that shows it already. A composed picture is left alone; if the object is outside it,
    /// the user is told how to find it.
    /// </summary>
    public static void Reveal(Bounds box)
    {
        if (box.IsEmpty || Shows(box)) return;
        if (!IsComposed) ShowWhole(box.With(FiguresInView()), Vector3.Distance(View.Position, View.Target));
        else if (Project(box, View) is not { } area || !Overlap(area, Picture()))
            EventManager.Tips("新对象在画面之外，请用左侧“视角 > 框显”查看");
    }

    /// <summary>
    /// Looks at the point from the given distance, or from further away if that would not show the box. Leaves composed pictures alone, as
    /// <see cref="Reveal"/> does.
    /// </summary>
    public static void LookAt(Vector3 point, float distance, Bounds box)
    {
        if (IsComposed)
        {
            Reveal(box);
            return;
        }
        box = box.With(FiguresInView());
        var direction = Maths.Normal(point - View.Position);
        var view = new Viewpoint(point - direction * distance, Maths.Look(direction, Vector3.UnitY), point);
        if (Shows(box, view)) InputCom.Get.DoLookAt(point, distance);
        else ShowWhole(box, distance);
    }

    /// <summary>Turns to the box and moves until it fills most of the free area. The caller records the view that this replaces.</summary>
    public static void Fill(Bounds box, Action? done = null) =>
        InputCom.Get.MoveView(ViewpointFor(box, View, Scaled(FreeArea(), FramedShare)), done, isRecorded: true);

    /// <summary>The viewpoint of a camera that turns from the given one to the box and shows it in the area.</summary>
    public static Viewpoint ViewpointFor(Bounds box, Viewpoint from, Rect area)
    {
        // The middle of the area need not be that of the picture, so the view would turn again each time.
        var isFramed = Vector3.Distance(PositionFor(box, from.Rotation, area), from.Position) < FramedMetres;
        return Above(InputCom.IsBelowFloor(from.Position) ? float.NegativeInfinity : InputCom.FloorClearance + Math.Min(box.Min.Y, 0),
            box, isFramed ? from.Rotation : TurnedTo(box, from), area);
    }

    /// <summary>
    /// The viewpoint from which the box fills the area. Lifting the box above the bottom rows, or looking up at it, may take the camera
    /// into the ground; it then turns down until it is above the given height.
    /// </summary>
    static Viewpoint Above(float height, Bounds box, Quaternion rotation, Rect area, float minDistance = 0)
    {
        var position = PositionFor(box, rotation, area, minDistance);
        while (position.Y < height && Vector3.Transform(Vector3.UnitZ, rotation).Y > SteepestSlope)
        {
            var angles = Maths.ToEuler(rotation);
            rotation = Maths.FromEuler(angles with { X = Maths.SignedDegrees(angles.X) + 5 });
            position = PositionFor(box, rotation, area, minDistance);
        }
        return new(position, rotation, box.Center);
    }

    /// <summary>From close by, the middle of the box may lie far below the eye. The view becomes no steeper than needed then.</summary>
    static Quaternion TurnedTo(Bounds box, Viewpoint from)
    {
        if (box.Contains(from.Position)) return from.Rotation;
        var look = Maths.Look(box.Center - from.Position, Vector3.UnitY);
        var angles = Maths.ToEuler(look);
        var pitch = Maths.SignedDegrees(angles.X);
        var limit = Math.Max(SteepestDegrees, Math.Abs(Maths.SignedDegrees(Maths.ToEuler(from.Rotation).X)));
        return Math.Abs(pitch) <= limit ? look : Maths.FromEuler(angles with { X = Math.Clamp(pitch, -limit, limit) });
    }

    static void ShowWhole(Bounds box, float minDistance)
    {
        var (position, rotation, centre) = Above(box.Min.Y + MinHeightMetres, box, View.Rotation, FreeArea(), minDistance);
        var metres = Vector3.Dot(centre - position, Vector3.Transform(Vector3.UnitZ, rotation));
        InputCom.Get.MoveView(Viewpoint.Looking(position, rotation, metres));
    }

    static Bounds FiguresInView() => BoxAround(Ring.Get.GetGoEntities<ArchiveActor>()
        .Select(static entity => entity.Get<ArchiveActor>()!)
        .Where(static figure => IsInPicture(Bounds.Around(figure.Transform.Position + Vector3.UnitY, Vector3.Zero))));

    static bool Shows(Bounds box, Viewpoint from) =>
        Project(box, from) is { } area && area.Intersect(Picture()) == area
        && !CoveredAreas().Exists(covered => Overlap(area, covered));

    /// <summary>How much of the box is in the picture and not covered, from 0 to 1. A box that fills the free area counts as 1.</summary>
    public static float VisibleShare(Bounds box, Viewpoint from)
    {
        if (Project(box, from) is not { } area) return 0;
        var inPicture = area.Intersect(Picture());
        var covered = CoveredAreas().Sum(rect => Area(rect.Intersect(inPicture)));
        return Math.Clamp((Area(inPicture) - covered) / Math.Min(Area(area), Area(FreeArea())), 0, 1);
    }

    /// <summary>
    /// The position from which a camera with that rotation sees the whole box, in the middle of the area and as large as possible.
    /// </summary>
    public static Vector3 PositionFor(Bounds box, Quaternion rotation, Rect area, float minDistance = 0)
    {
        // Each edge of the area is a plane through the camera. Sliding two opposite planes up to the box gives the nearest
        // camera position for that axis; the axis that needs more distance decides, and the other one is centred.
        var corners = Corners(box, rotation).ToArray();
        var low = corners.Select(p => p.AsVector2() - area.Min * p.Z).Aggregate(Vector2.Min);
        var high = corners.Select(p => p.AsVector2() - area.Max * p.Z).Aggregate(Vector2.Max);
        var nearest = (low - high) / area.Size;
        var z = Math.Min(Math.Min(nearest.X, nearest.Y), corners.Average(static p => p.Z) - minDistance);
        return Vector3.Transform(new Vector3((low + high) / 2 + area.Center * z, z), rotation);
    }

    /// <summary>The corners of the box, along the axes of a camera with that rotation.</summary>
    static IEnumerable<Vector3> Corners(Bounds box, Quaternion rotation) => Enumerable.Range(0, 8)
        .Select(i => Vector3.Transform(box.Min + box.Size * new Vector3(i & 1, i >> 1 & 1, i >> 2), Quaternion.Inverse(rotation)));

    /// <summary>The area that the box covers. Null if its centre lies behind the camera.</summary>
    public static Rect? Project(Bounds box, Viewpoint from)
    {
        if (Vector3.Dot(box.Center - from.Position, Vector3.Transform(Vector3.UnitZ, from.Rotation)) < NearestMetres) return null;
        var points = Corners(box + -from.Position, from.Rotation)
            .Select(static p => p.AsVector2() / Math.Max(p.Z, NearestMetres)).ToArray();
        return Rect.Between(points.Aggregate(Vector2.Min), points.Aggregate(Vector2.Max));
    }

    public static Rect Scaled(Rect area, float factor) => new(area.Center - area.Size * factor / 2, area.Size * factor);

    /// <summary>The picture of a camera with that field of view.</summary>
    public static Rect Picture(float fieldOfView, float aspect)
    {
        var halfHeight = MathF.Tan(fieldOfView / 2 * Maths.Radians);
        return new(-halfHeight * aspect, -halfHeight, 2 * halfHeight * aspect, 2 * halfHeight);
    }

    static Rect Picture() => Picture(Camera.FieldOfView, Camera.SizePx.X / Camera.SizePx.Y);

    /// <summary>The largest part of the picture that nothing covers.</summary>
    public static Rect FreeArea()
    {
        var picture = Picture();
        List<Rect> free = [picture];
        foreach (var covered in CoveredAreas())
            free = [.. free.SelectMany(area => Overlap(area, covered) ? PartsBeside(covered, area) : [area]).Distinct()];
        var largest = free.DefaultIfEmpty(picture).MaxBy(Area);
        // So many rows will not stay open for long.
        return largest.Size.X > picture.Size.X / 4 && largest.Size.Y > picture.Size.Y / 4 ? largest : picture;
    }

    static IEnumerable<Rect> PartsBeside(Rect obstacle, Rect area)
    {
        if (obstacle.Min.X > area.Min.X) yield return Rect.Between(area.Min, area.Max with { X = obstacle.Min.X });
        if (obstacle.Max.X < area.Max.X) yield return Rect.Between(area.Min with { X = obstacle.Max.X }, area.Max);
        if (obstacle.Min.Y > area.Min.Y) yield return Rect.Between(area.Min, area.Max with { Y = obstacle.Min.Y });
        if (obstacle.Max.Y < area.Max.Y) yield return Rect.Between(area.Min with { Y = obstacle.Max.Y }, area.Max);
    }

    static List<Rect> CoveredAreas()
    {
        var picture = Picture();
        var perPixel = picture.Size.Y / Camera.SizePx.Y;
        return [.. (CoveredPixels?.Invoke() ?? []).Select(window => Rect.Between(InPicture(window.Min), InPicture(window.Max)))];

        Vector2 InPicture(Vector2 windowPixel) =>
            picture.Min + InputCom.Get.GetPosByCamera(new(windowPixel, 0)).AsVector2() * perPixel;
    }

    static bool Overlap(Rect a, Rect b) => Area(a.Intersect(b)) > 0;
    static float Area(Rect rect) => rect.Size.X * rect.Size.Y;
}
