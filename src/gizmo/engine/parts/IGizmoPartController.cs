namespace Zarn;

/// <summary>One form of a part or of a border: it owns the shapes of that form and fits them to their owner.</summary>
interface IGizmoPartController
{
    /// <summary>The form's 2D or 3D shape; of several, the first.</summary>
    object Shape { get; }

    void UpdateHandles(bool isVisible);
    void UpdateEpsilons(float zoom);
    void UpdateTransforms(float zoom);
    void SetHoverable(bool isHoverable);

    /// <summary>Draws the shapes with the material in use.</summary>
    void Render(Camera camera, bool asWire);
}
