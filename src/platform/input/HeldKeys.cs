namespace Tovix.Platform;

/// <summary>
/// The keys that an X11 input method has kept to compose a text. Most input methods show them in a window of their own, and do not tell the
/// program.
/// </summary>
static unsafe class HeldKeys
{
    const int EscapeCode = 9;
    const int BackspaceCode = 22;
    const uint ControlOrAlt = 4 | 8;

    // By the time of the press, because an event that the input method does not want is sent a second time.
    static readonly List<ulong> times = [];

    public static bool Any => times.Count > 0;

    public static void Clear() => times.Clear();

    /// <summary>Call this for each press before the input method gets it.</summary>
    public static void Press(byte* keyEvent, ulong time)
    {
        // The offsets are those of XKeyEvent.state and XKeyEvent.keycode.
        if ((*(uint*)(keyEvent + 80) & ControlOrAlt) != 0 || times.Contains(time)) return;
        switch (*(int*)(keyEvent + 84))
        {
            case EscapeCode: times.Clear(); break;
            case BackspaceCode when Any: times.RemoveAt(times.Count - 1); break;
            case BackspaceCode: break;
            default: times.Add(time); break;
        }
    }

    /// <summary>Call this for each press that the program gets.</summary>
    public static void Release(ulong time) => times.Remove(time);
}
