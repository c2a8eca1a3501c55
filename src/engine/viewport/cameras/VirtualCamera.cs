using System.Numerics;
using Tovix.Platform;

namespace Tovix3.TxCamera;

/// <summary>Moves a scene camera to the standard views, and frames objects with it.</summary>
public sealed class VirtualCamera : Component
{
    const float FinishDegrees = 0.2f;   // below this angle the turn jumps to its end
    const float FramingSeconds = 0.5f;
    const float FramedShare = 2 / 3f;   // of the picture
    const float MinLevelFront = 0.3f;

    public ArchiveCamera archive => field ??= Get<ArchiveCamera>()!;

    /// <summary>The viewpoint of a standard view, at the current distance from the orbit target.</summary>
    public (Vector3 position, Quaternion rotation) GetNewPosAndRotate(ShortcutViewType angleType)
    {
        var (position, rotation, _) = ViewFrom(AxisCube.DirectionOf(angleType), archive.View.Target);
        return (position, rotation);
    }

    /// <summary>The view of a point from another direction, at the current distance.</summary>
    Viewpoint ViewFrom(Vector3 direction, Vector3 target) =>
        new(target + direction * Vector3.Distance(archive.View.Position, target), Maths.Look(-direction, Vector3.UnitY), target);

    /// <summary>Turns the camera to a standard view. The current camera is animated; any other one is placed immediately.</summary>
    public void SetCameraAngle(ShortcutViewType angleType, ArchiveCamera camera)
    {
        if (CameraCom.Get.Keeps(camera)) return;
        OperStackCom.Get.RecordViewIfMoved(camera);
        var target = camera.View.Target;
        // The camera itself is selected while its menus are open, and cannot orbit around its own position.
        if (camera.IsCurrent && !camera.isTargetCamera && FocusTarget() is { } subject && subject != Transform) target = subject.Position;
        camera.View = ViewFrom(AxisCube.DirectionOf(angleType), target);
        OperStackCom.Get.AddCameraCommit(camera);
        if (camera.IsViewed) InputCom.Get.MovePicture(Orbit(angleType == ShortcutViewType.TopView ? Vector3.UnitZ : Vector3.UnitY));
        else ModelSublineCom.Get.UpdatePivotPoint();
    }

    /// <summary>The gizmo's target, or else the hips of the figure that is being posed.</summary>
    static Transform? FocusTarget() => ModelSublineCom.Get.targetObj.Alive() ? ModelSublineCom.Get.targetObj
        : OptModelIkCom.Get.ikCom?.Object.Above<Humanoid>()?.Bone(HumanBone.Hips);

    /// <summary>Moves the picture around the orbit target to where the view already is.</summary>
    IEnumerator<Wait> Orbit(Vector3 up)
    {
        var picture = InputCom.Get.curCameraTran;
        var (position, _, target) = archive.View;
        var goal = position - target;
        var axis = Vector3.Cross(picture.Position - target, goal);
        // Opposite directions have no unique rotation axis: orbit horizontally, or from pole to pole around the camera's right axis.
        if (axis.LengthSquared() < 1e-10f) axis = Math.Abs(Maths.Normal(goal).Y) > 0.999f ? picture.Right : Vector3.UnitY;
        var from = InitialUp(Maths.Normal(picture.Position - target), Maths.Normal(goal)) ?? picture.Up;
        while (AngleTo(goal, picture.Position - target) is > FinishDegrees and var remaining)
        {
            var turn = Maths.AngleAxis(Math.Min(remaining, 179) * 0.2f, axis);
            picture.Position = target + Vector3.Transform(picture.Position - target, turn);
            picture.LookAt(target, Vector3.Lerp(from, up, 0.2f));
            from = picture.Up;
            yield return Wait.Frame;
            if (Input.Touches is not [{ Phase: TouchPhase.Began }, ..]) continue;
            InputCom.Get.StopLookAt();
            yield break;
        }
        InputCom.Get.ShowView(archive, seconds: 0);
    }

    // The initial up vector between the front and top views. Without it the image would turn upside down on the way.
    static Vector3? InitialUp(Vector3 from, Vector3 to) =>
        from == Vector3.UnitY && to == Vector3.UnitZ ? -Vector3.UnitZ : from == Vector3.UnitZ && to == Vector3.UnitY ? Vector3.UnitZ : null;

    static float AngleTo(Vector3 a, Vector3 b) => a.LengthSquared() * b.LengthSquared() < 1e-15f ? 0 : Maths.Angle(a, b);

    /// <summary>
    /// Frames the objects: they fill most of the picture, or of what menus and panels leave free of it. When framing faces, the head
    /// nearest to the view axis is chosen.
    /// </summary>
    public void UpdateCameraBoxSelect(UpdateBoxShow.Types.ShowType sType, List<Transform> list)
    {
        var isFace = sType == UpdateBoxShow.Types.ShowType.Face;
        var bounds = isFace ? GetNearestHead(list) : BoundsOf(list);
        if (bounds.IsEmpty || CameraCom.Get.Keeps(archive)) return;
        OperStackCom.Get.RecordViewIfMoved(archive);
        if (isFace) FaceFront(bounds.Center, NearestFace(list)?.Face.Front ?? Vector3.UnitZ);
        if (archive.IsViewed) Framing.Fill(bounds, CommitMove);
        else FrameUnseen(bounds);
    }

    void CommitMove() => OperStackCom.Get.AddCameraCommit(archive);

    /// <summary>Looks at the face from its front, at eye level. A face that looks up or down is seen from the front of the scene.</summary>
    void FaceFront(Vector3 face, Vector3 front)
    {
        var level = front with { Y = 0 };
        var from = level.Length() < MinLevelFront ? Vector3.UnitZ : Maths.Normal(level);
        archive.View = ViewFrom(from, face);
        if (archive.IsViewed) InputCom.Get.ShowView(archive, seconds: 0);
    }

    /// <summary>The box around all that is visible of the objects, or else around their positions. Empty if there are no others.</summary>
    Bounds BoundsOf(List<Transform> list)
    {
        var visible = Bounds.Empty;
        var places = Bounds.Empty;
        foreach (var item in list)
        {
            if (item == Transform) continue;
            places = places.With(Bounds.Around(item.Position, item.WorldScale * 0.1f));
            foreach (var renderer in item.Object.AllBelow<Renderer>())
                if (renderer.WorldBounds is { IsEmpty: false } box) visible = visible.With(box);
        }
        return visible.IsEmpty ? places : visible;
    }

    void FrameUnseen(Bounds box)
    {
        var picture = Framing.Picture(TovixUtils.ToLerp(archive.cameraNode.Area, 1, 179), archive.cameraNode.AspectRatio);
        var goal = Framing.ViewpointFor(box, archive.Viewpoint, Framing.Scaled(picture, FramedShare));
        if (archive.IsCurrent)
        {
            archive.View = goal;   // at once, because its host may take a picture next
            CommitMove();
        }
        else
        {
            archive.tPos = box.Center;
            goal.Reach(Transform, FramingSeconds, CommitMove);
        }
    }

    public Bounds GetNearestHead(List<Transform> list) => NearestFace(list)?.Face.Box ?? Bounds.Empty;

    FKComponet? NearestFace(List<Transform> list) =>
        list.Select(static figure => figure.Object.Below<FKComponet>()).OfType<FKComponet>().MinBy(figure =>
        {
            var toHead = figure.GetHeadBounds().Center - Transform.Position;
            return (toHead - Transform.Forward * Vector3.Dot(toHead, Transform.Forward)).Length();
        });
}
