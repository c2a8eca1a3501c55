namespace Tovix.Platform;

/// <summary>Converts the times of a display server to the clock of the program that reads its events, some of them late.</summary>
sealed class ServerClock
{
    const long LongestDelayNs = 60_000_000_000;

    long? offsetNs;

    /// <param name="serverMs">When the event happened. It starts again at 0 after 49 days.</param>
    /// <param name="readNs">When the event was read.</param>
    public ulong ToLocalNs(ulong serverMs, ulong readNs)
    {
        var serverNs = (long)serverMs * 1_000_000;
        var delay = (long)readNs - serverNs - offsetNs;
        // No event is read before it happens, so the smallest difference between the clocks is the most exact one.
        if (delay is null or < 0 or > LongestDelayNs) offsetNs = (long)readNs - serverNs;
        return (ulong)(serverNs + offsetNs!.Value);
    }
}
