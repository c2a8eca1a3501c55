using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using VuVOD;

namespace Tovix3;

// Aligning the view to an object: the object then follows the view, which is how lights are aimed.
public sealed partial class CameraCom
{
    /// <param name="Mode">Undo ends it, because the object would go on following the view.</param>
    /// <param name="Target">The part of the object that follows the view: the body of a target camera.</param>
    /// <param name="Aim">The point that a target camera looks at, which follows at the same distance.</param>
    sealed record Alignment(TemporaryMode Mode, Transform? Target = null, Transform? Aim = null, float AimMetres = 0)
    {
        public Motion[] Motions { get; init; } = [];
        public bool IsAimFixed { get; init; }
    }

    Alignment? alignment;

    public bool IsAlignViewing => alignment is { Target: not null };

    /// <summary>Whether the view always looks at its target, because what moves with it does.</summary>
    internal bool LooksAtTarget => alignment is { IsAimFixed: true } || !IsOnDetour && Viewed is { isTargetCamera: true };

    /// <summary>Why the view has to stay: what moves with it cannot be moved. Null if the view is free.</summary>
    string? ViewHold => alignment is { Target: { } target } && target.Alive() ? HoldOf(target)
        : LayerCom.Get.IsViewModeCamera ? Current?.Hold : null;

    static string? HoldOf(Transform part) => part.Object.Above<ArchiveBase>()?.HoldOf(part);

    /// <summary>Whether the view has to stay. The user is then told why.</summary>
    internal bool KeepsView() => Current is { } camera && Keeps(camera);

    /// <summary>Whether a camera has to stay where it is. The user is then told why.</summary>
    internal bool Keeps(ArchiveCamera camera)
    {
        if ((camera.IsCurrent ? ViewHold : camera.Hold) is not { } hold) return false;
        Log.Warn(hold);
        EventManager.Tips(hold);
        return true;
    }

    void OnAlignViewToSelected(AlignViewToSelected request)
    {
        EndAlignViewToSelected();
        if (request.IsBegin) BeginAlignViewToSelected(request.Index);
    }

    void BeginAlignViewToSelected(int index)
    {
        if (Viewed is not { } camera) return;
        var node = ArchiveCom.Get.GetGoEntityByIndex(index)?.Get<ArchiveBase>();
        alignment = new(new(EndAlignView));
        if (node == camera) return;
        BeginDetour();
        if (node == null) return;
        var target = (node as ArchiveCamera)?.ViewTransform ?? node.Transform;
        var aim = node is ArchiveCamera { HasTarget: true } other ? other.targetTran!.Get<ArchiveBase>()! : null;
        var isAimFixed = aim != null && (aim.IsLocked || ConstraintCom.Get.Prevents(SublineOptMode.Move, aim.Transform));
        alignment = alignment with
        {
            Target = target,
            Aim = aim?.Transform,
            AimMetres = aim == null ? 0 : Vector3.Distance(target.Position, aim.Transform.Position),
            IsAimFixed = isAimFixed,
            Motions = aim == null || isAimFixed
                ? [OperStackCom.Get.BeginMotion(node)]
                : [OperStackCom.Get.BeginMotion(node), OperStackCom.Get.BeginMotion(aim)],
        };
        AlignViewToTran(target.Rotation, target.Position);
        if (isAimFixed)
        {
            targetPos = aim!.Transform.Position;
            InputCom.Get.fps = false;
            EventManager.Tips($"{node.Object.Name} 的目标无法移动，画面始终朝向它");
        }
        SaveVirtualCamera();
        Start(FollowViewEachFrame(alignment));
    }

    // The object is not parented to the camera, so it keeps its place in the hierarchy.
    IEnumerator<Wait> FollowViewEachFrame(Alignment followed)
    {
        while (alignment == followed && followed.Target.Alive())
        {
            MoveToView(followed);
            yield return Wait.Frame;
        }
    }

    static void MoveToView(Alignment followed)
    {
        var target = followed.Target!;
        if (HoldOf(target) != null) return;
        var view = InputCom.Get.curCameraTran;
        target.Position = view.Position;
        if (!followed.IsAimFixed && followed.Aim.Alive()) followed.Aim.Position = view.Position + view.Forward * followed.AimMetres;
        else target.Rotation = view.Rotation;
    }

    /// <summary>Ends what has borrowed the view. Call this before another one is shown, or it counts as the work of the user.</summary>
    internal void LeaveView()
    {
        EndAlignViewToSelected();
        Closeup.End();
        EndDetour();
    }

    /// <summary>Leaves the object at its new position and restores the viewpoint. Both are one undo step.</summary>
    void EndAlignViewToSelected()
    {
        if (alignment is not { } ended) return;
        alignment = null;
        ended.Mode.Dispose();
        if (ended.Target.Alive())
        {
            MoveToView(ended);
            if (ended.Target.Object.Above<GoEntity>() is { } entity) Select(entity);
        }
        InputCom.Get.fps = false;
        EndDetour();
        foreach (var motion in ended.Motions) motion.End();
        EventManager.Post(UIEvent.MAIN_UI_LOCK_MENU, false);   // the user need not have ended this with the menu's button
    }

    // The movement of the object is a step that undo can take back as usual.
    bool EndAlignView()
    {
        EndAlignViewToSelected();
        return false;
    }

    /// <summary>Moves the current camera to a viewpoint, in walk mode and with nothing selected.</summary>
    public void AlignViewToTran(Quaternion rotation, Vector3 position)
    {
        View = Viewpoint.Looking(position, rotation, metres: 0.1f);
        ShowView();
        InputCom.Get.fps = true;
        InputCom.Get.UnSelectTargetObject();
    }
}
