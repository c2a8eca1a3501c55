using System.Diagnostics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Security.Cryptography;
using System.Text;
using SDL;

namespace Tovix.Platform;

/// <summary>Reads and writes whole files. Writes are atomic, so a failure never damages the previous content.</summary>
public static class Files
{
    // A temporary file is named RANDOM.tovix-PROCESSID.new. The target's name may already be as long as the file system allows.
    const string TemporaryMarker = ".tovix-";
    const string TemporaryExtension = ".new";

    /// <summary>
    /// Writes a temporary file and renames it over the target. Follows symbolic links and keeps the file mode.
    /// Logs an error and returns false on failure, which includes a write-protected target.
    /// </summary>
    /// <param name="createFolder">Turn it off for a path that somebody has typed: a missing folder then probably means a mistake.</param>
    public static bool Write(string path, ReadOnlySpan<byte> bytes, bool createFolder = true)
    {
        try
        {
            Store(path, bytes, createFolder);
            return true;
        }
        catch (Exception e) when (IsFileSystemError(e))
        {
            Log.Error($"{(path == "" ? "A file" : path)} could not be written: {e.Message}");
            return false;
        }
    }

    /// <summary>Like <see cref="Write(string, ReadOnlySpan{byte}, bool)"/>, but throws on failure.</summary>
    public static void Store(string path, ReadOnlySpan<byte> bytes, bool createFolder = true)
    {
        string? temporary = null;
        try
        {
            if (path == "") throw new IOException("its path is empty");
            var target = Paths.ResolveLinks(Path.GetFullPath(path)) ?? throw new IOException("its symbolic links form a loop");
            var folder = Path.GetDirectoryName(target) ?? throw new IOException("it is a folder");
            if (File.Exists(target)) CheckReplaceable(target);
            if (createFolder) Directory.CreateDirectory(folder);
            else if (!Directory.Exists(folder)) throw new IOException($"there is no folder {folder}");
            DeleteAbandonedFiles(folder);

            temporary = Path.Combine(folder, $"{Path.GetRandomFileName()}{TemporaryMarker}{Environment.ProcessId}{TemporaryExtension}");
            using (var stream = CreateReplacement(temporary, target))
            {
                stream.Write(bytes);
                stream.Flush(flushToDisk: true);   // Otherwise a power cut after the rename can leave an empty file.
            }
            File.Move(temporary, target, overwrite: true);
        }
        catch (Exception e) when (IsFileSystemError(e))
        {
            if (temporary != null) TryDelete(temporary);
            throw;
        }
    }

    /// <summary>Creates a folder for files that are written next. Where that is impossible, they will say why.</summary>
    public static void CreateFolder(string path)
    {
        try { Directory.CreateDirectory(path); }
        catch (Exception e) when (IsFileSystemError(e)) { }
    }

    public static bool Write(string path, string text) => Write(path, Encoding.UTF8.GetBytes(text));

    /// <summary>Returns null for a missing file. An unreadable file, or one beyond <paramref name="limit"/>, also logs an error.</summary>
    public static byte[]? Read(string path, long limit = 1 << 30) => Read<byte>(path, limit);

    /// <summary>Like <see cref="Read(string, long)"/>, for a file of raw values.</summary>
    public static T[]? Read<T>(string path, long limit = 1 << 30) where T : unmanaged
    {
        if (!Path.Exists(path)) return null;   // The first exception takes 3 ms, and the program's first start finds many files missing.
        try { return Load<T>(path, limit); }
        catch (Exception e) when (e is FileNotFoundException or DirectoryNotFoundException) { return null; }
        catch (Exception e) when (IsFileSystemError(e))
        {
            Log.Error($"{path} could not be read: {e.Message}");
            return null;
        }
    }

    /// <summary>Identifies the file's content. Returns null if there is no file.</summary>
    public static string? Checksum(string path) => Read(path) is { } bytes ? Convert.ToHexString(SHA256.HashData(bytes)) : null;

    /// <summary>Like <see cref="Read(string, long)"/>, but throws if the file is missing or unreadable.</summary>
    public static byte[] Load(string path, long limit = 1 << 30) => Load<byte>(path, limit);

    static T[] Load<T>(string path, long limit) where T : unmanaged
    {
        using var stream = Open(path);
        if (stream.Length > limit) throw new IOException($"it has {stream.Length} bytes, more than {limit}");
        var values = new T[stream.Length / Unsafe.SizeOf<T>()];
        stream.ReadExactly(MemoryMarshal.AsBytes(values.AsSpan()));
        return values;
    }

    /// <summary>Opens an ordinary file for reading. Anything else throws: a named pipe, for example, would block.</summary>
    public static FileStream Open(string path)
    {
        CheckOrdinary(path);
        return new(path, FileMode.Open, FileAccess.Read, FileShare.ReadWrite | FileShare.Delete);
    }

    // .NET does not report the type of a file.
    static unsafe void CheckOrdinary(string path)
    {
        SDL_PathInfo info;
        if (SDL3.SDL_GetPathInfo(path, &info) && info.type == SDL_PathType.SDL_PATHTYPE_OTHER)
            throw new IOException("it is a pipe or a device, not an ordinary file");
    }

    /// <summary>Renames a corrupt file to NAME.bad, so that the next save does not overwrite it. Returns false on failure.</summary>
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
        catch (Exception e) when (IsFileSystemError(e))
        {
            Log.Error($"{path} could not be set aside: {e.Message}");
            return false;
        }
    }

    /// <summary>A rename needs write access only to the folder, so the file's own protection has to be checked separately.</summary>
    static void CheckReplaceable(string path)
    {
        // The superuser can open any file, so the mode is checked as well.
        const UnixFileMode AnyWrite = UnixFileMode.UserWrite | UnixFileMode.GroupWrite | UnixFileMode.OtherWrite;
        if (!OperatingSystem.IsWindows() && (File.GetUnixFileMode(path) & AnyWrite) == 0) throw new IOException("it is write-protected");
        CheckOrdinary(path);
        File.OpenHandle(path, FileMode.Open, FileAccess.ReadWrite, FileShare.ReadWrite | FileShare.Delete).Dispose();
    }

    static FileStream CreateReplacement(string path, string original)
    {
        var options = new FileStreamOptions { Mode = FileMode.CreateNew, Access = FileAccess.Write };
        if (OperatingSystem.IsWindows() || !File.Exists(original)) return new(path, options);

        // The mode is set at creation, so that private content is never readable by others, and again to undo the umask.
        var mode = File.GetUnixFileMode(original);
        options.UnixCreateMode = mode;
        var stream = new FileStream(path, options);
        try { File.SetUnixFileMode(stream.SafeFileHandle, mode); }
        catch (Exception e) when (IsFileSystemError(e)) { }   // Some file systems, such as FAT, have no modes.
        return stream;
    }

    /// <summary>Deletes the temporary files of processes that were killed while saving.</summary>
    static void DeleteAbandonedFiles(string folder)
    {
        var options = new EnumerationOptions { AttributesToSkip = FileAttributes.None };
        foreach (var file in Directory.EnumerateFiles(folder, $"*{TemporaryMarker}*{TemporaryExtension}", options))
        {
            var start = file.LastIndexOf(TemporaryMarker, StringComparison.Ordinal) + TemporaryMarker.Length;
            if (int.TryParse(file.AsSpan(start..^TemporaryExtension.Length), out var processId) && !IsRunning(processId)) TryDelete(file);
        }
    }

    static bool IsRunning(int processId)
    {
        try
        {
            Process.GetProcessById(processId).Dispose();
            return true;
        }
        catch (ArgumentException) { return false; }
    }

    /// <summary>Deletes a file that does no harm if it has to stay.</summary>
    public static void TryDelete(string path)
    {
        try { File.Delete(path); }
        catch (Exception e) when (IsFileSystemError(e)) { }
    }

    internal static bool IsFileSystemError(Exception e) =>
        e is IOException or UnauthorizedAccessException or ArgumentException or NotSupportedException;
}
