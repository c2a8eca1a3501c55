/*
 * Turns clicks on a small bar into model events; the poses and bones themselves are changed by
 * whoever listens to MODEL_EVENT. Init builds the bar, and its caption line doubles as the handle
 * by which it is dragged.
 */
using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A toolbar that resets the current model's pose and switches its extra bones.</summary>
public sealed class ikView : BaseView
{
    const float DragFactor = 0.5f;

    Toggle fbToggle = null!;
    Toggle boneToggle = null!;

    /// <summary>The current model when the toolbar was last shown.</summary>
    public Transform? selectTarger { get; private set; }

    static ikView() => LegacyWindow.Register<ikView>();

    protected override void Init()
    {
        var drag = rect.Line("IK 工具", cells: 4);
        drag.HitTarget = true;
        EventManager.AddTrigger(TriggerKind.Drag, drag, e => OnDrag(e!.Moved));
        var row = rect.Row();
        row.Button("初始姿势").Clicked += SetTpose;
        row.Button("重置骨骼").Clicked += ResetBone;
        fbToggle = row.Toggle("全身IK");
        fbToggle.Changed += _ => SwitchIK();
        boneToggle = row.Toggle("更多骨骼");
        // Set before the handler is attached, so that showing the stored state does not post
        // SWITCH_BONE.
        boneToggle.IsOn = ModModel.Instance.isShowSpine;
        boneToggle.Changed += _ => SwitchBone();
    }

    public override void OnShow()
    {
        base.OnShow();
        // Without a current model the previous target is kept.
        selectTarger = ModModel.Instance.model?.Transform ?? selectTarger;
    }

    /// <summary>
    /// The bar moves by half the pointer's distance: 10 pixels to the right add 5 to X. Z is forced
    /// back to 0.
    /// </summary>
    void OnDrag(Vector2 movedPx) => rect.LocalPosition = (rect.LocalPosition + new Vector3(movedPx * DragFactor, 0)) with { Z = 0 };

    public static void SetTpose() => EventManager.Post(MODEL_EVENT.RESET_T_POSE);
    public static void ResetBone() => EventManager.Post(MODEL_EVENT.RESET_BONE);
    public void SwitchIK() => EventManager.Post(MODEL_EVENT.SWITCH_IK, fbToggle.IsOn);
    public void SwitchBone() => EventManager.Post(MODEL_EVENT.SWITCH_BONE, boneToggle.IsOn);
}
