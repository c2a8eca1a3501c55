using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Lights up under the finger and posts at the click.</summary>
public abstract class PushingButton : BaseButton
{
    readonly PushButton button;
    readonly ButtonView idle;

    protected PushingButton(SceneObject item, ButtonView idle) : base(item)
    {
        this.idle = idle;
        button = item.Add<PushButton>();
        button.Clicked += () => OnClick(true);
    }

    public override void OnPressBegin(PointerEvent e)
    {
        if (curState != ButtonState.Disable) SwitchState(ButtonState.Pressing);
    }

    public override void OnPressEnd()
    {
        if (curState != ButtonState.Disable) SwitchState(ButtonState.UnSelected);
    }

    public override void SwitchState(ButtonState state)
    {
        base.SwitchState(state);
        switch (state)
        {
            case ButtonState.Enable or ButtonState.UnSelected:
                if (idle != ButtonView.Click1) button.Interactable = true;   // small ones wake up only with a new record
                view.SwitchView(idle);
                break;
            case ButtonState.Disable:
                button.Interactable = false;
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

public sealed class SingleButton(SceneObject item) : PushingButton(item, ButtonView.UnSelectedB);

public sealed class SmallButton(SceneObject item) : PushingButton(item, ButtonView.Click1);

/// <summary>Keeps its place in the row and shows nothing.</summary>
public sealed class EmptyButton : BaseButton
{
    public EmptyButton(SceneObject item) : base(item) => item.Active = false;
}
