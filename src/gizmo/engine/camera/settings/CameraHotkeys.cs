/*
 * Holds the default bindings for flying, panning, looking around and orbiting. WithRightButton
 * builds the flying and look-around ones, so that they all combine with the right mouse button in
 * the same way.
 */
namespace Zarn;

public sealed class CameraHotkeys : Settings
{
    public Hotkeys MoveForward { get; } = WithRightButton("Move forward", Key.W);
    public Hotkeys MoveBack { get; } = WithRightButton("Move back", Key.S);
    public Hotkeys StrafeLeft { get; } = WithRightButton("Strafe left", Key.A);
    public Hotkeys StrafeRight { get; } = WithRightButton("Strafe right", Key.D);
    public Hotkeys MoveUp { get; } = WithRightButton("Move up", Key.E);
    public Hotkeys MoveDown { get; } = WithRightButton("Move down", Key.Q);
    public Hotkeys Pan { get; } = new("Pan") { MMouseButton = true, UseStrictModifierCheck = false };
    public Hotkeys LookAround { get; } = WithRightButton("Look around", Key.None);
    /// <summary>
    /// Shares the right button with LookAround, and only Left Alt tells the two apart.
    /// </summary>
    public Hotkeys Orbit { get; } = new("Orbit") { LAlt = true, RMouseButton = true, UseStrictModifierCheck = false };

    static Hotkeys WithRightButton(string name, Key key) => new(name) { Key = key, RMouseButton = true, UseStrictModifierCheck = false };
}
