using System.Numerics;
using Tovix.Platform;
using VuVOD;

namespace Tovix3;

/// <summary>The handles that move, turn and scale the selected object.</summary>
public sealed class ModelSublineCom : ComSingleton<ModelSublineCom>
{
    public Transform? targetObj { get; private set; }
    public SublineOptMode transformType { get; set; }
    public TransformSpace transformSpace { get; set; }

    /// <summary>A drag of the handles begins; then each of its steps, with how far it went.</summary>
    public Action<Transform>? onStartOpt;
    public Action<Transform, Vector3>? onInOpt;
    public Action<Transform?>? onEndOpt;

    /// <summary>The handles move the pivot of groups and props, not what hangs on it.</summary>
    public bool isChangeAxis { get; set; }

    public void SetTarget(Transform? target, List<SublineOptMode>? lockedModes, bool updatePos) => targetObj = target;

    /// <summary>The target was moved by somebody else: the handles go after it.</summary>
    public void UpdatePivotPoint() { }
    /// <summary>They stand there, whatever the target's own place is.</summary>
    public void UpdatePivotPoint(Vector3 point) { }

    public bool IsTargetObj(Transform? target) => targetObj == target;
}
