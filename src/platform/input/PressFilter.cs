using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Drops a press that follows the release of the same mouse button at the same place faster than a finger can move. Some window managers
/// replay a quick click, which would then count as a double click. The replayed press may bear its original time, before the release.
/// </summary>
sealed class PressFilter
{
    const long ShortestPauseNs = 15_000_000;

    readonly ulong[] releaseTimesNs = new ulong[3];
    readonly Vector2[] releasePlaces = new Vector2[3];
    readonly bool[] isDropped = new bool[3];

    /// <summary>Whether the event is real. The release that belongs to a dropped press is dropped, too.</summary>
    public bool Accepts(int button, bool isDown, Vector2 position, ulong timestampNs)
    {
        if (isDown)
        {
            isDropped[button] = releaseTimesNs[button] != 0 && (long)(timestampNs - releaseTimesNs[button]) < ShortestPauseNs
                && releasePlaces[button] == position;
        }
        else if (!isDropped[button])
        {
            releaseTimesNs[button] = timestampNs;
            releasePlaces[button] = position;
        }
        return !isDropped[button];
    }
}
