using System.Numerics;
using Tovix.Platform;
using Tovix3;
using Zarn;

namespace RuruzAdi;

public static class TOUCH_EVENT
{
    public static readonly EventKey GIZMO_BEGIN = new();
    public static readonly EventKey GIZMO_END = new();
    public static readonly EventKey GIZMO_DRAG = new();
}

/// <summary>Connects gestures and gizmo drags to the older views. The editor does not create it.</summary>
public sealed class TouchManager : BaseManager
{
    public override void Init() => Add<LongPressRecognizer>().Changed += LongPressGestureUpdated;

    static void LongPressGestureUpdated(bool isPressed, Vector2 pixel) =>
        EventManager.Post(UIEvent.SHOW_TOOLS_PANEL, isPressed, isPressed ? pixel : Vector2.Zero);

    /// <summary>
    /// Makes the tapped object the current model. The tap must go through a UI element that is named neither "home" nor "touch".
    /// </summary>
    public static void OnTapPlayer(Vector2 pixel)
    {
        List<RectNode> elements = [];
        UiEvents.HitAll(pixel, elements);
        if (elements.TrueForAll(static element => element.Object.Name is "home" or "touch")) return;
        var isHit = Physics.Ray(LayerCom.Get.mainCamera.RayAt(pixel), out var hit);
        if (isHit) Log.Info(hit.Object.Name);
        ModModel.Instance.model = isHit ? hit.Object : null;
    }

    public static void OnGizmoPostDragBegin(Gizmo gizmo, int handleId) => EventManager.Post(TOUCH_EVENT.GIZMO_BEGIN);
    public static void OnGizmoPostDrag(Gizmo gizmo, int handleId) => EventManager.Post(TOUCH_EVENT.GIZMO_DRAG);
    public static void OnGizmoPostDragEnd(Gizmo gizmo, int handleId) => EventManager.Post(TOUCH_EVENT.GIZMO_END);

    public static void ClearGizmo() => ModelManager.ClearGizmo();
}
