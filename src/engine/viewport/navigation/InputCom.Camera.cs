using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

// Turns, moves and zooms the working camera about the point that it looks at.
public sealed partial class InputCom
{
    const float lookAtTime = 0.5f, smoothTime = 0.1f;   // seconds
    const float stopVelocity = 0.001f;                  // degrees
    const float zoomScaleFps = 0.01f, moveScaleInFps = 10;
    const float touchEnableAngle = 15;                  // degrees of a twist that are taken for a shaky hand
    const float nearest = 0.1f;                         // metres: closer, the target goes ahead

    // A pixel's worth: of the distance to the target for zoom and pan, degrees for the others.
    float zoomScale = 0.0025f, moveScale = 0.00025f, rotateSpeedX = 0.12f, rotateSpeedY = 0.14f, rotationZScale = 0.2f;

    // The camera's own angles would flip over at the poles.
    float eulerAngles_x, eulerAngles_y, eulerAngles_z;
    bool end;
    Routine? cameraOptCor, zoomCor;
    float zoomGoal;             // pixels, counted from the start of the zoom
    Quaternion defaultAngle = Quaternion.Identity;
    Tween? lookAt;

    /// <summary>Walking: the camera has reached what it looked at, which now goes ahead of it.</summary>
    public bool fps { get; set; }

    float targetDis => Vector3.Distance(CameraCom.Get.targetPos, curCameraTran.Position);

    bool IsTargetCamera => CameraCom.Get.GetCurVCameraNode() is { IsTargetCamera: true };
    bool MayRoll => CameraCom.Get.GetCurVCameraNode() is not ({ IsTargetCamera: true } or { CanLateralTilt: false });

    static bool KeyTakesDrag => Input.Held(Key.LeftShift) || Input.Held(Key.LeftAlt) || Input.Held(Key.Space);

    void CameraOnOneTouchBegin()
    {
        if (curCtrlLayer == CtrlLayer.Subline) return;
        if (ObjSelectCom.Get.selectMode == SetSelectionMode.Types.SelectionMode.Lasso) ObjSelectCom.Get.OnLassoStart();
        else if (KeyTakesDrag) end = true;
        else if (!isGrabObj)
        {
            cameraOptCor?.Stop();
            StopLookAt();
            cameraOptCor = Start(Orbit());
        }
    }

    void CameraOnOneTouchMove(Vector2 delta)
    {
        if (curCtrlLayer == CtrlLayer.Subline) return;
        if (ObjSelectCom.Get.startLasso)
        {
            ObjSelectCom.Get.OnLassoing();
            return;
        }
        if (KeyTakesDrag) end = true;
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
        end = true;
        CameraCom.Get.SaveVirtualCamera();
        CameraCom.Get.UpdateArchiveCameraPos();
    }

    /// <summary>Follows the drag softly and comes to rest after it.</summary>
    IEnumerator<Wait> Orbit()
    {
        end = false;
        float speedX = 0, speedY = 0, goalX = eulerAngles_x, goalY = eulerAngles_y;
        while (true)
        {
            if (!end)
            {
                goalX += touchDelta.X * rotateSpeedX;
                goalY -= touchDelta.Y * rotateSpeedY;
            }
            eulerAngles_x = SmoothDamp(eulerAngles_x, goalX, ref speedX, frameSeconds);
            eulerAngles_y = SmoothDamp(eulerAngles_y, goalY, ref speedY, frameSeconds);
            OrbitTo(Maths.FromEuler(new(eulerAngles_y, eulerAngles_x, eulerAngles_z)));
            CameraCom.Get.UpdateArchiveCameraPos();   // the view keeps coasting after the last pointer event
            if (end && Math.Abs(goalX - eulerAngles_x) < stopVelocity && Math.Abs(goalY - eulerAngles_y) < stopVelocity) yield break;
            yield return Wait.Frame;
        }
    }

    // The target keeps its place in the picture: set into the middle, it would jump there after a look-at that was cut short.
    void OrbitTo(Quaternion rotation)
    {
        var camera = curCameraTran;
        var target = CameraCom.Get.targetPos;
        var seen = Vector3.Transform(target - camera.Position, Quaternion.Inverse(camera.Rotation));
        camera.Rotation = rotation;
        camera.Position = target - Vector3.Transform(seen, rotation);
    }

    static float SmoothDamp(float value, float goal, ref float speed, float seconds)
    {
        if (seconds <= 0) return value;
        const float omega = 2 / smoothTime;
        var x = omega * seconds;
        var decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
        var change = value - goal;
        var step = (speed + omega * change) * seconds;
        speed = (speed - omega * step) * decay;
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

    void CameraOnTwoTouchMove(Vector2 move, float widening, Quaternion turn)
    {
        zoomGoal += widening;
        if (widening != 0 && zoomCor is not { Ended: false }) zoomCor = Start(ZoomSoftly());
        DoMove(new(move, 0));
        DoRotationZ(turn);
        CameraCom.Get.UpdateArchiveCameraPos();
    }

    // A wheel goes in notches: without this the view would jerk at each.
    IEnumerator<Wait> ZoomSoftly()
    {
        float done = 0, speed = 0;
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
        var (camera, distance) = (curCameraTran, targetDis);
        var direction = Maths.Normal(CameraCom.Get.targetPos - camera.Position);
        if (direction == Vector3.Zero) direction = camera.Forward;
        // Never past the target in one go, however few frames there are.
        var part = Math.Min(pixels * (fps ? zoomScaleFps : zoomScale), 0.9f);
        var step = direction * part * (distance == 0 ? nearest : distance);
        if (!Maths.IsFinite(camera.Position + step)) return;
        camera.Position += step;
        fps = pixels > 0 && targetDis <= nearest;
        if (fps) CameraCom.Get.targetPos += step;
    }

    void DoMove(Vector3 pixels)
    {
        if (IsTargetCamera) return;
        var along = Vector3.TransformNormal(pixels, curCameraTran.LocalToWorld);
        var step = along * moveScale * (fps ? moveScaleInFps : targetDis);
        curCameraTran.Position -= step;
        CameraCom.Get.targetPos -= step;
    }

    void DoRotationZ(Quaternion turn)
    {
        if (!MayRoll) return;
        if (Maths.Angle(defaultAngle, Quaternion.Identity) < touchEnableAngle) defaultAngle *= turn;
        if (Maths.Angle(defaultAngle, Quaternion.Identity) >= touchEnableAngle)
            Roll(-Maths.SignedDegrees(2 * MathF.Atan2(turn.Z, turn.W) * Maths.Degrees));
    }

    // Not read back from the camera: once it has gone over a pole, all three angles would come back as others.
    void Roll(float degrees)
    {
        if (!MayRoll) return;
        curCameraTran.Turn(Vector3.UnitZ, degrees);
        eulerAngles_z += degrees;
    }

    void CameraOnDoubleClick(Vector3 position)
    {
        if (!Physics.Ray(optCamera.RayAt(Flat(position)), out var hit)) return;
        var isActor = hit.Object.Above<ArchiveBase>() is { nodeType: NodeType.Actor };
        DoLookAt(hit.Point, isActor && hit.Distance <= 3 ? 0 : 3, CameraCom.Get.SaveVirtualCamera);
    }

    /// <summary>Turns to a point, and goes up to <paramref name="dis"/> metres from it unless that is 0. A target camera stays, and nothing is called.</summary>
    public void DoLookAt(Vector3 target, float dis, Action? done = null)
    {
        if (IsTargetCamera) return;
        BeginLookAt();
        var camera = curCameraTran;
        if (Vector3.DistanceSquared(camera.Position, target) < 1e-10f) camera.Position += camera.Forward;
        CameraCom.Get.targetPos = target;
        var (from, to) = (camera.Rotation, Maths.Look(target - camera.Position, Vector3.UnitY));
        if (dis != 0) MoveTo(camera, target + Maths.Normal(camera.Position - target) * dis);   // first, so that it has arrived at the end
        lookAt = Tween.Run(camera, lookAtTime, t => camera.Rotation = Quaternion.Slerp(from, to, t), done: () => EndLookAt(done));
        SetCameraAngleData(to);
    }

    /// <summary>Goes to a stored view. A target camera stays, and nothing is called.</summary>
    public void DoLookAt(Vector3 cPos, Quaternion cRotate, Vector3 tPos, Action? done = null)
    {
        if (IsTargetCamera) return;
        var camera = curCameraTran;
        if (Vector3.DistanceSquared(camera.Position, cPos) < 1e-10f)
        {
            done?.Invoke();
            return;
        }
        BeginLookAt();
        var (from, way) = (camera.Rotation, tPos - cPos);
        MoveTo(camera, cPos);
        lookAt = Tween.Run(camera, lookAtTime, t => camera.Rotation = Quaternion.Slerp(from, cRotate, t), done: () =>
        {
            EndLookAt(done);
            CameraCom.Get.targetPos = cPos + camera.Forward * way.Length();
        });
        SetCameraAngleData(Maths.Look(way, Vector3.UnitY));
    }

    static void MoveTo(Transform camera, Vector3 to)
    {
        var from = camera.Position;
        Tween.Run(camera, lookAtTime, t => camera.Position = Vector3.Lerp(from, to, t));
    }

    // A drag that still comes to rest would pull the camera back in every frame.
    void BeginLookAt()
    {
        StopCameraOptCoroutine();
        Tween.Stop(curCameraTran);
    }

    void EndLookAt(Action? done)
    {
        lookAt = null;
        CameraCom.Get.UpdateArchiveCameraPos();   // or files would keep the view from before
        done?.Invoke();
    }

    /// <summary>The hand goes first: the view stays where the look-at has brought it.</summary>
    void StopLookAt()
    {
        if (lookAt == null) return;
        lookAt = null;
        Tween.Stop(curCameraTran);
        UpdateCameraAngleData();
    }

    /// <summary>Before the working camera is placed from elsewhere: what is left of a drag, zoom or look-at would take it along.</summary>
    public void StopCameraOptCoroutine()
    {
        StopLookAt();
        cameraOptCor?.Stop();
        zoomCor?.Stop();
        zoomGoal = 0;
    }

    /// <summary>After everything else that turns the working camera, or the next drag begins with a jump.</summary>
    public void UpdateCameraAngleData() => SetCameraAngleData(curCameraTran.Rotation);

    public void SetCameraAngleData(Quaternion rotation)
    {
        var angles = Maths.ToEuler(rotation);
        (eulerAngles_x, eulerAngles_y, eulerAngles_z) = (angles.Y, angles.X, angles.Z);
    }

    // The sliders of the settings, 0 to 100; each begins in the middle.
    const float zoomMax = 0.005f, orbitMaxX = 0.24f, orbitMaxY = 0.28f, rollMax = 0.4f, moveMax = 0.0005f;

    public void SetZoomScale(int value) => zoomScale = FromSlider(value, zoomMax);
    public void SetRotationScale(int value) => (rotateSpeedX, rotateSpeedY) = (FromSlider(value, orbitMaxX), FromSlider(value, orbitMaxY));
    public void SetRotationZScale(int value) => rotationZScale = FromSlider(value, rollMax);
    public void SetMoveScale(int value) => moveScale = FromSlider(value, moveMax);

    public float GetZoomScale() => ToSlider(zoomScale, zoomMax);
    public float GetRotationScale() => ToSlider(rotateSpeedX, orbitMaxX);
    public float GetRotationZScale() => ToSlider(rotationZScale, rollMax);
    public float GetMoveScale() => ToSlider(moveScale, moveMax);

    static float FromSlider(int value, float max) => max * Math.Clamp(value, 0, 100) / 100;
    static float ToSlider(float value, float max) => MathF.Round(100 * Math.Clamp(value, 0, max) / max);
}
