/*
 * Adds the 2D look and settings, and the hotkeys for the 2D mode and vertex snapping, to the
 * transform gizmo. The modes themselves live in the move handles, which the subclass must create
 * in CreateParts, since the updates here use them unchecked. Each update sets the modes from the
 * keys, and the base class then refreshes the parts to match.
 */
namespace Zarn;

/// <summary>A transform gizmo that has the move handles, and with them a 2D mode and vertex snapping.</summary>
public abstract class MovingGizmo<TLookAndFeel, TSettings, THotkeys, TLookAndFeel2D, TSettings2D>
    : TransformGizmo<TLookAndFeel, TSettings, THotkeys>
    where TLookAndFeel : Settings, new()
    where TSettings : Settings, new()
    where THotkeys : MoveGizmoHotkeys, new()
    where TLookAndFeel2D : Settings, new()
    where TSettings2D : Settings, new()
{
    readonly Shareable<TLookAndFeel2D> lookAndFeel2D;
    readonly Shareable<TSettings2D> settings2D;
    private protected MoveHandles move = null!;

    private protected MovingGizmo()
    {
        // Reconnect hands new values to the parts, and does nothing while there is no gizmo.
        lookAndFeel2D = new(Reconnect);
        settings2D = new(Reconnect);
    }

    public TLookAndFeel2D LookAndFeel2D => lookAndFeel2D.Value;
    public TSettings2D Settings2D => settings2D.Value;
    public TLookAndFeel2D? SharedLookAndFeel2D { get => lookAndFeel2D.Shared; set => lookAndFeel2D.Shared = value; }
    public TSettings2D? SharedSettings2D { get => settings2D.Shared; set => settings2D.Shared = value; }
    public bool UseVertSnapEnableHotkey { get; set; } = true;
    public bool Use2DModeEnableHotkey { get; set; } = true;

    /// <summary>Ignored during a drag and while vertex snapping is on.</summary>
    public void Set2DModeEnabled(bool enabled)
    {
        move.Set2DModeEnabled(enabled);
        RefreshParts();
    }

    public sealed override void OnGizmoDragUpdate(int handleId) => move.OnDragUpdate();

    private protected sealed override void UpdateModes()
    {
        // The mode lasts as long as the key is held. A mode set through Set2DModeEnabled is
        // overwritten at the next update unless this hotkey is turned off.
        if (Use2DModeEnableHotkey) move.Set2DModeEnabled(Hotkeys.Enable2DMode.IsActive());
        if (UseVertSnapEnableHotkey) move.HoldVertexSnap(Hotkeys.EnableVertexSnapping.IsActive());
        move.FollowSnapPivot();
    }
}
