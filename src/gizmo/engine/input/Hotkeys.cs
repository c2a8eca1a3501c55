namespace Zarn;

/// <summary>What is fixed about a hotkey: whether a settings editor may offer mouse buttons for it.</summary>
public sealed class HotkeysStaticData
{
    public bool CanHaveMouseButtons { get; set; } = true;
}

/// <summary>A combination of at most one key, left-hand modifier keys and mouse buttons.</summary>
public sealed class Hotkeys(string name, HotkeysStaticData? staticData = null)
{
    static readonly Key[] availableKeys =
    [
        Key.Space, Key.Backspace, Key.Enter, Key.Tab, Key.Delete, Key.LeftBracket, Key.RightBracket,
        .. Enum.GetValues<Key>().Where(static key => key is >= Key.A and <= Key.Z),
        .. Enum.GetValues<Key>().Where(static key => key is >= Key.D0 and <= Key.D9),
        Key.None,
    ];

    readonly List<Hotkeys> potentialOverlaps = [];

    public static List<Key> AvailableKeys => [.. availableKeys];
    public static List<string> AvailableKeyNames => [.. availableKeys.Select(static key => key.ToString())];

    public string Name => name;
    public HotkeysStaticData StaticData { get; } = staticData ?? new();
    public bool IsEnabled { get; set; } = true;
    /// <summary>Keys that are not among the <see cref="AvailableKeys"/> are ignored.</summary>
    public Key Key { get; set => field = availableKeys.Contains(value) ? value : field; }
    public bool LCtrl { get; set; }
    public bool LCmd { get; set; }
    public bool LAlt { get; set; }
    public bool LShift { get; set; }
    public bool LMouseButton { get; set; }
    public bool RMouseButton { get; set; }
    public bool MMouseButton { get; set; }
    /// <summary>If no modifier is required, any held modifier blocks the hotkey.</summary>
    public bool UseStrictModifierCheck { get; set; } = true;
    /// <summary>If no mouse button is required, any held button blocks the hotkey.</summary>
    public bool UseStrictMouseCheck { get; set; }

    /// <summary>Lets each hotkey of the list suppress those that are a part of it, as Ctrl+Shift+K suppresses Ctrl+K.</summary>
    public static void EstablishPotentialOverlaps(List<Hotkeys> hotkeys)
    {
        foreach (var first in hotkeys)
            foreach (var second in hotkeys) first.AddPotentialOverlap(second);
    }

    public void AddPotentialOverlap(Hotkeys? other)
    {
        if (other != null && other != this && !ContainsPotentialOverlap(other)) potentialOverlaps.Add(other);
    }

    public bool ContainsPotentialOverlap(Hotkeys other) => potentialOverlaps.Contains(other);

    /// <summary>True if the other hotkey has the same key, and all the modifiers and mouse buttons of this one.</summary>
    public bool IsOverlappedBy(Hotkeys? other) => other != null && other != this && Key == other.Key
        && (!LAlt || other.LAlt) && (!LShift || other.LShift) && (!LCtrl || other.LCtrl)
        && (!LMouseButton || other.LMouseButton) && (!RMouseButton || other.RMouseButton) && (!MMouseButton || other.MMouseButton);

    /// <summary>True while the whole combination is held.</summary>
    public bool IsActive(bool checkForOverlaps = true) => Matches(checkForOverlaps, pressedNow: false);

    /// <summary>True if the key and the mouse buttons went down in this frame while the modifiers are held.</summary>
    public bool IsActiveInFrame(bool checkForOverlaps = true) => Matches(checkForOverlaps, pressedNow: true);

    /// <summary>The Command key is never listed or counted.</summary>
    public List<Key> GetAllUsedModifiers() => Used((LAlt, Key.LeftAlt), (LShift, Key.LeftShift), (LCtrl, Key.LeftCtrl));

    public List<MouseButton> GetAllUsedMouseButtons() =>
        Used((LMouseButton, MouseButton.Left), (RMouseButton, MouseButton.Right), (MMouseButton, MouseButton.Middle));

    public int GetNumModifiers() => GetAllUsedModifiers().Count;
    public int GetNumMouseButtons() => GetAllUsedMouseButtons().Count;
    public bool UsesModifiers(List<Key> modifiers) => modifiers.TrueForAll(GetAllUsedModifiers().Contains);
    public bool UsesMouseButtons(List<MouseButton> buttons) => buttons.TrueForAll(GetAllUsedMouseButtons().Contains);
    public bool HasNoKeys() => Key == Key.None;
    public bool HasNoModifiers() => !LCtrl && !LCmd && !LAlt && !LShift;
    public bool HasNoMouseButtons() => !LMouseButton && !RMouseButton && !MMouseButton;
    public bool IsEmpty() => HasNoKeys() && HasNoModifiers() && HasNoMouseButtons();

    public static bool IsAnyModifierKeyPressed() => ZarnInput.IsKeyPressed(Key.LeftCtrl) || ZarnInput.IsKeyPressed(Key.LeftMeta)
        || ZarnInput.IsKeyPressed(Key.LeftAlt) || ZarnInput.IsKeyPressed(Key.LeftShift);

    public static bool IsAnyMouseButtonPressed() =>
        ZarnInput.IsLeftMouseButtonPressed() || ZarnInput.IsRightMouseButtonPressed() || ZarnInput.IsMiddleMouseButtonPressed();

    bool Matches(bool checkForOverlaps, bool pressedNow)
    {
        if (!IsEnabled || IsEmpty()) return false;
        if (!HasNoKeys() && !(pressedNow ? ZarnInput.WasKeyPressedThisFrame(Key) : ZarnInput.IsKeyPressed(Key))) return false;
        if (UseStrictModifierCheck && HasNoModifiers() && IsAnyModifierHeld()) return false;
        if (UseStrictMouseCheck && HasNoMouseButtons() && IsAnyMouseButtonPressed()) return false;
        if (LacksKey(LCtrl, Key.LeftCtrl) || LacksKey(LCmd, Key.LeftMeta) || LacksKey(LAlt, Key.LeftAlt) || LacksKey(LShift, Key.LeftShift))
            return false;
        if (LacksButton(LMouseButton, MouseButton.Left) || LacksButton(RMouseButton, MouseButton.Right)
            || LacksButton(MMouseButton, MouseButton.Middle))
            return false;
        if (!checkForOverlaps) return true;
        foreach (var other in potentialOverlaps)
            if (IsOverlappedBy(other) && other.Matches(checkForOverlaps: false, pressedNow)) return false;
        return true;

        bool LacksKey(bool required, Key key) => required && !IsHeld(key);

        bool IsAnyModifierHeld() => IsHeld(Key.LeftCtrl) || IsHeld(Key.LeftMeta) || IsHeld(Key.LeftAlt) || IsHeld(Key.LeftShift);

        bool IsHeld(Key modifier) =>
            pressedNow && !HasNoKeys() ? ZarnInput.WasKeyHeldAtPress(modifier, Key) : ZarnInput.IsKeyPressed(modifier);

        bool LacksButton(bool required, MouseButton button) =>
            required && !(pressedNow ? ZarnInput.WasMouseButtonPressedThisFrame((int)button) : ZarnInput.IsMouseButtonPressed((int)button));
    }

    static List<T> Used<T>(params (bool IsUsed, T Item)[] items) => [.. items.Where(static i => i.IsUsed).Select(static i => i.Item)];
}
