using System.Numerics;
using RuruzAdi;
using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// Lets an object follow the view, which is how lights are aimed and shots are composed. It is not parented to the camera, so it keeps its
/// place in the hierarchy. Each movement of the view is an undo step.
/// </summary>
sealed class Alignment
{
    readonly Transform body;   // the part that follows: of a target camera, not the node
    readonly Transform? aim;   // the point that a target camera looks at, which follows at the same distance
    readonly float aimMetres;
    Motion[] motions = [];
    Viewpoint last;

    public Alignment(ArchiveBase node)
    {
        Node = node;
        body = (node as ArchiveCamera)?.ViewTransform ?? node.Transform;
        if (node is not ArchiveCamera { HasTarget: true, targetTran: { } target }) return;
        aim = target;
        aimMetres = Vector3.Distance(body.Position, target.Position);
        IsAimFixed = target.Get<ArchiveBase>()!.IsLocked || ConstraintCom.Get.Prevents(SublineOptMode.Move, target);
    }

    public ArchiveBase Node { get; }

    public bool IsAlive => body.Alive();

    /// <summary>Whether a target camera can be moved, but not the point that it looks at.</summary>
    public bool IsAimFixed { get; }

    /// <summary>Why the object cannot be moved, and the view has to stay. Null if it can.</summary>
    public string? Hold => IsAlive ? Node.HoldOf(body) : null;

    /// <summary>Puts the view where the object is.</summary>
    public void Begin()
    {
        CameraCom.Get.AlignViewToTran(body.Rotation, body.Position);
        if (Node is ArchiveCamera camera)
        {
            // Shots are composed by orbiting what the camera looks at, and lights are aimed by turning on the spot.
            CameraCom.Get.targetPos = camera.tPos;
            InputCom.Get.fps = false;
            ShowLens();
        }
        last = CameraCom.Get.Picture;
        if (IsAimFixed) EventManager.Tips($"{Node.Object.Name} 的目标无法移动，画面始终朝向它");
    }

    /// <summary>Call this when undo may have moved the object.</summary>
    public void Return()
    {
        if (!IsAlive) return;
        CameraCom.Get.View = CameraCom.Get.View with { Position = body.Position, Rotation = body.Rotation };
        CameraCom.Get.ShowView();
        CameraCom.Get.SaveVirtualCamera();
        last = CameraCom.Get.Picture;
        ShowLens();
    }

    /// <summary>What is composed through another camera has to be what that will see.</summary>
    public void ShowLens() => (Node as ArchiveCamera)?.SetUp(InputCom.Get.optCamera);

    /// <summary>Call once per frame.</summary>
    public void Follow()
    {
        var view = CameraCom.Get.Picture;
        if (view != last && motions.Length == 0)
            motions = aim == null || IsAimFixed ? [OperStackCom.Get.BeginMotion(Node)]
                : [OperStackCom.Get.BeginMotion(Node), OperStackCom.Get.BeginMotion(aim.Get<ArchiveBase>()!)];
        if (motions.Length > 0) Move(view);
        if (view == last && !Input.IsPointerDown) Rest();
        last = view;
    }

    void Move(Viewpoint view)
    {
        if (Hold != null) return;
        body.Position = view.Position;
        if (aim == null) (Node as ArchiveCamera)?.tPos = view.Target;
        if (IsAimFixed || !aim.Alive()) body.Rotation = view.Rotation;
        else aim.Position = view.Position + Vector3.Transform(Vector3.UnitZ, view.Rotation) * aimMetres;
    }

    void Rest()
    {
        foreach (var motion in motions) motion.End();
        motions = [];
    }

    /// <summary>Leaves the object where it has been aimed.</summary>
    public void End()
    {
        if (IsAlive) Follow();
        Rest();
    }
}
