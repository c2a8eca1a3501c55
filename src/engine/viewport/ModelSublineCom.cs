using Tovix.Platform;
using VuVOD;

namespace Tovix3;

/// <summary>The handles that move, turn and scale the selected object.</summary>
public sealed class ModelSublineCom : ComSingleton<ModelSublineCom>
{
    Transform? targetObj;

    public void SetTarget(Transform? target, List<SublineOptMode>? lockedModes, bool updatePos) => targetObj = target;

    public bool IsTargetObj(Transform? target) => targetObj == target;
}
