using System.Numerics;
using Tovix.Platform;
using Tovix3.Native;

namespace Tovix3;

// Recognition of one-, two- and three-finger gestures.
public sealed partial class InputCom
{
    const double LongPressSeconds = 1;
    const double TapSeconds = 0.2;
    const double DoubleTapSeconds = 0.35;   // from press to press
    const float clickDelay = 0.1f;

    static readonly Quaternion defaultRotate = Maths.Look(-Vector3.UnitY, Vector3.UnitZ);

    float startMoveDis;   // drag threshold, in pixels
    double startTimer;   // time of the last press
    int startTouchCount;   // fingers of that press; -1 once the gesture has been handled
    int startClickCount;
    bool isMouse;   // the gesture is made with the mouse or pen, not with fingers
    bool isMove;   // a one-finger drag or long press is in progress
    Vector3 lastPos;   // press position of one finger, or last midpoint of two
    float lastDis;
    Quaternion lastRotate;
    Vector2 touchDelta;
    Routine? iClick;
    (Vector3 Position, double Time) lastTap;
    bool wasPick;   // the last tap was made in a find mode
    (int Fingers, double Time) lastTouchTap;   // of several fingers on the screen

    // A gizmo handle has no drag threshold and no long press.
    bool IsOnHandle => curCtrlLayer == CtrlLayer.Subline;

    void OneFinger(in Touch touch)
    {
        touchDelta = touch.Delta;
        var position = GetPosByCamera(new(touch.Position, 0));
        if (touch.Phase == TouchPhase.Began)
        {
            Log.Info("单指操作 按下" + touch.Taps);
            BeginGesture(touch, 1);
            curCtrlLayer = GetCtrlLayer(touch.Position, position);
            if (curCtrlLayer == CtrlLayer.UI) return;
            if (curCtrlLayer != CtrlLayer.Camera) StopCameraOptCoroutine();   // a coasting view would shift the handle under the pointer
            lastPos = position;
            Guard.Raise(onClickDownEvt, position);
        }
        if (curCtrlLayer == CtrlLayer.UI) return;
        if (touch.Phase is TouchPhase.Moved or TouchPhase.Stationary) ContinuePress(touch, position);
        else if (touch.Phase is TouchPhase.Ended or TouchPhase.Cancelled) Release(touch, position);
    }

    void BeginGesture(in Touch touch, int fingers)
    {
        // Listeners of a drag that is still in progress must be told that it has ended.
        if (isMove) SendOneTouchEnd(lastPos);
        if (iClick is { Ended: false })
        {
            iClick.Stop();
            // After a slow frame the delay may be over although no frame has noticed it.
            if (touch.Time - lastTap.Time > clickDelay) Click();
        }
        PressPosition = touch.Position;
        startTimer = touch.Time;
        startTouchCount = fingers;
        startClickCount = touch.Taps;
        isMouse = touch.IsMouse;
    }

    void ContinuePress(in Touch touch, Vector3 position)
    {
        if (isMove) SendOneTouchMove(position, touch.Delta);
        else if (Vector2.Distance(position.AsVector2(), lastPos.AsVector2()) > (IsOnHandle ? 0 : startMoveDis))
        {
            isMove = true;
            Log.Info("单指操作 开始移动: ");
            SendOneTouchBegin(position);
        }
        else if (!IsOnHandle && Clock.Now - startTimer > LongPressSeconds)
        {
            SendLoogClick(1);
            startTouchCount = -1;
            isMove = true;   // the lasso follows the finger
        }
    }

    void Release(in Touch touch, Vector3 position)
    {
        Log.Info("单指操作 抬起" + touch.Taps);
        if (touch.Phase == TouchPhase.Cancelled && ObjSelectCom.Get.startLasso) ObjSelectCom.Get.StopLasso();
        if (isMove) SendOneTouchEnd(position);
        else if (startTouchCount == 1 && touch.Phase == TouchPhase.Ended && !isGrabObj)   // this click puts a new object down
        {
            var continuesPick = wasPick && startClickCount > 1;
            wasPick = IsFinding;
            // The first half of a double click is slow enough to select a bone, so the second half may land on that bone's gizmo.
            if (startClickCount == 2 && !wasPick && (isMouse || !IsOnHandle))
            {
                if (!continuesPick) SendDoubleClick(position, 1);
            }
            else if (isMouse || touch.Time - startTimer < TapSeconds)
            {
                lastTap = (position, touch.Time);
                if (wasPick) Click();   // the first tap on a figure shows its bones, and the second one picks one, however quick they are
                else iClick = Start(IClick());
            }
        }
        startTouchCount = -1;
        Guard.Raise(onClickUpEvt, position);
    }

    void SendOneTouchBegin(Vector3 position)
    {
        Guard.Raise(onOneTouchBeginEvt, position);
        if (!IsOnHandle) CameraOnOneTouchBegin();
    }

    void SendOneTouchMove(Vector3 position, Vector2 delta)
    {
        Guard.Raise(onOneTouchMoveEvt, (position, delta), static (listener, drag) => listener(drag.position, drag.delta));
        if (!IsOnHandle) CameraOnOneTouchMove(delta);
    }

    void SendOneTouchEnd(Vector3 position)
    {
        isMove = false;
        Guard.Raise(onOneTouchEndEvt, position);
        if (!IsOnHandle) CameraOnOneTouchEnd();
    }

    // The tap is delayed because a second one would turn it into a double tap.
    IEnumerator<Wait> IClick()
    {
        yield return Wait.Seconds(clickDelay);
        Click();
    }

    void CompleteClick()
    {
        iClick!.Stop();
        Click();
    }

    void Click()
    {
        CameraOnClick(lastTap.Position);
        Guard.Raise(onClickEvt, lastTap.Position);
        Drawing.InvalidateOverlays();   // the redraw for the input event came before the delay
    }

    /// <summary>Two fingers move the view. Two or three can be tapped twice, or held.</summary>
    void SeveralFingers(ReadOnlySpan<Touch> touches)
    {
        var fingers = touches.Length;
        var isBegin = AnyInPhase(TouchPhase.Began, touches);
        var isMoving = AnyInPhase(TouchPhase.Moved, touches);
        if (isBegin)
        {
            Log.Info(fingers == 2 ? "两指 按下" : "三指 按下");
            BeginGesture(touches[^1], fingers);
        }
        if (fingers == 2) MovePair(touches[0], touches[1], isBegin, isMoving);
        if (isBegin || isMoving || AnyInPhase(TouchPhase.Cancelled, touches)) return;
        if (AnyInPhase(TouchPhase.Ended, touches))
        {
            Log.Info(fingers == 2 ? "两指 抬起" : "三指 抬起");
            if (startTouchCount == fingers && IsDoubleTap(touches[^1], fingers)) SendDoubleClick(Vector3.Zero, fingers);
            startTouchCount = -1;
        }
        else if (startTouchCount == fingers && Clock.Now - startTimer > LongPressSeconds)
        {
            if (fingers == 3) Log.Info("三指 长按");
            SendLoogClick(fingers);
            startTouchCount = -1;
        }
    }

    // The input counts the taps at one place, but fingers lie at several, and land in any order.
    bool IsDoubleTap(in Touch touch, int fingers)
    {
        if (touch.IsMouse) return startClickCount == 2;
        var isTap = Vector2.Distance(touch.Position, PressPosition) <= startMoveDis;
        var isDouble = isTap && fingers == lastTouchTap.Fingers && startTimer - lastTouchTap.Time <= DoubleTapSeconds;
        lastTouchTap = isTap && !isDouble ? (fingers, startTimer) : default;
        return isDouble;
    }

    void MovePair(in Touch a, in Touch b, bool isBegin, bool isMoving)
    {
        var first = GetPosByCamera(new(a.Position, 0));
        var between = GetPosByCamera(new(b.Position, 0)) - first;
        var middle = first + between / 2;
        var distance = between.Length();
        var rotation = distance > 1e-5f ? Maths.Look(between, Vector3.UnitZ) : defaultRotate;
        if (isBegin) CameraOnTwoTouchBegin();
        else if (isMoving)
            CameraOnTwoTouchMove((middle - lastPos).AsVector2(), distance - lastDis, rotation * Quaternion.Inverse(lastRotate));
        lastPos = middle;
        lastDis = distance;
        lastRotate = rotation;
    }

    void SendLoogClick(int fingers)
    {
        if (IsOnHandle) return;
        Log.Info(fingers switch { 1 => "单指长按 圈选", 2 => "双指长按 无", _ => "三指长按 全选" });
        if (fingers == 1) ObjSelectCom.Get.OnLassoStart();
        if (fingers == 3) NativeBridge.Send(Method.SelectAllObj);
    }

    void SendDoubleClick(Vector3 position, int fingers)
    {
        Log.Info(fingers switch { 1 => "单指双击 推进聚焦", 2 => "双指双击 框显", _ => "三指双击 无" });
        if (fingers == 1) CameraOnDoubleClick(position);
        if (fingers == 2) ObjSelectCom.Get.UpdateBoxSelect(UpdateBoxShow.Types.ShowType.Auto, "", -1);
    }

    static bool AnyInPhase(TouchPhase phase, params ReadOnlySpan<Touch> touches)
    {
        foreach (ref readonly var touch in touches)
            if (touch.Phase == phase) return true;
        return false;
    }
}
