using System.Numerics;
using RuruzAdi;
using Tovix.Platform;

namespace Tovix3;

// Orbits, pans, rolls and zooms the working camera around its orbit target.
public sealed partial class InputCom
{
    internal const float lookAtTime = 0.5f;   // seconds
    const float smoothTime = 0.1f;   // seconds
    const float stopVelocity = 0.001f;   // degrees
    const float zoomScaleFps = 0.01f;
    const float moveScaleInFps = 10;
    const float touchEnableAngle = 15;   // dead zone of the two-finger twist, in degrees
    const float WalkDistance = 0.1f;   // metres; zooming in further pushes the target ahead
    /// <summary>How far the eye stays above the floor, in metres. Only a stored or standard view takes it below.</summary>
    internal const float FloorClearance = 0.05f;

    const float DefaultMoveScale = 0.00025f;
    const float DefaultRotateSpeedX = 0.12f;

    // Speeds per pixel of a finger: a fraction of the target distance for zoom and pan, degrees for orbit and roll.
    float zoomScale = 0.0025f;
    float moveScale = DefaultMoveScale;
    float rotateSpeedX = DefaultRotateSpeedX;
    float rotateSpeedY = 0.14f;
    float rotationZScale = 0.2f;

    // Yaw, pitch and roll of the orbit. Angles read back from the camera would flip at the poles.
    float eulerAngles_x;
    float eulerAngles_y;
    float eulerAngles_z;
    bool end;
    Routine? cameraOptCor;
    Routine? zoomCor;
    float zoomGoal;   // pixels, accumulated since the zoom began
    Quaternion defaultAngle = Quaternion.Identity;
    Transform? moving;   // the picture while it moves by itself to where the view is

    /// <summary>Walk mode: the camera has reached its orbit target, and zooming in pushes the target ahead.</summary>
    public bool fps { get; set; }

    float targetDis => Vector3.Distance(CameraCom.Get.targetPos, curCameraTran.Position);

    // The mouse multiplies those speeds. At the default settings a drag across the window is one full turn, the scene follows the
    // pointer at the depth of the target, and a wheel notch changes the distance by about a fifth, or walks a third of a metre.
    float OrbitGain => isMouse ? 360 / Screen.Size.X / DefaultRotateSpeedX : 1;
    float PanGain => isMouse ? 2 * MathF.Tan(optCamera.FieldOfView / 2 * Maths.Radians) / optCamera.SizePx.Y / DefaultMoveScale : 1;
    float PinchGain => !isMouse ? 1 : fps ? 8 : 2;

    static bool IsTargetCamera => CameraCom.Get.LooksAtTarget;
    static bool CanRoll => !CameraCom.Get.IsAlignViewing && !IsTargetCamera
        && CameraCom.Get.GetCurVCameraNode() is not { CanLateralTilt: false };

    static bool IsModifierHeld => Input.Held(Key.LeftShift) || Input.Held(Key.LeftAlt) || Input.Held(Key.Space);

    void CameraOnOneTouchBegin()
    {
        if (curCtrlLayer == CtrlLayer.Subline) return;
        CameraCom.Get.SaveVirtualCamera();
        if (ObjSelectCom.Get.selectMode == SetSelectionMode.Types.SelectionMode.Lasso) ObjSelectCom.Get.OnLassoStart();
        else if (IsModifierHeld) end = true;
        else OnCameraRotationOneTouchBegin();
    }

    void OnCameraRotationOneTouchBegin()
    {
        if (isGrabObj || CameraCom.Get.KeepsView()) return;
        cameraOptCor?.Stop();
        StopLookAt();
        cameraOptCor = Start(Orbit());
    }

    void CameraOnOneTouchMove(Vector2 delta)
    {
        if (curCtrlLayer == CtrlLayer.Subline) return;
        if (ObjSelectCom.Get.startLasso)
        {
            ObjSelectCom.Get.OnLassoing();
            return;
        }
        if (IsModifierHeld) end = true;
        if (Input.Held(Key.LeftShift)) Roll(-delta.Y * rotationZScale);
        else if (Input.Held(Key.LeftAlt)) DoMove(new(delta, 0));
        else if (Input.Held(Key.Space)) doZoom(delta.Y);
        CameraCom.Get.UpdateArchiveCameraPos();
    }

    void CameraOnOneTouchEnd()
    {
        if (curCtrlLayer == CtrlLayer.Subline) return;
        if (ObjSelectCom.Get.startLasso)
        {
            ObjSelectCom.Get.OnLassoEnd();
            return;
        }
        CameraCom.Get.UpdateArchiveCameraPos();
        if (end) CameraCom.Get.SaveVirtualCamera();   // an orbit is recorded when it has coasted to a stop
        end = true;
    }

    /// <summary>Follows the drag with smoothing, and coasts to a stop after the release.</summary>
    IEnumerator<Wait> Orbit()
    {
        end = false;
        float speedX = 0;
        float speedY = 0;
        float goalX = eulerAngles_x;
        float goalY = eulerAngles_y;
        while (true)
        {
            if (!end)
            {
                goalX += touchDelta.X * rotateSpeedX * OrbitGain;
                goalY -= touchDelta.Y * rotateSpeedY * OrbitGain;
            }
            eulerAngles_x = SmoothDamp(eulerAngles_x, goalX, ref speedX, frameSeconds);
            var pitch = SmoothDamp(eulerAngles_y, goalY, ref speedY, frameSeconds);
            if (!OrbitTo(pitch))
            {
                goalY = eulerAngles_y;
                speedY = 0;
            }
            CameraCom.Get.UpdateArchiveCameraPos();   // the view keeps coasting after the last pointer event
            if (end && Math.Abs(goalX - eulerAngles_x) < stopVelocity && Math.Abs(goalY - eulerAngles_y) < stopVelocity) break;
            yield return Wait.Frame;
        }
        CameraCom.Get.SaveVirtualCamera();
    }

    /// <summary>Turns the view to the orbit angles and a pitch, or as far as the floor permits. Returns whether it got there.</summary>
    bool OrbitTo(float pitch)
    {
        var camera = curCameraTran;
        var target = CameraCom.Get.targetPos;
        // The target keeps its position on screen. Centring it would make the view jump after an interrupted look-at.
        var targetInView = Vector3.Transform(target - camera.Position, Quaternion.Inverse(camera.Rotation));
        Quaternion RotationAt(float pitch) => Maths.FromEuler(new(pitch, eulerAngles_x, eulerAngles_z));
        Vector3 EyeAt(float pitch) => target - Vector3.Transform(targetInView, RotationAt(pitch));

        var isStopped = !IsBelowFloor(camera.Position) && IsBelowFloor(EyeAt(pitch));
        var tooLow = pitch;
        if (isStopped) pitch = eulerAngles_y;
        for (var i = 0; isStopped && i < 12; i++)
        {
            var middle = (pitch + tooLow) / 2;
            if (EyeAt(middle).Y < FloorClearance) tooLow = middle;
            else pitch = middle;
        }
        eulerAngles_y = pitch;
        camera.Position = EyeAt(pitch);
        camera.Rotation = RotationAt(pitch);
        return !isStopped;
    }

    static float SmoothDamp(float value, float goal, ref float speed, float seconds)
    {
        if (seconds <= 0) return value;
        const float Omega = 2 / smoothTime;
        var x = Omega * seconds;
        var decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
        var change = value - goal;
        var step = (speed + Omega * change) * seconds;
        speed = (speed - Omega * step) * decay;
        var result = goal + (change + step) * decay;
        if (goal - value > 0 != result > goal) return result;
        speed = 0;
        return goal;
    }

    void CameraOnTwoTouchBegin()
    {
        cameraOptCor?.Stop();
        EndGrab();
        StopLookAt();
        defaultAngle = Quaternion.Identity;
    }

    void CameraOnTwoTouchMove(Vector2 move, float pinch, Quaternion twist)
    {
        zoomGoal += pinch * PinchGain;
        if (pinch != 0 && zoomCor is not { Ended: false }) zoomCor = Start(SmoothZoom());
        DoMove(new(move, 0));
        DoRotationZ(twist);
        CameraCom.Get.UpdateArchiveCameraPos();
    }

    // The mouse wheel moves in notches, so without smoothing the view would jump at each one.
    IEnumerator<Wait> SmoothZoom()
    {
        float done = 0;
        float speed = 0;
        while (Math.Abs(zoomGoal - done) > 0.1f)
        {
            var next = SmoothDamp(done, zoomGoal, ref speed, frameSeconds);
            doZoom(next - done);
            done = next;
            CameraCom.Get.UpdateArchiveCameraPos();
            yield return Wait.Frame;
        }
        zoomGoal = 0;
    }

    void doZoom(float pixels)
    {
        var camera = curCameraTran;
        var distance = targetDis;
        var direction = Maths.Normal(CameraCom.Get.targetPos - camera.Position);
        if (direction == Vector3.Zero) direction = camera.Forward;
        // Limit the step so that a long frame cannot carry the camera past the target.
        var fraction = Math.Min(pixels * (fps ? zoomScaleFps : zoomScale), 0.9f);
        var step = direction * fraction * (distance == 0 ? WalkDistance : distance);
        if (!Maths.IsFinite(camera.Position + step)) return;
        var isSinking = !IsBelowFloor(camera.Position) && IsBelowFloor(camera.Position + step);
        if (isSinking && pixels < 0) SlideAlongFloor(camera, camera.Position + step);
        else camera.Position += step;
        // An object that follows the view is moved by walking, also backwards.
        fps = pixels > 0 ? targetDis <= WalkDistance : CameraCom.Get.IsAlignViewing && distance < WalkDistance * 1.01f;
        if (fps) CameraCom.Get.targetPos += step;
    }

    // A millimetre is left to rounding, or an eye that the floor has stopped could go on.
    internal static bool IsBelowFloor(Vector3 eye) => eye.Y < FloorClearance - 0.001f;

    /// <summary>
    /// Zooming out from a low viewpoint would take the eye through the floor. It stays above, and the target keeps its place in the
    /// picture.
    /// </summary>
    void SlideAlongFloor(Transform camera, Vector3 goal)
    {
        var before = ElevationOfTarget(camera);
        camera.Position = goal with { Y = FloorClearance };
        eulerAngles_y += before - ElevationOfTarget(camera);
        camera.Rotation = Maths.FromEuler(new(eulerAngles_y, eulerAngles_x, eulerAngles_z));
    }

    static float ElevationOfTarget(Transform camera)
    {
        var offset = CameraCom.Get.targetPos - camera.Position;
        return MathF.Atan2(offset.Y, new Vector2(offset.X, offset.Z).Length()) * Maths.Degrees;
    }

    void DoMove(Vector3 pixels)
    {
        if (IsTargetCamera) return;
        var direction = Vector3.TransformNormal(pixels, curCameraTran.LocalToWorld);
        var step = direction * moveScale * (fps ? moveScaleInFps : targetDis * PanGain);
        var height = curCameraTran.Position.Y;
        if (!IsBelowFloor(curCameraTran.Position)) step.Y = Math.Min(step.Y, Math.Max(height - FloorClearance, 0));
        curCameraTran.Position -= step;
        CameraCom.Get.targetPos -= step;
    }

    void DoRotationZ(Quaternion twist)
    {
        if (!CanRoll) return;
        if (Maths.Angle(defaultAngle, Quaternion.Identity) < touchEnableAngle) defaultAngle *= twist;
        if (Maths.Angle(defaultAngle, Quaternion.Identity) >= touchEnableAngle)
            Roll(-Maths.SignedDegrees(2 * MathF.Atan2(twist.Z, twist.W) * Maths.Degrees));
    }

    // The roll angle is accumulated, not read back: past a pole the camera reports a different set of Euler angles.
    void Roll(float degrees)
    {
        if (!CanRoll) return;
        curCameraTran.Turn(Vector3.UnitZ, degrees);
        eulerAngles_z += degrees;
    }

    void CameraOnDoubleClick(Vector3 position)
    {
        var layers = ObjSelectCom.Get.ClickLayers(optCamera);
        if (!PointerPick.Nearest(optCamera, position.AsVector2(), isMouse, layers, out var hit)) return;
        var isActor = hit.Object.Above<ArchiveBase>() is { nodeType: NodeType.Actor };
        DoLookAt(hit.Point, isActor && hit.Distance <= 3 ? 0 : 3, CameraCom.Get.SaveVirtualCamera);
    }

    /// <summary>
    /// Turns the camera toward a point and, unless <paramref name="dis"/> is 0, moves it to that distance in metres. For a target camera
    /// nothing happens and the callback is not called.
    /// </summary>
    public void DoLookAt(Vector3 target, float dis, Action? done = null)
    {
        if (IsTargetCamera) return;
        var camera = curCameraTran;
        if (Vector3.DistanceSquared(camera.Position, target) < 1e-10f) camera.Position += camera.Forward;
        var position = dis == 0 ? camera.Position : target + Maths.Normal(camera.Position - target) * dis;
        if (IsBelowFloor(position) && !IsBelowFloor(camera.Position)) position.Y = FloorClearance;
        MoveView(new(position, Maths.Look(target - position, Vector3.UnitY), target), done);
    }

    /// <summary>Moves the camera to a stored viewpoint. For a target camera nothing happens and the callback is not called.</summary>
    public void DoLookAt(Vector3 cPos, Quaternion cRotate, Vector3 tPos, Action? done = null)
    {
        if (IsTargetCamera) return;
        if (Vector3.DistanceSquared(curCameraTran.Position, cPos) < 1e-10f)
        {
            done?.Invoke();
            return;
        }
        if (LayerCom.Get.IsViewModeCamera) EventManager.Tips("镜头已转到保存的视角，撤销可恢复原来的构图");
        CameraCom.Get.Current?.CountMove();
        MoveView(Viewpoint.Looking(cPos, cRotate, Vector3.Distance(cPos, tPos)), done);
    }

    /// <summary>Moves the view smoothly. It orbits around the target at once, which need not lie in the middle of the picture.</summary>
    /// <param name="isRecorded">Whether view undo can already return to the view of the user, from which the caller may have moved.</param>
    internal void MoveView(Viewpoint goal, Action? done = null, bool isRecorded = false)
    {
        if (IsTargetCamera || CameraCom.Get.KeepsView()) return;
        if (!isRecorded && !IsViewMoving) CameraCom.Get.SaveVirtualCamera();   // the user may have composed it
        CameraCom.Get.View = goal;
        if (CameraCom.Get.Viewed is { } camera) ShowView(camera, lookAtTime, done);
    }

    /// <summary>Moves a camera's picture to its view, instead of any other movement.</summary>
    internal void ShowView(ArchiveCamera camera, float seconds, Action? done = null)
    {
        StopMoving();
        var picture = moving = camera.RenderCamera.Transform;
        var (position, rotation, _) = camera.View;
        var fromPosition = picture.Position;
        var fromRotation = picture.Rotation;
        if (picture == curCameraTran) SetCameraAngleData(rotation);
        Tween.Run(picture, seconds, t =>
        {
            picture.Position = Vector3.Lerp(fromPosition, position, t);
            picture.Rotation = Quaternion.Slerp(fromRotation, rotation, t);
        }, done: () =>
        {
            moving = null;
            done?.Invoke();
        });
    }

    /// <summary>Moves the picture to the view on a path of its own, which ends with <see cref="ShowView"/>.</summary>
    internal void MovePicture(IEnumerator<Wait> path)
    {
        StopMoving();
        moving = curCameraTran;
        cameraOptCor = Start(path);
    }

    /// <summary>Whether the picture is moving to the view by itself. A press of the user ends that.</summary>
    internal bool IsViewMoving => moving != null;

    /// <summary>Ends that movement so that user input can take over. The view is then where the picture has got to.</summary>
    internal void StopLookAt()
    {
        if (moving == null) return;
        Tween.Stop(moving);
        moving = null;
        CameraCom.Get.View = CameraCom.Get.Picture;
        UpdateCameraAngleData();
    }

    /// <summary>Stops any orbit, zoom or look-at where it is.</summary>
    public void StopCameraOptCoroutine()
    {
        StopLookAt();
        StopMoving();
    }

    /// <summary>Stops them for another view, which the caller is about to show.</summary>
    internal void StopMoving()
    {
        if (moving != null) Tween.Stop(moving);
        moving = null;
        cameraOptCor?.Stop();
        zoomCor?.Stop();
        zoomGoal = 0;
    }

    /// <summary>Reads the orbit angles from the working camera. Call this after rotating it, or the next drag starts with a jump.</summary>
    public void UpdateCameraAngleData() => SetCameraAngleData(curCameraTran.Rotation);

    public void SetCameraAngleData(Quaternion rotation)
    {
        var angles = Maths.ToEuler(rotation);
        eulerAngles_x = angles.Y;
        eulerAngles_y = angles.X;
        eulerAngles_z = angles.Z;
    }

    // The speeds at slider position 100. The default speeds correspond to position 50.
    const float MaxZoomScale = 0.005f;
    const float MaxRotateSpeedX = 0.24f;
    const float MaxRotateSpeedY = 0.28f;
    const float MaxRollScale = 0.4f;
    const float MaxMoveScale = 0.0005f;

    public void SetZoomScale(int value) => zoomScale = FromSlider(value, MaxZoomScale);

    public void SetRotationScale(int value)
    {
        rotateSpeedX = FromSlider(value, MaxRotateSpeedX);
        rotateSpeedY = FromSlider(value, MaxRotateSpeedY);
    }

    public void SetRotationZScale(int value) => rotationZScale = FromSlider(value, MaxRollScale);
    public void SetMoveScale(int value) => moveScale = FromSlider(value, MaxMoveScale);

    public float GetZoomScale() => ToSlider(zoomScale, MaxZoomScale);
    public float GetRotationScale() => ToSlider(rotateSpeedX, MaxRotateSpeedX);
    public float GetRotationZScale() => ToSlider(rotationZScale, MaxRollScale);
    public float GetMoveScale() => ToSlider(moveScale, MaxMoveScale);

    static float FromSlider(int value, float max) => max * Math.Clamp(value, 0, 100) / 100;
    static float ToSlider(float value, float max) => MathF.Round(100 * Math.Clamp(value, 0, max) / max);
}
