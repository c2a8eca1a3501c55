namespace Tovix.Platform;

/// <summary>Something that people press. Switched off it is as if absent, and events climb past it.</summary>
public interface IControl
{
    /// <summary>Off: takes the press and does nothing.</summary>
    bool Interactable { get; set; }

    RectNode Node { get; }

    /// <summary>The area that answers to the pointer.</summary>
    Image? Face { get; }

    void DropListeners();
}

/// <inheritdoc cref="IControl"/>
public abstract class Control : Component, IControl
{
    [Template] public bool Interactable { get; set; } = true;

    public Image? Face => Get<Image>();

    public RectNode Node => (RectNode)Transform;

    public abstract void DropListeners();
}
