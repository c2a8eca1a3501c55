using Tovix.Platform;

namespace RuruzAdi;

/// <summary>What the older views ask of the system: access to the user's pictures, and short notices.</summary>
public static class PlatformManager
{
    /// <summary>Whether files can be written to the user's pictures folder, which is created if it is missing.</summary>
    public static bool SDKCheckStorage()
    {
        try
        {
            // Only an attempt tells: the mode of a folder says nothing about access lists or a read-only disk.
            var probe = Path.Combine(Directory.CreateDirectory(Paths.Pictures).FullName, Path.GetRandomFileName());
            File.OpenHandle(probe, FileMode.CreateNew, FileAccess.Write, options: FileOptions.DeleteOnClose).Dispose();
            return true;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { return false; }
    }

    /// <summary>Shows the message as a tip. Tips have no title, so that is only logged.</summary>
    public static void ShowToast(string title, string message)
    {
        Log.Info($"{title}: {message}");
        EventManager.Tips(message);
    }
}
