using System.Numerics;
using RuruzAdi;
using Tovix.Platform;

namespace Tovix3;

/// <summary>Lifts a figure that lies or sits inside a piece of furniture onto it.</summary>
static class Seat
{
    const float MaxLiftMetres = 0.9f;   // a table
    const float GiveMetres = 0.1f;   // cushions give way, and feet should stay on the floor
    const float ReachMetres = 3;

    public static void Lift(ArchiveActor figure, ArchiveBase furniture)
    {
        var hips = figure.rig.GetBindingNode(BonePath.Hips)!.Position;
        // Not above the hips, which may be as far back as the backrest.
        var top = Nearest<MeshCollider>(furniture, new(figure.SeenPosition + ReachMetres * Vector3.UnitY, -Vector3.UnitY));
        var underside = Nearest<SkinCollider>(figure, new(hips - ReachMetres * Vector3.UnitY, Vector3.UnitY));
        var lift = top - underside;
        if (lift is > GiveMetres and < MaxLiftMetres) figure.Transform.Position += lift.Value * Vector3.UnitY;
    }

    /// <summary>The height at which the ray meets the node.</summary>
    static float? Nearest<T>(ArchiveBase node, Ray ray) where T : Collider =>
        Physics.Ray(ray, [.. node.Object.AllBelow<T>()], out var hit) ? hit.Point.Y : null;
}
