/*
 * Turns the position that a move drag asks for into the one the target gets, according to
 * magnetismType. Step calls TranslatePositionByMagnetism, and Snapped picks the method for the
 * mode. Grid snapping rounds coordinates, while the other snaps cast a camera ray through the
 * wanted position and look for a surface, vertex, locator or path along it.
 */
using System.Numerics;
using Tovix.Platform;
using VuVOD;
using static Tovix3.EditSublineInfo.Types;

namespace Tovix3;

// Snapping a moved object to the grid, to surfaces, to vertices, to locators and to paths.
public sealed partial class ModelSublineCom
{
    const float MaxSnapDistance = 100;    // metres

    /// <summary>
    /// The position is counted from the start of the drag, so small movements add up until they
    /// reach the next grid point. Without a snap point the target stays where the last step left
    /// it.
    /// </summary>
    void TranslatePositionByMagnetism(Transform target, Vector3 position, Vector2 pointer)
    {
        if (Snapped(position, pointer) is { } snapped) target.Position = snapped;
    }

    /// <summary>Snaps the position that the pointer asks for. Returns null when there is nothing to snap to.</summary>
    Vector3? Snapped(Vector3 position, Vector2 pointer) => magnetismType switch
    {
        MagnetismType.Grid when nearAxis == Axis.Any => GroundPoint(pointer) is { } ground ? SnapToGrid(ground) with { Y = 0 } : null,
        MagnetismType.Grid or MagnetismType.Ctrl when nearAxis == Axis.Any => SnapToGrid(position),
        MagnetismType.Grid or MagnetismType.Ctrl => ExtVector3.SetAxisValue(nearAxis, targetObj!.Position, SnapToGrid(position)),
        MagnetismType.Surface or MagnetismType.Vertex => NearSurface(position),
        MagnetismType.Locator => NearLocator(position),
        MagnetismType.Line => NearLine(position),
        _ => position,
    };

    Vector3? GroundPoint(Vector2 pointer)
    {
        var ray = myCamera.RayAt(pointer);
        // The distance limit keeps a pointer near the horizon from throwing the object far away.
        return ray.ToPlane(Vector3.Zero, Vector3.UnitY) is { } distance && distance < MaxSnapDistance ? ray.At(distance) : null;
    }

    static Vector3 SnapToGrid(Vector3 position)
    {
        // One cell size serves all three axes. With a cell of 0.5, 1.3 becomes 2.6 cells, rounds
        // to 3 and gives 1.5.
        var cell = SceneLine._cellSizeX;
        return new(MathF.Round(position.X / cell) * cell, MathF.Round(position.Y / cell) * cell, MathF.Round(position.Z / cell) * cell);
    }

    Ray RayTo(Vector3 position)
    {
        // Going through the pixel aims the ray at the wanted position, not at the pointer, which
        // may hold a handle some way from the pivot.
        var pixel = myCamera.ToPixel(position);
        return myCamera.RayAt(new(pixel.X, pixel.Y));
    }

    Vector3? NearSurface(Vector3 position)
    {
        var surfaces = new SnapSurfaces(targetObj!);
        if (surfaces.GetNearHit(RayTo(position), position, MaxSnapDistance) is not { } hit) return null;
        return magnetismType == MagnetismType.Vertex ? surfaces.NearestVertex(hit) : hit.Point;
    }

    Vector3? NearLocator(Vector3 position)
    {
        var ray = RayTo(position);
        var nearest = default(Vector3?);
        var nearestDistance = float.MaxValue;
        Ring.Get.Execute<ArchiveLocator>(locator =>
            KeepIfNearer(locator.Transform, locator.Transform.Position, ray, ref nearest, ref nearestDistance));
        return nearest;
    }

    Vector3? NearLine(Vector3 position)
    {
        var ray = RayTo(position);
        var nearest = default(Vector3?);
        var nearestDistance = float.MaxValue;
        Ring.Get.Execute<ArchivePath>(path =>
        {
            if (path.Points.Count > 1) KeepIfNearer(path.Transform, path.GetLineNearPos(ray), ray, ref nearest, ref nearestDistance);
        });
        return nearest;
    }

    // Candidates are compared by their angle to the pointer ray, so that depth does not matter.
    void KeepIfNearer(Transform owner, Vector3 point, Ray ray, ref Vector3? nearest, ref float nearestDistance)
    {
        // A point that moves along with the target would shift again after each snap, so it is no
        // candidate.
        if (targetObj!.IsWithin(owner) || ObjSelectCom.Get.IsDraggedAlong(owner, SnapSurfaces.MovingRoot(targetObj!))) return;
        var offset = point - ray.Origin;
        // This is the tangent of the angle: 1 m aside at 10 m gives 0.1 and beats 0.5 m aside at 2
        // m, which gives 0.25. The lower bound keeps points behind the camera from getting a
        // negative value, which would win.
        var distance = Vector3.Cross(offset, ray.Direction).Length() / Math.Max(Vector3.Dot(offset, ray.Direction), 0.01f);
        if (distance < nearestDistance)
        {
            nearest = point;
            nearestDistance = distance;
        }
    }
}
