using System.Globalization;

namespace RuruzAdi;

public static class TimeTools
{
    /// <summary>Formats seconds as hours:minutes:seconds, dropping whole days. Minus one minute or less gives an empty text.</summary>
    public static string sec_to_hms(float seconds)
    {
        var span = TimeSpan.FromSeconds((int)MathF.Round(seconds));
        if (span.Hours < 0 || span.Minutes < 0) return "";
        return string.Create(CultureInfo.InvariantCulture, $"{span.Hours:00}:{span.Minutes:00}:{span.Seconds:00}");
    }

    /// <summary>The current Unix time, in seconds.</summary>
    public static long GetTimeStampInt() => (long)Math.Round((DateTime.UtcNow - DateTime.UnixEpoch).TotalSeconds);

    /// <inheritdoc cref="GetTimeStampInt"/>
    public static string GetTimeStamp() => GetTimeStampInt().ToString(CultureInfo.InvariantCulture);

    /// <summary>Converts a Unix time in seconds to local time.</summary>
    public static DateTime GetTime(string stamp) =>
        DateTimeOffset.FromUnixTimeSeconds(long.Parse(stamp, CultureInfo.InvariantCulture)).LocalDateTime;
}
