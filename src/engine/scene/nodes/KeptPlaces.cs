using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>Remembers where objects are in the world, so that they can stay there while their parent moves.</summary>
sealed class KeptPlaces(IEnumerable<Transform> objects)
{
    readonly (Transform Object, Vector3 Position, Quaternion Rotation)[] places =
        [.. objects.Select(static item => (item, item.Position, item.Rotation))];

    public void Restore()
    {
        foreach (var (item, position, rotation) in places)
        {
            item.Position = position;
            item.Rotation = rotation;
        }
    }
}
