using Tovix.Platform;
using static RuruzAdi.PanelTools;

namespace RuruzAdi;

/// <summary>Deletes, hides, copies and replaces the selected figure, and opens its constraints.</summary>
public sealed class ActorView : ReplaceableView
{
    Toggle? constrTog;
    ConstraintPanel? constraintPanel;

    static ActorView() => LegacyWindow.RegisterLow<ActorView>();

    protected override void Init()
    {
        rect.Toolbar("人偶", Delete, Button("显示隐藏", BtnShowHide), Button("复制", BtnCopy),
            row => constrTog = row.Toggle("约束"), Replace(RES_TYPE.actor));
        constrTog!.Changed += ShowConstraints;
    }

    // The constraints have a window of their own, which must not outlast this one.
    protected override void TurnedOff()
    {
        base.TurnedOff();
        constrTog?.IsOn = false;
    }

    public override void OnHide()
    {
        base.OnHide();
        EventManager.Post(MODEL_EVENT.OPEN_IK_CTRL, false);
    }

    void ShowConstraints(bool isOn)
    {
        if (constraintPanel.Alive()) constraintPanel.Dispose();
        constraintPanel = isOn ? CreateView<ConstraintPanel>() : null;
    }

    public static void BtnShowHide() => EventManager.Post(MODEL_EVENT.SHOW_HIDE_ACTOR);
    public static void BtnCopy() => EventManager.Post(MODEL_EVENT.ON_COPY_OBJ);
}
