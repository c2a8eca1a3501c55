/*
 * Lets callers treat sliders and caps alike through IGizmoPart; IGizmoCap only marks the kind,
 * while IGizmoSlider adds the switch for snapping.
 */
namespace Zarn;

public interface IGizmoPart
{
    Gizmo Gizmo { get; }
    int HandleId { get; }
    Priority HoverPriority3D { get; }
    Priority HoverPriority2D { get; }
    Priority GenericHoverPriority { get; }

    void SetHoverable(bool isHoverable);
    void SetVisible(bool isVisible);
    void Render(Camera camera);
}

public interface IGizmoCap : IGizmoPart;

public interface IGizmoSlider : IGizmoPart
{
    void SetSnapEnabled(bool isEnabled);
}
