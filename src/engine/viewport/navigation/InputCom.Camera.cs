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
    const float SteepPitch = 75;   // degrees
    const float touchEnableAngle = 15;   // dead zone of the two-finger twist, in degrees
    const float WalkDistance = 0.1f;   // metres; zooming in further pushes the target ahead
    /// <summary>How far the eye stays above the floor, in metres. Only a stored or standard view takes it below.</summary>
    internal const float FloorClearance = 0.05f;

    // Speeds per pixel of a finger, with the sliders in the middle: a fraction of the target distance for zoom and pan, degrees for orbit
    // and roll.
    const float zoomScale = 0.0025f;
    const float zoomScaleFps = 0.01f;
    const float moveScale = 0.00025f;
    const float moveScaleInFps = 10;
    const float rotateSpeedX = 0.12f;
    const float rotateSpeedY = 0.14f;
    const float rotationZScale = 0.2f;
    const int SliderMiddle = 50;

    // The positions of the speed sliders, from 0 to 100.
    int zoomSlider = SliderMiddle;
    int moveSlider = SliderMiddle;
    int rotationSlider = SliderMiddle;
    int rotationZSlider = SliderMiddle;

    Vector3 orbitAngles;   // as Euler angles. Those read back from the camera would flip at the poles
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
    float OrbitGain => (isMouse ? 360 / Screen.Size.X / rotateSpeedX : 1) * rotationSlider / SliderMiddle;
    float PanGain => isMouse ? 2 * MathF.Tan(optCamera.FieldOfView / 2 * Maths.Radians) / optCamera.SizePx.Y / moveScale : 1;
    float PinchGain => !isMouse ? 1 : fps ? 8 : 2;

    static bool IsModifierHeld => Input.Held(Key.LeftShift) || Input.Held(Key.LeftAlt) || Input.Held(Key.Space);

    void CameraOnOneTouchBegin()
    {
        CameraCom.Get.SaveVirtualCamera();
        if (ObjSelectCom.Get.selectMode == SetSelectionMode.Types.SelectionMode.Lasso) ObjSelectCom.Get.OnLassoStart();
        else if (IsModifierHeld) end = true;
        else OnCameraRotationOneTouchBegin();
    }

    void OnCameraRotationOneTouchBegin()
    {
        if (isGrabObj || CameraCom.Get.KeepsView()) return;
        StopLookAt();
        cameraOptCor = Start(Orbit());
    }

    void CameraOnOneTouchMove(Vector2 delta)
    {
        if (ObjSelectCom.Get.startLasso)
        {
            ObjSelectCom.Get.OnLassoing();
            return;
        }
        if (IsModifierHeld) end = true;
        if (Input.Held(Key.LeftShift)) Roll(-delta.Y * rotationZScale * rotationZSlider / SliderMiddle);
        else if (Input.Held(Key.LeftAlt)) DoMove(delta);
        else if (Input.Held(Key.Space)) doZoom(delta.Y);
        CameraCom.Get.UpdateArchiveCameraPos();
    }

    void CameraOnOneTouchEnd()
    {
        if (ObjSelectCom.Get.startLasso) ObjSelectCom.Get.OnLassoEnd();
        else if (end) CameraCom.Get.SaveVirtualCamera();   // an orbit is recorded when it has coasted to a stop
        end = true;
    }

    /// <summary>Follows the drag with smoothing, and coasts to a stop after the release.</summary>
    IEnumerator<Wait> Orbit()
    {
        end = false;
        var speed = Vector2.Zero;
        orbitAngles.X = Maths.SignedDegrees(orbitAngles.X);
        // Only a long drag goes over the top. From a view from there, a centimetre would turn the picture upside down.
        var isSteep = Math.Abs(orbitAngles.X) is > SteepPitch and <= 90 && Math.Abs(Maths.SignedDegrees(orbitAngles.Z)) < 90;
        var maxPitch = isSteep ? 90 : float.PositiveInfinity;
        var goal = orbitAngles;
        while (true)
        {
            if (!end)
            {
                goal.X = Math.Clamp(goal.X - touchDelta.Y * rotateSpeedY * OrbitGain, -maxPitch, maxPitch);
                goal.Y += touchDelta.X * rotateSpeedX * OrbitGain;
            }
            orbitAngles.Y = SmoothDamp(orbitAngles.Y, goal.Y, ref speed.Y, frameSeconds);
            if (!PitchTo(SmoothDamp(orbitAngles.X, goal.X, ref speed.X, frameSeconds)))
            {
                goal.X = orbitAngles.X;
                speed.X = 0;
            }
            CameraCom.Get.UpdateArchiveCameraPos();   // the view keeps coasting after the last pointer event
            if (end && Math.Abs(goal.X - orbitAngles.X) < stopVelocity && Math.Abs(goal.Y - orbitAngles.Y) < stopVelocity) break;
            yield return Wait.Frame;
        }
        CameraCom.Get.SaveVirtualCamera();
    }

    /// <summary>Turns the view to the orbit angles and a pitch, or as far as the floor permits. Returns whether it got there.</summary>
    bool PitchTo(float pitch)
    {
        var camera = curCameraTran;
        var target = CameraCom.Get.targetPos;
        // The target keeps its position on screen. Centring it would make the view jump after an interrupted look-at.
        var targetInView = Vector3.Transform(target - camera.Position, Quaternion.Inverse(camera.Rotation));
        Vector3 EyeAt(float pitch) => target - Vector3.Transform(targetInView, Maths.FromEuler(orbitAngles with { X = pitch }));

        var lowest = LowestFrom(camera.Position);
        var isStopped = EyeAt(pitch).Y < lowest;
        if (!isStopped) orbitAngles.X = pitch;
        // Halving the steps leads to where the eye touches the floor.
        for (var step = pitch - orbitAngles.X; Math.Abs(step) > stopVelocity; step /= 2)
            if (EyeAt(orbitAngles.X + step).Y >= lowest) orbitAngles.X += step;
        camera.Position = EyeAt(orbitAngles.X);
        camera.Rotation = Maths.FromEuler(orbitAngles);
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
        EndGrab();
        StopLookAt();
        defaultAngle = Quaternion.Identity;
    }

    void CameraOnTwoTouchMove(Vector2 move, float pinch, Quaternion twist)
    {
        zoomGoal += pinch * PinchGain;
        if (pinch != 0 && zoomCor is not { Ended: false }) zoomCor = Start(SmoothZoom());
        DoMove(move);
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
        var fraction = Math.Min(pixels * (fps ? zoomScaleFps : zoomScale * zoomSlider / SliderMiddle), 0.9f);
        var step = direction * fraction * (distance == 0 ? WalkDistance : distance);
        var goal = camera.Position + step;
        if (!Maths.IsFinite(goal)) return;
        var eye = AboveFloor(camera.Position, goal);
        var elevation = ElevationOfTarget(camera);
        camera.Position = eye;
        if (eye != goal && pixels > 0) CameraCom.Get.targetPos += eye - goal;   // it walks along the floor and goes on looking ahead
        else if (eye != goal)
        {
            // It slides along the floor, and the target keeps its place in the picture.
            orbitAngles.X += elevation - ElevationOfTarget(camera);
            camera.Rotation = Maths.FromEuler(orbitAngles);
        }
        // An object that follows the view is moved by walking, also backwards.
        fps = pixels > 0 ? targetDis <= WalkDistance : CameraCom.Get.IsAlignViewing && distance < WalkDistance * 1.01f;
        if (fps) CameraCom.Get.targetPos += step;
    }

    // A millimetre is left to rounding, or an eye that a standard view has put on the floor could go on.
    internal static bool IsBelowFloor(Vector3 eye) => eye.Y < -0.001f;

    /// <summary>How low an eye may move. Unless it is below the floor already, it stays above.</summary>
    static float LowestFrom(Vector3 eye) => IsBelowFloor(eye) ? float.NegativeInfinity : Math.Min(eye.Y, FloorClearance);

    static Vector3 AboveFloor(Vector3 eye, Vector3 goal) => goal with { Y = Math.Max(goal.Y, LowestFrom(eye)) };

    static float ElevationOfTarget(Transform camera)
    {
        var offset = CameraCom.Get.targetPos - camera.Position;
        return MathF.Atan2(offset.Y, new Vector2(offset.X, offset.Z).Length()) * Maths.Degrees;
    }

    void DoMove(Vector2 pixels)
    {
        if (CameraCom.Get.LooksAtTarget) return;
        var direction = Vector3.TransformNormal(new(pixels, 0), curCameraTran.LocalToWorld);
        var step = direction * moveScale * moveSlider / SliderMiddle * (fps ? moveScaleInFps : targetDis * PanGain);
        var eye = curCameraTran.Position;
        curCameraTran.Position = AboveFloor(eye, eye - step);
        CameraCom.Get.targetPos += curCameraTran.Position - eye;
    }

    void DoRotationZ(Quaternion twist)
    {
        if (Maths.Angle(defaultAngle, Quaternion.Identity) < touchEnableAngle) defaultAngle *= twist;
        if (Maths.Angle(defaultAngle, Quaternion.Identity) >= touchEnableAngle)
            Roll(-Maths.SignedDegrees(2 * MathF.Atan2(twist.Z, twist.W) * Maths.Degrees));
    }

    // The roll angle is accumulated, not read back: past a pole the camera reports a different set of Euler angles.
    void Roll(float degrees)
    {
        var cameras = CameraCom.Get;
        if (cameras.IsAlignViewing || cameras.LooksAtTarget || cameras.Current is { cameraNode.CanLateralTilt: false }) return;
        curCameraTran.Turn(Vector3.UnitZ, degrees);
        orbitAngles.Z += degrees;
    }

    void CameraOnDoubleClick(Vector3 position)
    {
        var layers = ObjSelectCom.Get.ClickLayers(optCamera);
        if (!PointerPick.Nearest(optCamera, position.AsVector2(), isMouse, layers, out var hit)) return;
        var isOnActor = hit.Object.Above<ArchiveActor>() != null;
        DoLookAt(hit.Point, isOnActor && hit.Distance <= 3 ? 0 : 3, CameraCom.Get.SaveVirtualCamera);
    }

    /// <summary>
    /// Turns the camera toward a point and, unless <paramref name="dis"/> is 0, moves it to that distance in metres. For a target camera
    /// nothing happens and the callback is not called.
    /// </summary>
    public void DoLookAt(Vector3 target, float dis, Action? done = null)
    {
        var eye = curCameraTran.Position;
        if (Vector3.DistanceSquared(eye, target) < 1e-10f) eye += curCameraTran.Forward;
        if (dis != 0) eye = AboveFloor(eye, target + Maths.Normal(eye - target) * dis);
        MoveView(new(eye, Maths.Look(target - eye, Vector3.UnitY), target), done);
    }

    /// <summary>Moves the camera to a stored viewpoint. For a target camera nothing happens and the callback is not called.</summary>
    public void DoLookAt(Vector3 cPos, Quaternion cRotate, Vector3 tPos, Action? done = null)
    {
        if (CameraCom.Get.LooksAtTarget) return;
        if (Vector3.DistanceSquared(curCameraTran.Position, cPos) < 1e-10f)
        {
            done?.Invoke();
            return;
        }
        if (LayerCom.Get.IsViewModeCamera) EventManager.Tips("镜头已转到保存的视角，撤销可恢复原来的构图");
        CameraCom.Get.Viewed?.CountMove();
        MoveView(Viewpoint.Looking(cPos, cRotate, Vector3.Distance(cPos, tPos)), done);
    }

    /// <summary>Moves the view smoothly. It orbits around the target at once, which need not lie in the middle of the picture.</summary>
    /// <param name="isRecorded">Whether view undo can already return to the view of the user, from which the caller may have moved.</param>
    internal void MoveView(Viewpoint goal, Action? done = null, bool isRecorded = false)
    {
        if (CameraCom.Get.LooksAtTarget || CameraCom.Get.KeepsView()) return;
        if (!isRecorded && moving == null) CameraCom.Get.SaveVirtualCamera();   // the user may have composed it
        CameraCom.Get.View = goal;
        if (CameraCom.Get.Viewed is { } camera) ShowView(camera, lookAtTime, done);
    }

    /// <summary>Moves a camera's picture to its view, instead of any other movement.</summary>
    internal void ShowView(ArchiveCamera camera, float seconds, Action? done = null)
    {
        StopMoving();
        moving = camera.RenderCamera.Transform;
        if (moving == curCameraTran) SetCameraAngleData(camera.View.Rotation);
        camera.View.Reach(moving, seconds, () =>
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

    /// <summary>Ends the movement of the picture so that user input can take over. The view is then where the picture has got to.</summary>
    internal void StopLookAt()
    {
        cameraOptCor?.Stop();
        if (moving == null) return;
        Tween.Stop(moving);
        SetUpright(moving, CameraCom.Get.View);
        moving = null;
        CameraCom.Get.View = CameraCom.Get.Picture;
        UpdateCameraAngleData();
    }

    /// <summary>
    /// Gives a picture that may be tilted or upside down on its way the roll of its goal. If that would turn it further than the rest of
    /// the way, as shortly before a view from the top, it arrives instead.
    /// </summary>
    static void SetUpright(Transform picture, Viewpoint goal)
    {
        var upright = Maths.FromEuler(Maths.ToEuler(picture.Rotation) with { Z = Maths.ToEuler(goal.Rotation).Z });
        var arrives = Maths.Angle(picture.Rotation, upright) > Maths.Angle(picture.Rotation, goal.Rotation);
        if (arrives) picture.Position = goal.Position;
        picture.Rotation = arrives ? goal.Rotation : upright;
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

    /// <summary>Ends the coasting after a drag or a turn of the wheel. Call this before what is seen is saved.</summary>
    public void StopCoasting()
    {
        var isOrbiting = cameraOptCor is { Ended: false };
        if (moving != null || isOrbiting && !end) return;
        if (!Input.StopScrolling() && !isOrbiting && zoomCor is not { Ended: false }) return;
        StopMoving();
        CameraCom.Get.SaveVirtualCamera();
    }

    /// <summary>Reads the orbit angles from the working camera. Call this after rotating it, or the next drag starts with a jump.</summary>
    public void UpdateCameraAngleData() => SetCameraAngleData(curCameraTran.Rotation);

    public void SetCameraAngleData(Quaternion rotation) => orbitAngles = Maths.ToEuler(rotation);

    public void SetZoomScale(int value) => zoomSlider = Math.Clamp(value, 0, 100);
    public void SetRotationScale(int value) => rotationSlider = Math.Clamp(value, 0, 100);
    public void SetRotationZScale(int value) => rotationZSlider = Math.Clamp(value, 0, 100);
    public void SetMoveScale(int value) => moveSlider = Math.Clamp(value, 0, 100);

    public float GetZoomScale() => zoomSlider;
    public float GetRotationScale() => rotationSlider;
    public float GetRotationZScale() => rotationZSlider;
    public float GetMoveScale() => moveSlider;
}
