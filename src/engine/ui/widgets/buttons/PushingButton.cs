using Tovix.Platform;

namespace RuruzAdi;

/// <summary>
/// A button that is highlighted while pressed and posts its events on a click. The highlight stays on one that is set up as selected,
/// because it stands for what is in use.
/// </summary>
public abstract class PushingButton : BaseButton
{
    readonly PushButton button;
    readonly ButtonView idle;
    readonly ButtonState released;
    bool wasSelected;

    protected PushingButton(SceneObject item, ButtonView idle, ButtonState released) : base(item)
    {
        this.idle = idle;
        this.released = released;
        button = item.Add<PushButton>();
        button.Clicked += () => OnClick(true);
    }

    public override void OnPressBegin(PointerEvent e)
    {
        if (curState == ButtonState.Disable) return;
        wasSelected = curState == ButtonState.Selected;
        SwitchState(ButtonState.Pressing);
    }

    public override void OnPressEnd()
    {
        if (curState != ButtonState.Disable) SwitchState(wasSelected ? ButtonState.Selected : released);
    }

    public override void Enable() => button.Interactable = true;
    public override void Disable() => button.Interactable = false;

    public override void SwitchState(ButtonState state)
    {
        base.SwitchState(state);
        switch (state)
        {
            case ButtonState.Enable or ButtonState.UnSelected:
                // A disabled small button is only re-enabled by a refresh that sets its type.
                if (idle != ButtonView.Click1) Enable();
                view.SwitchView(idle);
                break;
            case ButtonState.Selected:
                view.SwitchView(ButtonView.Selected1);
                break;
            case ButtonState.Disable:
                Disable();
                view.SwitchView(ButtonView.Disable);
                break;
            case ButtonState.Pressing:
                view.SwitchView(ButtonView.Pressed);
                break;
        }
    }

    public override void Clear()
    {
        base.Clear();
        button.DestroyNow();
    }
}

public sealed class SingleButton(SceneObject item) : PushingButton(item, ButtonView.UnSelectedB, ButtonState.UnSelected);

public sealed class SmallButton(SceneObject item) : PushingButton(item, ButtonView.Click1, ButtonState.Enable);

/// <summary>An invisible spacer in a row.</summary>
public sealed class EmptyButton : BaseButton
{
    public EmptyButton(SceneObject item) : base(item) => item.Active = false;
}
