using System.Numerics;
using Tovix.Platform;
using VuVOD;

namespace Tovix3;

/// <summary>
/// Moves the free view so that a new object is seen whole and clear of the menu bars, together with the figures that were in view
/// before. A shot camera is never moved.
/// </summary>
static class Framing
{
    const float MinHeightMetres = 0.3f;
    static readonly Vector3 FigureSize = new(1.6f, 1.85f, 0.4f);   // a tall adult with outstretched arms

    /// <summary>The window pixels that the bars and the toolbar leave free. The user interface sets this, if there is one.</summary>
    public static Func<Rect>? FreeArea { get; set; }

    static Camera View => LayerCom.Get.mainCamera;

    public static Bounds FigureBox(Vector3 feet) => Bounds.Around(feet + Vector3.UnitY * FigureSize.Y / 2, FigureSize);

    public static Bounds BoxAround(IEnumerable<ArchiveActor> figures) =>
        figures.Aggregate(Bounds.Empty, static (box, figure) => box.With(FigureBox(figure.Transform.Position)));

    /// <summary>Whether the whole box is in view and clear of the bars.</summary>
    public static bool Shows(Bounds box) => Shows(box, View.Transform.Position, View.Transform.Rotation);

    /// <summary>Leaves the view alone if it shows the box already.</summary>
    public static void Reveal(Bounds box)
    {
        if (LayerCom.Get.IsViewModeCamera || box.IsEmpty || Shows(box)) return;
        var distance = Vector3.Distance(View.Transform.Position, CameraCom.Get.targetPos);
        Fit(box.With(FiguresInView()), View.Transform.Rotation, distance);
    }

    /// <summary>Looks at the point from the given distance, or from further away if that would not show the box.</summary>
    public static void LookAt(Vector3 point, float distance, Bounds box)
    {
        if (LayerCom.Get.IsViewModeCamera) return;
        box = box.With(FiguresInView());
        var direction = Maths.Normal(point - View.Transform.Position);
        var rotation = Maths.Look(direction, Vector3.UnitY);
        if (Shows(box, point - direction * distance, rotation)) InputCom.Get.DoLookAt(point, distance);
        else Fit(box, View.Transform.Rotation, distance);
    }

    static Bounds FiguresInView() => BoxAround(Ring.Get.GetGoEntities<ArchiveActor>()
        .Select(static entity => entity.Get<ArchiveActor>()!)
        .Where(static figure => View.ToPixel(figure.Transform.Position + Vector3.UnitY) is { Z: > 0 } pixel
            && new Rect(Vector2.Zero, View.SizePx).Contains(pixel.AsVector2())));

    static bool Shows(Bounds box, Vector3 position, Quaternion rotation)
    {
        var slopes = FreeSlopes();
        return Corners(new(box.Min - position, box.Max - position), rotation).All(p => p.Z > 0 && slopes.Contains(p.AsVector2() / p.Z));
    }

    // Each edge of the free area is a plane through the camera. Sliding two opposite planes up to the box gives the nearest
    // camera position for that axis; the axis that needs more distance decides, and the other one is centred.
    static void Fit(Bounds box, Quaternion rotation, float minDistance)
    {
        var slopes = FreeSlopes();
        var corners = Corners(box, rotation).ToArray();
        var low = corners.Select(p => p.AsVector2() - slopes.Min * p.Z).Aggregate(Vector2.Min);
        var high = corners.Select(p => p.AsVector2() - slopes.Max * p.Z).Aggregate(Vector2.Max);
        var nearest = (low - high) / slopes.Size;
        var centreZ = corners.Average(static p => p.Z);
        var z = Math.Min(Math.Min(nearest.X, nearest.Y), centreZ - minDistance);
        var position = Vector3.Transform(new Vector3((low + high) / 2 + slopes.Center * z, z), rotation);
        if (position.Y < box.Min.Y + MinHeightMetres && Vector3.Transform(Vector3.UnitZ, rotation).Y > -0.5f)
        {
            // Lifting the box above the bottom rows has lowered the camera into the ground.
            Fit(box, Maths.FromEuler(new(Maths.SignedDegrees(Maths.ToEuler(rotation).X) + 10, Maths.ToEuler(rotation).Y, 0)), minDistance);
            return;
        }
        var target = position + Vector3.Transform(Vector3.UnitZ, rotation) * (centreZ - z);
        InputCom.Get.DoLookAt(position, rotation, target);
        CameraCom.Get.targetPos = target;   // at once, because the next object is placed below it
    }

    /// <summary>The corners of the box, along the axes of a camera with that rotation.</summary>
    static IEnumerable<Vector3> Corners(Bounds box, Quaternion rotation) => Enumerable.Range(0, 8)
        .Select(i => Vector3.Transform(box.Min + box.Size * new Vector3(i & 1, i >> 1 & 1, i >> 2), Quaternion.Inverse(rotation)));

    /// <summary>The free part of the view, as offsets from its axis at a distance of one metre.</summary>
    static Rect FreeSlopes()
    {
        var free = FreeArea?.Invoke() ?? new(Vector2.Zero, Screen.Size);
        var sizePx = View.SizePx;
        var pixels = Rect.Between(ToViewPixel(free.Min), ToViewPixel(free.Max)).Intersect(new(Vector2.Zero, sizePx));
        if (pixels.Size.Y < sizePx.Y / 4) pixels = new(Vector2.Zero, sizePx);   // so many rows will not stay open for long
        var slopePerPixel = 2 * MathF.Tan(View.FieldOfView / 2 * Maths.Radians) / sizePx.Y;
        return new((pixels.Min - sizePx / 2) * slopePerPixel, pixels.Size * slopePerPixel);

        static Vector2 ToViewPixel(Vector2 windowPixel) => InputCom.Get.GetPosByCamera(new(windowPixel, 0)).AsVector2();
    }
}
