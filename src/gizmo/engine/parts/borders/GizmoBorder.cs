/*
 * Frames a plane slider with one controller for each border form, of which at most the one picked
 * by BorderType is shown. Refresh settles which shapes are visible and sets the hover tolerances,
 * UpdateTransforms fits the picked form to the slider's shape, and Render draws it. Since the
 * controllers read the slider's shape, that shape has to be up to date before UpdateTransforms
 * runs.
 */
namespace Zarn;

/// <summary>The frame of one form of a plane slider. Its shapes are on the slider's handle, so hovering it hovers the slider.</summary>
public abstract class GizmoBorder
{
    private protected GizmoBorder(GizmoPlaneSlider slider, params IGizmoPartController[] controllers)
    {
        Slider = slider;
        Controllers = controllers;
    }

    public bool IsVisible { get; private set => Settings.Set(ref field, value); } = true;
    public bool IsHoverable { get; private set; } = true;

    private protected GizmoPlaneSlider Slider { get; }
    /// <summary>
    /// BorderType is an index into this array, so the order of the controllers must match its
    /// values. The init accessor lets a derived constructor fill the array itself, as a controller
    /// that takes the border can't be created in the arguments to the base constructor.
    /// </summary>
    private protected IGizmoPartController[] Controllers { get; init; }
    private protected IGizmoPartController Controller => Controllers[BorderType];
    /// <summary>
    /// Look2D and Look3D are casts that throw for a slider of the other dimension, so check the
    /// slider's type first, as Color does.
    /// </summary>
    private protected GizmoPlaneSlider2DLookAndFeel Look2D => (GizmoPlaneSlider2DLookAndFeel)Slider.LookAndFeel;
    private protected GizmoPlaneSlider3DLookAndFeel Look3D => (GizmoPlaneSlider3DLookAndFeel)Slider.LookAndFeel;

    /// <summary>The index of the controller that the slider's look and feel asks for.</summary>
    private protected abstract int BorderType { get; }

    private protected Vector4 Color => Slider is GizmoPlaneSlider2D
        ? Slider.IsHovered ? Look2D.HoveredBorderColor : Look2D.BorderColor
        : Slider.IsHovered ? Look3D.HoveredBorderColor : Look3D.BorderColor;

    /// <summary>
    /// Only the border that the slider uses at present can show; another one stays hidden even
    /// while its IsVisible is true.
    /// </summary>
    bool IsShown => IsVisible && Slider.Border == this;

    public float GetZoomFactor(Camera camera) => Slider.GetZoomFactor(camera);

    public void SetVisible(bool isVisible)
    {
        IsVisible = isVisible;
        Refresh();
        // Only the picked controller is kept fitted, so a border that has just become visible may
        // still have an old place and size.
        UpdateTransforms(Slider.Gizmo.GetWorkCamera());
    }

    public void SetHoverable(bool isHoverable)
    {
        IsHoverable = isHoverable;
        // Goes to all controllers, not just the picked one, so that the setting still holds when
        // the look and feel changes the form.
        foreach (var controller in Controllers) controller.SetHoverable(isHoverable);
    }

    public void Render(Camera camera)
    {
        if (IsShown) Draw(camera);
    }

    internal void Refresh()
    {
        // Visits every controller, so that the form shown before is hidden once BorderType picks
        // another.
        foreach (var controller in Controllers) controller.UpdateHandles(IsShown && controller == Controller);
        Controller.UpdateEpsilons(GetZoomFactor(Slider.Gizmo.GetWorkCamera()));
    }

    /// <summary>Follows the slider's shape after it has changed.</summary>
    internal void UpdateTransforms(Camera camera) => Controller.UpdateTransforms(GetZoomFactor(camera));

    private protected virtual void Draw(Camera camera)
    {
        GizmoPaint.UseLines(Color);
        Controller.Render(camera, asWire: true);
    }
}
