namespace Tovix.Platform;

/// <summary>
/// Several copies of the program may share a data folder. Each holds this lock while it reads a shared file again, changes it and writes
/// it back, so that none undoes the changes of another. The operating system releases the lock of a process that was killed.
/// </summary>
public static class DataLock
{
    const int TimeoutMs = 2000;

    /// <summary>
    /// Waits for the other copies. The result releases the lock when disposed of; it is null if the lock cannot be had, for example
    /// because another copy is suspended. That must not keep the user from saving.
    /// </summary>
    public static IDisposable? Take()
    {
        var path = Path.Combine(Paths.Data, "lock");
        for (var end = Environment.TickCount64 + TimeoutMs; ; Thread.Sleep(1))
        {
            try { return new FileStream(path, FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None); }
            catch (IOException e) when (IsHeld(e) && Environment.TickCount64 < end) { }
            catch (Exception e) when (Files.IsFileSystemError(e))
            {
                Log.Warn($"{path} could not be locked: {e.Message}");
                return null;
            }
        }
    }

    // The codes for a file that is in use, of Linux, macOS and Windows.
    static bool IsHeld(IOException e) => e.HResult is 11 or 35 or unchecked((int)0x80070020);
}
