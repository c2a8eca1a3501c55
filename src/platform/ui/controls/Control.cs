namespace Tovix.Platform;

/// <summary>An interactive UI element. While its component is disabled, events bubble past it.</summary>
public interface IControl
{
    /// <summary>If false, the control still consumes presses but does not react.</summary>
    bool Interactable { get; set; }

    RectNode Node { get; }

    /// <summary>The background image that receives the pointer and shows the highlight.</summary>
    Image? Face { get; }

    void DropListeners();
}

/// <inheritdoc cref="IControl"/>
public abstract class Control : Component, IControl
{
    [Template] public bool Interactable { get; set; } = true;

    public virtual Image? Face => Get<Image>();

    public RectNode Node => (RectNode)Transform;

    public abstract void DropListeners();
}
