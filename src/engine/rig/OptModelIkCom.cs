using Tovix.Platform;
using VuVOD;

namespace Tovix3;

/// <summary>Bones and handles of the selected figure.</summary>
public sealed class OptModelIkCom : ComSingleton<OptModelIkCom>
{
    /// <summary>The rig of the figure that is posed.</summary>
    public IKComponent? ikCom { get; private set; }

    /// <summary>The figure whose bones can be taken; null: none.</summary>
    public void SetTarget(Transform? figure) { }

    public void ClearCurSelectBone() { }
}
