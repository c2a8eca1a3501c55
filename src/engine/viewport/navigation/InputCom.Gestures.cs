using System.Numerics;
using Tovix.Platform;
using Tovix3.Native;
using Tovix3.Tools;

namespace Tovix3;

// Recognises what one, two and three fingers do.
public sealed partial class InputCom
{
    const double longPressSeconds = 1, tapSeconds = 0.2;
    const float clickDelay = 0.1f;

    static readonly Quaternion defaultRotate = Maths.Look(-Vector3.UnitY, Vector3.UnitZ);

    float startMoveDis;         // pixels that a finger goes before a press becomes a drag
    double startTimer;          // of the last press
    int startTouchCount;        // its fingers; -1 when the gesture has had its effect
    int startClickCount;
    bool isMove;                // one finger drags, or has pressed long
    Vector3 lastPos;            // one finger: of the press; two: their middle in the last frame
    float lastDis;
    Quaternion lastRotate;
    Vector2 touchDelta;
    Routine? iClick;

    // A handle goes with the finger from its first pixel on, and may be held as long as one likes.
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
            if (curCtrlLayer != CtrlLayer.Camera) StopCameraOptCoroutine();   // a view that still glides would pull at what is taken
            lastPos = position;
            Tell(onClickDownEvt, position);
        }
        if (curCtrlLayer == CtrlLayer.UI) return;
        if (touch.Phase is TouchPhase.Moved or TouchPhase.Stationary) Hold(touch, position);
        else if (touch.Phase is TouchPhase.Ended or TouchPhase.Cancelled) Release(touch, position);
    }

    void BeginGesture(in Touch touch, int fingers)
    {
        // Whoever followed the drag before it has to hear that it is over.
        if (isMove) SendOneTouchEnd(lastPos);
        iClick?.Stop();
        (startTimer, startTouchCount, startClickCount) = (touch.Time, fingers, touch.Taps);
    }

    void Hold(in Touch touch, Vector3 position)
    {
        if (isMove) SendOneTouchMove(position, touch.Delta);
        else if (Vector2.Distance(Flat(position), Flat(lastPos)) > (IsOnHandle ? 0 : startMoveDis))
        {
            isMove = true;
            Log.Info("单指操作 开始移动: ");
            Tell(onOneTouchBeginEvt, position);
            CameraOnOneTouchBegin();
        }
        else if (!IsOnHandle && Clock.Now - startTimer > longPressSeconds)
        {
            SendLoogClick(1);
            startTouchCount = -1;
            isMove = true;   // the lasso follows the finger
        }
    }

    void Release(in Touch touch, Vector3 position)
    {
        Log.Info("单指操作 抬起" + touch.Taps);
        if (isMove) SendOneTouchEnd(position);
        else if (startTouchCount == 1 && touch.Phase == TouchPhase.Ended)
        {
            if (startClickCount == 2 && !IsOnHandle) SendDoubleClick(position, 1);
            else if (touch.Time - startTimer < tapSeconds) iClick = Start(IClick(position));
        }
        startTouchCount = -1;
        Tell(onClickUpEvt, position);
    }

    void SendOneTouchMove(Vector3 position, Vector2 delta)
    {
        foreach (var listener in Delegate.EnumerateInvocationList(onOneTouchMoveEvt))
            try { listener(position, delta); }
            catch (Exception e) { Log.Error($"{listener.Target} failed at a drag", e); }
        CameraOnOneTouchMove(delta);
    }

    void SendOneTouchEnd(Vector3 position)
    {
        isMove = false;
        Tell(onOneTouchEndEvt, position);
        CameraOnOneTouchEnd();
    }

    // A second tap may follow, and would mean something else.
    IEnumerator<Wait> IClick(Vector3 position)
    {
        yield return Wait.Seconds(clickDelay);
        CameraOnClick(position);
        Tell(onClickEvt, position);
    }

    void TwoFingers(in Touch a, in Touch b)
    {
        var (first, second) = (GetPosByCamera(new(a.Position, 0)), GetPosByCamera(new(b.Position, 0)));
        var (middle, between) = ((first + second) / 2, second - first);
        var (distance, turn) = (between.Length(), between.Length() > 1e-5f ? Maths.Look(between, Vector3.UnitZ) : defaultRotate);
        if (Any(TouchPhase.Began, a, b))
        {
            Log.Info("两指 按下");
            BeginGesture(b.Phase == TouchPhase.Began ? b : a, 2);
            (lastPos, lastDis, lastRotate) = (middle, distance, turn);
            CameraOnTwoTouchBegin();
        }
        if (a.Phase == TouchPhase.Stationary && b.Phase == TouchPhase.Stationary) HoldLong(2);
        else if (Any(TouchPhase.Moved, a, b))
        {
            CameraOnTwoTouchMove(Flat(middle - lastPos), distance - lastDis, turn * Quaternion.Inverse(lastRotate));
            (lastPos, lastDis, lastRotate) = (middle, distance, turn);
        }
        else if (Any(TouchPhase.Ended, a, b))
        {
            Log.Info("两指 抬起");
            if (startTouchCount == 2 && startClickCount == 2) SendDoubleClick(Vector3.Zero, 2);
            startTouchCount = -1;
        }
    }

    void ThreeFingers(ReadOnlySpan<Touch> touches)
    {
        if (Any(TouchPhase.Began, touches))
        {
            Log.Info("三指 按下");
            BeginGesture(touches[2], 3);
        }
        if (!Any(TouchPhase.Began, touches) && !Any(TouchPhase.Moved, touches) && !Any(TouchPhase.Ended, touches)
            && !Any(TouchPhase.Cancelled, touches)) HoldLong(3);
        else if (!Any(TouchPhase.Moved, touches) && Any(TouchPhase.Ended, touches))
        {
            Log.Info("三指 抬起");
            startTouchCount = -1;
        }
    }

    void HoldLong(int fingers)
    {
        if (startTouchCount != fingers || Clock.Now - startTimer <= longPressSeconds) return;
        SendLoogClick(fingers);
        startTouchCount = -1;
    }

    void SendLoogClick(int fingers)
    {
        if (curCtrlLayer == CtrlLayer.Subline) return;
        Log.Info(fingers switch { 1 => "单指长按 圈选", 2 => "双指长按 无", _ => "三指长按 全选" });
        if (fingers == 1) ObjSelectCom.Get.OnLassoStart();
        if (fingers == 3) NativeBridge.RecvProtocal(ProtocalTools.PackCmd(Method.SelectAllObj));
    }

    void SendDoubleClick(Vector3 position, int fingers)
    {
        Log.Info(fingers == 1 ? "单指双击 推进聚焦" : "双指双击 框显");
        if (fingers == 1) CameraOnDoubleClick(position);
        else ObjSelectCom.Get.UpdateBoxSelect(UpdateBoxShow.Types.ShowType.Auto, "", -1);
    }

    static bool Any(TouchPhase phase, params ReadOnlySpan<Touch> touches)
    {
        foreach (ref readonly var touch in touches)
            if (touch.Phase == phase) return true;
        return false;
    }

    static Vector2 Flat(Vector3 v) => new(v.X, v.Y);
}
