/*
 * Holds the default keys for raising, lowering and snapping the scene grid, which ZarnSceneGrid
 * polls.
 */
namespace Zarn;

public sealed class SceneGridHotkeys : Settings
{
    public Hotkeys GridUp { get; } = new("Grid up") { Key = Key.RightBracket };
    public Hotkeys GridDown { get; } = new("Grid down") { Key = Key.LeftBracket };
    public Hotkeys SnapToCursorPickPoint { get; } = new("Snap to cursor pick point") { LAlt = true };
}
