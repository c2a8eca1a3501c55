/*
 * Holds what is hovered; Reset returns every value to its default, so HandleId becomes 0 and
 * HandleDimension None.
 */
namespace Zarn;

public record struct GizmoHoverInfo(bool IsHovered, int HandleId, GizmoDimension HandleDimension, Vector3 HoverPoint)
{
    public void Reset() => this = default;
}
