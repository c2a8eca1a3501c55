using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using VuVOD;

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
    readonly List<ArchiveBase> moved;
    List<Motion> motions = [];
    Viewpoint last;

    public Alignment(ArchiveBase node)
    {
        moved = [node];
        body = (node as ArchiveCamera)?.ViewTransform ?? node.Transform;
        if (node is not ArchiveCamera { HasTarget: true, targetTran: { } target }) return;
        var locator = target.Get<ArchiveBase>()!;
        IsAimFixed = locator.IsLocked || ConstraintCom.Get.Prevents(SublineOptMode.Move, target);
        if (IsAimFixed) return;
        moved.Add(locator);
        aim = target;
        aimMetres = Vector3.Distance(body.Position, target.Position);
    }

    ArchiveBase Node => moved[0];

    public bool IsAlive => body.Alive();

    /// <summary>Whether a target camera can be moved, but not the point that it looks at.</summary>
    public bool IsAimFixed { get; }

    /// <summary>Why the object cannot be moved, and the view has to stay. Null if it can.</summary>
    public string? Hold => IsAlive ? Node.HoldOf(body) : null;

    public void Begin()
    {
        CameraCom.Get.AlignViewToTran(body.Rotation, body.Position);
        if (Node is ArchiveCamera camera)
        {
            // Shots are composed by orbiting what the camera looks at, and lights are aimed by turning on the spot.
            CameraCom.Get.View = CameraCom.Get.View with { Target = camera.tPos };
            InputCom.Get.fps = false;
        }
        if (IsAimFixed) EventManager.Tips($"{Node.Object.Name} 的目标无法移动，画面始终朝向它");
        MoveViewHere();
    }

    /// <summary>Puts the view where the object is. Call this when undo may have moved that.</summary>
    public void MoveViewHere()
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
        if (view != last && motions.Count == 0) motions = moved.ConvertAll(static node => OperStackCom.Get.BeginMotion(node));
        if (motions.Count > 0 && Hold == null) Move(view);
        if (view == last && !Input.IsPointerDown) Rest();
        last = view;
    }

    void Move(Viewpoint view)
    {
        body.Position = view.Position;
        body.Rotation = view.Rotation;
        if (aim.Alive()) aim.Position = Viewpoint.Looking(view.Position, view.Rotation, aimMetres).Target;
        else (Node as ArchiveCamera)?.tPos = view.Target;
    }

    void Rest()
    {
        foreach (var motion in motions) motion.End();
        motions = [];
    }

    /// <summary>Leaves the object where it has been aimed, and selects it.</summary>
    public void End()
    {
        if (IsAlive) Follow();
        Rest();
        if (IsAlive && Node.Get<GoEntity>() is { } entity) InputCom.Get.SelectTargetObject(entity, startOpt: true, isSendSelectEvt: true);
    }
}
