using VuVOD;

namespace Tovix3;

/// <summary>Is told whenever the boxes around the selected objects should be drawn anew. The view shows none.</summary>
public sealed class BoundBoxCom : ComSingleton<BoundBoxCom>
{
    /// <summary>The selection has changed.</summary>
    public void InitBoundBoxShow(IReadOnlyList<object> selection) { }

    /// <summary>The selected objects moved.</summary>
    public void DrawTargetBounds() { }

    public void ResetBoundBoxShow() { }
}
