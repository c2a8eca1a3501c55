namespace Tovix.Platform;

/// <summary>
/// Drops a press that follows the release of the same mouse button faster than a finger can move. Some window managers replay a quick
/// click, which would then count as a double click.
/// </summary>
sealed class PressFilter
{
    const ulong ShortestPauseNs = 15_000_000;

    readonly ulong[] releaseTimesNs = new ulong[3];
    readonly bool[] isDropped = new bool[3];

    /// <summary>Whether the event is real. The release that belongs to a dropped press is dropped, too.</summary>
    public bool Accepts(int button, bool isDown, ulong timestampNs)
    {
        if (isDown) isDropped[button] = releaseTimesNs[button] != 0 && timestampNs - releaseTimesNs[button] < ShortestPauseNs;
        else if (!isDropped[button]) releaseTimesNs[button] = timestampNs;
        return !isDropped[button];
    }
}
