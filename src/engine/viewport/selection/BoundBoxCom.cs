using VuVOD;

namespace Tovix3;

/// <summary>
/// Is notified whenever the selection's bounds change. It does nothing by design: the viewport marks a selection with the gizmo and a
/// highlight instead of boxes.
/// </summary>
public sealed class BoundBoxCom : ComSingleton<BoundBoxCom>
{
    /// <summary>Called when the selection has changed.</summary>
    public void InitBoundBoxShow(IReadOnlyList<object> selection) { }

    /// <summary>Called when the selected objects have moved.</summary>
    public void DrawTargetBounds() { }

    public void ResetBoundBoxShow() { }
}
