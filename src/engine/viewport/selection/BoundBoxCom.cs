using VuVOD;

namespace Tovix3;

/// <summary>Placeholder: receives notifications for the selection's bounding boxes, but draws nothing.</summary>
public sealed class BoundBoxCom : ComSingleton<BoundBoxCom>
{
    /// <summary>Called when the selection has changed.</summary>
    public void InitBoundBoxShow(IReadOnlyList<object> selection) { }

    /// <summary>Called when the selected objects have moved.</summary>
    public void DrawTargetBounds() { }

    public void ResetBoundBoxShow() { }
}
