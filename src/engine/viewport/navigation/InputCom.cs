using System.Numerics;
using Tovix.Platform;
using VuVOD;

namespace Tovix3;

/// <summary>
/// Recognises gestures on the 3D view once per frame. Each press is assigned to a control layer, listeners are notified, and the working
/// camera is moved. Positions are in pixels of the working camera's render target.
/// </summary>
public sealed partial class InputCom : ComSingleton<InputCom>, IUpdate
{
    const int tickMax = 60;

    internal readonly Dictionary<CtrlLayer, Func<Vector3, bool>> ctrlDir = [];
    readonly List<RectNode> _raycastResults = [];
    float frameSeconds;
    int tick;

    /// <summary>Raised after sixty frames without a touch or a command.</summary>
    public event Action? tickTimeout;
    /// <summary>Raised in each frame that has a touch or a command.</summary>
    public event Action? tickReset;

    /// <summary>Raised when a single finger is pressed outside the user interface.</summary>
    public event Action<Vector3>? onClickDownEvt;
    /// <summary>Raised when that finger is released.</summary>
    public event Action<Vector3>? onClickUpEvt;
    /// <summary>Raised for a single tap, once it is certain that it is not a double tap.</summary>
    public event Action<Vector3>? onClickEvt;
    public event Action<Vector3>? onOneTouchBeginEvt;
    public event Action<Vector3>? onOneTouchEndEvt;
    /// <summary>The second argument is the movement since the last frame, in window pixels.</summary>
    public event Action<Vector3, Vector2>? onOneTouchMoveEvt;

    /// <summary>False hides the overlays on all cameras.</summary>
    public bool isShowGL { get; set; } = true;
    public InputMode inputMode { get; set; }
    public CtrlLayer curCtrlLayer { get; set; }

    /// <summary>The working camera.</summary>
    public Camera optCamera => LayerCom.Get.mainCamera;
    public Transform curCameraTran => optCamera.Transform;

    /// <summary>Where the last gesture began, in window pixels.</summary>
    internal Vector2 PressPosition { get; private set; }

    /// <summary>The position of the single touch, or else of the mouse, in window pixels.</summary>
    public Vector2 PointerPosition => Input.Touches is [var finger] ? finger.Position : Input.Pointer;

    /// <summary>The pointer position in pixels of the working camera's render target.</summary>
    public Vector3 MousePosition => GetPosByCamera(new(PointerPosition, 0));

    /// <summary>Converts window pixels to pixels of the working camera's render target.</summary>
    public Vector3 GetPosByCamera(Vector3 screen)
    {
        if (!LayerCom.Get.IsViewModeCamera) return screen;
        var view = LayerCom.Get.OffsetRect;   // the rectangle's width holds the scale factor
        return (screen - new Vector3(view.Min, 0)) * view.Size.X;
    }

    /// <summary>Registers a layer's hit test. It is called for each press that no layer of higher priority has claimed.</summary>
    public void RegistCtrlLayer(CtrlLayer layer, Func<Vector3, bool> isHit) => ctrlDir[layer] = isHit;

    /// <summary>Hands the rest of the current touch to another layer.</summary>
    public void SetCurCtrlLayer(CtrlLayer layer) => curCtrlLayer = layer;

    /// <summary>Restarts the idle countdown.</summary>
    public void SetTickCounting()
    {
        tick = tickMax;
        tickReset?.Invoke();
    }

    protected override void Created()
    {
        startMoveDis = Screen.Size.X * 0.01f;
        Native.NativeBridgeCom.Get.Dispatching += SetTickCounting;
    }

    void IUpdate.Update(in Tick frame)
    {
        frameSeconds = frame.Seconds;
        var touches = Input.Touches;
        if (touches.Length is >= 1 and <= 3) SetTickCounting();
        if (LayerCom.Get.layers.Alive())
        {
            if (touches is [var only]) OneFinger(only);
            else if (touches.Length is 2 or 3) SeveralFingers(touches);
            if (iClick is { Ended: false } && HasKeyPress) CompleteClick();   // what the key does is meant for what was clicked
        }
        CountIdle();
    }

    static bool HasKeyPress
    {
        get
        {
            foreach (ref readonly var e in Input.Events)
                if (e.Kind == InputKind.KeyDown) return true;
            return false;
        }
    }

    // The main loop skips frames while idle, so a long frame counts as several.
    void CountIdle()
    {
        if (tick == 0) return;
        tick = Math.Max(0, tick - Math.Max(1, (int)MathF.Round(frameSeconds * 60)));
        if (tick == 0) tickTimeout?.Invoke();
    }

    CtrlLayer GetCtrlLayer(Vector2 screen, Vector3 position)
    {
        UiEvents.HitAll(screen, _raycastResults);
        if (UiEvents.Selected != null || _raycastResults.Count > 0) return CtrlLayer.UI;
        // Under the gizmo may lie the object to bind to, or the place for a new one.
        if (IsFinding || isGrabObj) return CtrlLayer.Camera;
        if (Claims(CtrlLayer.Subline, position)) return CtrlLayer.Subline;
        return Claims(CtrlLayer.IKOrFK, position) ? CtrlLayer.IKOrFK : CtrlLayer.Camera;
    }

    bool Claims(CtrlLayer layer, Vector3 position) => ctrlDir.TryGetValue(layer, out var isHit) && isHit(position);
}
