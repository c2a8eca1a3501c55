using System.Numerics;
using Tovix.Platform;

namespace Tovix3.TxCamera;

/// <summary>Moves a camera of the scene to standard views, and to where it sees certain objects.</summary>
public sealed class VirtualCamera : Component
{
    const float Rest = 0.2f;            // degrees that are left to the last step
    const float FramingSeconds = 0.5f;
    const float Margin = 1.3f;

    Routine? iCameraMove;

    public ArchiveCamera archive => field ??= Get<ArchiveCamera>()!;

    static Vector3 From(ShortcutViewType view) => view switch
    {
        ShortcutViewType.FrontView => Vector3.UnitZ,
        ShortcutViewType.BackView => -Vector3.UnitZ,
        ShortcutViewType.TopView => Vector3.UnitY,
        ShortcutViewType.LeftView => -Vector3.UnitX,
        ShortcutViewType.RightView => Vector3.UnitX,
        ShortcutViewType.BottomView => -Vector3.UnitY,
        _ => Vector3.Zero,
    };

    /// <summary>As far from the orbit target as now.</summary>
    public (Vector3 position, Quaternion rotation) GetNewPosAndRotate(ShortcutViewType angleType)
    {
        var (target, from) = (archive.tPos, From(angleType));
        return (target + from * Vector3.Distance(archive.ViewTransform.Position, target), Maths.Look(-from, Vector3.UnitY));
    }

    /// <summary>The view glides there; a camera that nobody looks through is there at once.</summary>
    public void SetCameraAngle(ShortcutViewType angleType, ArchiveCamera camera)
    {
        if (camera.IsCurrent && !camera.isTargetCamera && Subject() is { } subject) camera.tPos = subject.Position;
        var (position, rotation) = GetNewPosAndRotate(angleType);
        if (!camera.IsCurrent)
        {
            (camera.ViewTransform.Position, camera.ViewTransform.Rotation) = (position, rotation);
            ModelSublineCom.Get.UpdatePivotPoint();
            return;
        }
        InputCom.Get.StopCameraOptCoroutine();
        InputCom.Get.SetCameraAngleData(rotation);
        iCameraMove?.Stop();
        iCameraMove = Start(Orbit(position, angleType == ShortcutViewType.TopView ? Vector3.UnitZ : Vector3.UnitY, rotation));
    }

    /// <summary>What is worked on: the object with the handles, or the hips of the figure that is posed.</summary>
    static Transform? Subject() => ModelSublineCom.Get.targetObj.Alive() ? ModelSublineCom.Get.targetObj
        : OptModelIkCom.Get.ikCom?.Object.Above<Humanoid>()?.Bone(HumanBone.Hips);

    IEnumerator<Wait> Orbit(Vector3 to, Vector3 up, Quaternion rotation)
    {
        var (eye, target) = (InputCom.Get.curCameraTran, archive.tPos);
        var goal = to - target;
        var axis = Vector3.Cross(eye.Position - target, goal);
        // To the opposite side there is no shortest way: round the level, or over the side from pole to pole.
        if (axis.LengthSquared() < 1e-10f) axis = Math.Abs(Maths.Normal(goal).Y) > 0.999f ? eye.Right : Vector3.UnitY;
        var from = FlipOver(Maths.Normal(eye.Position - target), Maths.Normal(goal)) ?? eye.Up;
        while (AngleTo(goal, eye.Position - target) is > Rest and var left)
        {
            eye.Position = target + Vector3.Transform(eye.Position - target, Maths.AngleAxis(Math.Min(left, 179) * 0.2f, axis));
            eye.LookAt(target, Vector3.Lerp(from, up, 0.2f));
            from = eye.Up;
            CameraCom.Get.UpdateArchiveCameraPos();   // at every step, because the turn may be interrupted
            yield return Wait.Frame;
            // The hand goes first.
            if (Input.Touches is not [{ Phase: TouchPhase.Began }, ..]) continue;
            InputCom.Get.UpdateCameraAngleData();
            yield break;
        }
        (eye.Position, eye.Rotation) = (to, rotation);
        CameraCom.Get.UpdateArchiveCameraPos();
    }

    // Between the views from the front and from the top, the picture would turn upside down on its way.
    static Vector3? FlipOver(Vector3 from, Vector3 to) =>
        from == Vector3.UnitY && to == Vector3.UnitZ ? -Vector3.UnitZ : from == Vector3.UnitZ && to == Vector3.UnitY ? Vector3.UnitZ : null;

    static float AngleTo(Vector3 a, Vector3 b) => a.LengthSquared() * b.LengthSquared() < 1e-15f ? 0 : Maths.Angle(a, b);

    /// <summary>Looks at the objects from where they fill the picture; of several heads at the one that it looks at most.</summary>
    public void UpdateCameraBoxSelect(UpdateBoxShow.Types.ShowType sType, List<Transform> list)
    {
        if (list.Count == 0) return;
        var isFace = sType == UpdateBoxShow.Types.ShowType.Face;
        var bounds = isFace ? GetNearestHead(list) : BoundsOf(list);
        if (isFace) FaceFront(bounds.Center);
        var distance = bounds.Size.Length() * Margin / MathF.Tan(TovixUtils.ToLerp(archive.cameraNode.Area, 1, 179) / 2 * Maths.Radians);
        if (archive.IsCurrent) InputCom.Get.DoLookAt(bounds.Center, distance, Done);
        else Glide(bounds.Center, distance);
    }

    static void Done()
    {
        CameraCom.Get.UpdateArchiveCameraPos();
        CameraCom.Get.SaveVirtualCamera();
    }

    void FaceFront(Vector3 face)
    {
        archive.tPos = face;
        (Transform.Position, Transform.Rotation) = GetNewPosAndRotate(ShortcutViewType.FrontView);
        if (!archive.IsCurrent) return;
        InputCom.Get.StopCameraOptCoroutine();
        archive.UpdateVirtualPosToCamera(isAnim: false);
        InputCom.Get.UpdateCameraAngleData();
    }

    Bounds BoundsOf(List<Transform> list)
    {
        var bounds = default(Bounds);
        var isFound = false;
        for (var i = 0; i < list.Count; i++)
        {
            if (list[i] == Transform) continue;
            foreach (var renderer in list[i].Object.AllBelow<Renderer>())
            {
                if (renderer.WorldBounds is not { IsEmpty: false } box) continue;
                // Only the first object takes the world's origin out of the picture.
                bounds = i == 0 && !isFound ? box : bounds.With(box);
                isFound = true;
            }
        }
        return isFound || list.Count > 1 ? bounds : Bounds.Around(list[0].Position, list[0].WorldScale * 0.1f);
    }

    void Glide(Vector3 center, float distance)
    {
        Tween.Stop(Transform);
        var (from, rotation) = (Transform.Position, Transform.Rotation);
        var to = distance == 0 ? from : center + Maths.Normal(from - center) * distance;
        var look = Maths.Look(center - from, Vector3.UnitY);
        archive.tPos = center;
        Tween.Run(Transform, FramingSeconds, t =>
        {
            (Transform.Position, Transform.Rotation) = (Vector3.Lerp(from, to, t), Quaternion.Slerp(rotation, look, t));
            ModelSublineCom.Get.UpdatePivotPoint();
        }, done: Done);
    }

    public Bounds GetNearestHead(List<Transform> list)
    {
        var (nearest, least) = (default(Bounds), float.MaxValue);
        foreach (var figure in list)
        {
            if (figure.Object.Below<FKComponet>()?.GetHeadBounds() is not { } head) continue;
            var toHead = head.Center - Transform.Position;
            var aside = (toHead - Transform.Forward * Vector3.Dot(toHead, Transform.Forward)).Length();
            if (aside < least) (nearest, least) = (head, aside);
        }
        return nearest;
    }
}
