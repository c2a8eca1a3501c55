using Tovix.Platform;

namespace RuruzAdi;

/// <summary>
/// A button that moves on to the next of four states with each click, and posts the state's number from 0 to 3. No
/// <see cref="ButtonType"/> stands for it: construct it on the object of a button that has no behaviour.
/// </summary>
public sealed class OverViewToggle : BaseButton
{
    static readonly ButtonState[] Steps = [ButtonState.UnSelected, ButtonState.Selected, ButtonState.Pressing, ButtonState.Enable];

    readonly PushButton button;
    int step = 2;

    public OverViewToggle(SceneObject item) : base(item)
    {
        buttonViews = [ButtonView.Disable, ButtonView.OverViewHide, ButtonView.OverViewShow];
        button = item.Add<PushButton>();
        button.Clicked += () => SwitchState(Steps[(step + 1) % Steps.Length]);
        SwitchState(Steps[step]);
    }

    public override void Enable() => button.Interactable = true;
    public override void Disable() => button.Interactable = false;

    public override void SwitchState(ButtonState state)
    {
        base.SwitchState(state);
        if (state == ButtonState.Disable)
        {
            Disable();
            view.SwitchView(buttonViews[0]);
        }
        if (!Steps.Contains(state)) return;
        step = Array.IndexOf(Steps, state);
        Enable();
        view.SwitchView(buttonViews[state == ButtonState.UnSelected ? 1 : 2]);
        PostValue(step);
    }

    public override void Clear()
    {
        base.Clear();
        button.DestroyNow();
    }
}
