using System.Numerics;
using Tovix.Platform;
using VuVOD;

namespace Tovix3;

/// <summary>
/// Makes gestures of the touches on the 3D view: once a frame it recognises them, decides at each press whom the touch
/// belongs to, tells those who listen, and moves the working camera. Positions are pixels of the working camera's picture.
/// </summary>
public sealed partial class InputCom : ComSingleton<InputCom>, IUpdate
{
    const int tickMax = 60;

    internal readonly Dictionary<CtrlLayer, Func<Vector3, bool>> ctrlDir = [];
    readonly List<RectNode> _raycastResults = [];
    float frameSeconds;
    int tick;

    /// <summary>Nothing was touched or sent for sixty frames.</summary>
    public event Action? tickTimeout;
    /// <summary>Something was touched or sent in this frame.</summary>
    public event Action? tickReset;

    /// <summary>One finger came down outside the interface, and left.</summary>
    public event Action<Vector3>? onClickDownEvt, onClickUpEvt;
    /// <summary>One finger tapped, and did not tap again.</summary>
    public event Action<Vector3>? onClickEvt;
    public event Action<Vector3>? onOneTouchBeginEvt, onOneTouchEndEvt;
    /// <summary>Also gets how far the finger went since the last frame, in pixels of the window.</summary>
    public event Action<Vector3, Vector2>? onOneTouchMoveEvt;

    /// <summary>Off: no overlays over the scene, on any camera.</summary>
    public bool isShowGL { get; set; } = true;
    public InputMode inputMode { get; set; }
    public CtrlLayer curCtrlLayer { get; set; }

    /// <summary>The working camera.</summary>
    public Camera optCamera => LayerCom.Get.mainCamera;
    public Transform curCameraTran => optCamera.Transform;

    /// <summary>Where the only finger is, or the pointer, in pixels of the window.</summary>
    public Vector2 PointerPosition => Input.Touches is [var finger] ? finger.Position : Input.Pointer;

    /// <summary>The same in the working camera's picture.</summary>
    public Vector3 MousePosition => GetPosByCamera(new(PointerPosition, 0));

    /// <summary>From pixels of the window to those of the working camera's picture.</summary>
    public Vector3 GetPosByCamera(Vector3 screen)
    {
        if (!LayerCom.Get.IsViewModeCamera) return screen;
        var view = LayerCom.Get.OffsetRect;   // its width is a scale
        return (screen - new Vector3(view.Min, 0)) * view.Size.X;
    }

    /// <summary>At each press the layer's test is asked whether the touch is its own, unless a layer before it wants it.</summary>
    public void RegistCtrlLayer(CtrlLayer layer, Func<Vector3, bool> isHit) => ctrlDir[layer] = isHit;

    /// <summary>For whoever takes over the rest of the touch at a press.</summary>
    public void SetCurCtrlLayer(CtrlLayer layer) => curCtrlLayer = layer;

    /// <summary>Something happened: the idle counter begins anew.</summary>
    public void SetTickCounting()
    {
        tick = tickMax;
        tickReset?.Invoke();
    }

    protected override void Created() => startMoveDis = Screen.Size.X * 0.01f;

    void IUpdate.Update(in Tick frame)
    {
        frameSeconds = frame.Seconds;
        var touches = Input.Touches;
        if (touches.Length is >= 1 and <= 3) SetTickCounting();
        if (LayerCom.Get.layers.Alive())
            switch (touches)
            {
                case [var only]: OneFinger(only); break;
                case [var a, var b]: TwoFingers(a, b); break;
                case [_, _, _]: ThreeFingers(touches); break;
            }
        CountIdle();
    }

    // The loop leaves out frames while nothing happens: a long one counts for those.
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
        if (IsFinding) return CtrlLayer.Camera;   // what one looks for may lie under a handle
        if (Claims(CtrlLayer.Subline, position)) return CtrlLayer.Subline;
        return Claims(CtrlLayer.IKOrFK, position) ? CtrlLayer.IKOrFK : CtrlLayer.Camera;
    }

    bool Claims(CtrlLayer layer, Vector3 position) => ctrlDir.TryGetValue(layer, out var isHit) && isHit(position);

    // One by one: a listener that fails must neither silence the others nor leave the gesture half done.
    static void Tell(Action<Vector3>? listeners, Vector3 position)
    {
        foreach (var listener in Delegate.EnumerateInvocationList(listeners))
            try { listener(position); }
            catch (Exception e) { Log.Error($"{listener.Target} failed at a gesture", e); }
    }
}
