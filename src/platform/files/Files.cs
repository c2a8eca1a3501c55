using System.Text;

namespace Tovix.Platform;

/// <summary>Whole files, read and written so that a failure never costs the old content.</summary>
public static class Files
{
    /// <summary>Writes beside, then renames; false, with a log line, on failure. Missing folders are made.</summary>
    public static bool Write(string path, ReadOnlySpan<byte> bytes)
    {
        var beside = $"{path}.{Environment.ProcessId}.new";
        try
        {
            if (Path.GetDirectoryName(path) is { Length: > 0 } folder) Directory.CreateDirectory(folder);
            using (var stream = new FileStream(beside, FileMode.Create, FileAccess.Write))
            {
                stream.Write(bytes);
                stream.Flush(flushToDisk: true);   // or a power cut after the rename leaves an empty file
            }
            File.Move(beside, path, overwrite: true);
            return true;
        }
        catch (Exception e) when (IsOutside(e))
        {
            Log.Error($"{path} could not be written: {e.Message}");
            try { File.Delete(beside); } catch (Exception e2) when (IsOutside(e2)) { }
            return false;
        }
    }

    public static bool Write(string path, string text) => Write(path, Encoding.UTF8.GetBytes(text));

    /// <summary>Null when missing; null with a log line when it cannot be read or is longer than <paramref name="limit"/>.</summary>
    public static byte[]? Read(string path, long limit = 1 << 30)
    {
        try
        {
            using var stream = new FileStream(path, FileMode.Open, FileAccess.Read, FileShare.ReadWrite | FileShare.Delete);
            if (stream.Length > limit) throw new IOException($"it has {stream.Length} bytes, more than {limit}");
            var bytes = new byte[stream.Length];
            stream.ReadExactly(bytes);
            return bytes;
        }
        catch (Exception e) when (e is FileNotFoundException or DirectoryNotFoundException) { return null; }
        catch (Exception e) when (IsOutside(e))
        {
            Log.Error($"{path} could not be read: {e.Message}");
            return null;
        }
    }

    /// <summary>Renames an unreadable store to NAME.bad, so that the next save does not overwrite it; false when that failed.</summary>
    public static bool SetAside(string path)
    {
        try
        {
            var bad = path + ".bad";
            for (var n = 2; n < 10 && File.Exists(bad); n++) bad = $"{path}.{n}.bad";
            File.Move(path, bad, overwrite: true);
            Log.Warn($"{path} cannot be read: kept as {Path.GetFileName(bad)}");
            return true;
        }
        catch (Exception e) when (IsOutside(e))
        {
            Log.Error($"{path} could not be set aside: {e.Message}");
            return false;
        }
    }

    static bool IsOutside(Exception e) =>
        e is IOException or UnauthorizedAccessException or ArgumentException or NotSupportedException;
}
