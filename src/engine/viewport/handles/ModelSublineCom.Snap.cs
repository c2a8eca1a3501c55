using System.Numerics;
using Tovix.Platform;
using VuVOD;
using static Tovix3.EditSublineInfo.Types;

namespace Tovix3;

// Where a moved object comes to rest: on the grid, on others, on marks and paths.
public sealed partial class ModelSublineCom
{
    const float Reach = 100;    // metres

    /// <summary>From where the pointer would put the target to where it goes; null when nothing is there to go to.</summary>
    Vector3? Snapped(Vector3 place, Vector2 pointer) => magnetismType switch
    {
        MagnetismType.Grid when nearAxis == Axis.Any => OnGround(pointer) is { } ground ? OnGrid(ground) with { Y = 0 } : null,
        MagnetismType.Grid or MagnetismType.Ctrl => nearAxis == Axis.Any ? OnGrid(place) : ExtVector3.SetAxisValue(nearAxis, targetObj!.Position, OnGrid(place)),
        MagnetismType.Surface or MagnetismType.Vertex => NearSurface(place),
        MagnetismType.Locator => NearLocator(place),
        MagnetismType.Line => NearLine(place),
        _ => place,
    };

    Vector3? OnGround(Vector2 pointer)
    {
        var ray = myCamera.RayAt(pointer);
        return ray.ToPlane(Vector3.Zero, Vector3.UnitY) is { } distance && distance < Reach ? ray.At(distance) : null;
    }

    static Vector3 OnGrid(Vector3 place)
    {
        var cell = SceneLine._cellSizeX;
        return new(MathF.Round(place.X / cell) * cell, MathF.Round(place.Y / cell) * cell, MathF.Round(place.Z / cell) * cell);
    }

    Ray RayTo(Vector3 place)
    {
        var pixel = myCamera.ToPixel(place);
        return myCamera.RayAt(new(pixel.X, pixel.Y));
    }

    Vector3? NearSurface(Vector3 place)
    {
        var surfaces = new SnapSurfaces(targetObj!);
        if (surfaces.NearestHit(RayTo(place), place, Reach) is not { } hit) return null;
        return magnetismType == MagnetismType.Vertex ? surfaces.NearestVertex(hit) : hit.Point;
    }

    Vector3? NearLocator(Vector3 place)
    {
        var ray = RayTo(place);
        var (nearest, least) = (default(Vector3?), float.MaxValue);
        Ring.Get.Execute<ArchiveLocator>(locator => Offer(locator.Transform, locator.Transform.Position, ray, ref nearest, ref least));
        return nearest;
    }

    Vector3? NearLine(Vector3 place)
    {
        var ray = RayTo(place);
        var (nearest, least) = (default(Vector3?), float.MaxValue);
        Ring.Get.Execute<ArchivePath>(path =>
        {
            if (path.Points.Count > 1) Offer(path.Transform, path.GetLineNearPos(ray), ray, ref nearest, ref least);
        });
        return nearest;
    }

    // The one that one points at, however far behind the target it is.
    void Offer(Transform from, Vector3 point, Ray ray, ref Vector3? nearest, ref float least)
    {
        if (targetObj!.IsWithin(from)) return;
        var distance = Vector3.Cross(point - ray.Origin, ray.Direction).Length() / Math.Max(Vector3.Dot(point - ray.Origin, ray.Direction), 0.01f);
        if (distance < least) (nearest, least) = (point, distance);
    }
}
