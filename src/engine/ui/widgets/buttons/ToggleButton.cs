/*
 * Connects the platform's Toggle to the button states and leaves the look to the sealed variants.
 * When the toggle changes, the event is posted through OnClick first, and only then do
 * SwitchState, Show and Paint bring the display up to date. A direct call of SwitchState sets the
 * toggle silently instead. In a group, Show also updates the toggle that was lit before.
 * SwitchedOn is shared by all instances and is set only around OnClick.
 */
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A button with an on/off state, which it posts on every change.</summary>
public abstract class ToggleButton : BaseButton
{
    readonly Toggle toggle;

    /// <summary>The toggle that is posting that the user has switched it on; null at any other time.</summary>
    public static CommonButton? SwitchedOn { get; private set; }

    protected ToggleButton(SceneObject item, bool grouped) : base(item)
    {
        toggle = item.Add<Toggle>(t => t.Group = grouped ? item.Above<ToggleGroup>() : null);
        toggle.Changed += isOn =>
        {
            // A listener may switch another toggle while this one is posting, so the previous
            // value is kept and put back, even when OnClick throws.
            var outer = SwitchedOn;
            SwitchedOn = isOn ? item.Get<CommonButton>() : null;
            try
            {
                OnClick(isOn);
            }
            finally
            {
                SwitchedOn = outer;
            }
            // A listener may have replaced this behaviour during the post, and painting now would
            // overwrite what its successor shows.
            if (IsDetached) return;
            isSelected = !isOn;
            SwitchState(isOn ? ButtonState.Selected : ButtonState.UnSelected);
        };
    }

    public override void Enable() => toggle.Interactable = true;
    public override void Disable() => toggle.Interactable = false;

    public override void SwitchState(ButtonState state)
    {
        base.SwitchState(state);
        switch (state)
        {
            case ButtonState.Enable or ButtonState.UnSelected: Show(ButtonState.UnSelected, on: false); break;
            case ButtonState.Selected: Show(state, on: true); break;
            case ButtonState.Disable:
                Disable();
                Paint(state);
                break;
        }
    }

    void Show(ButtonState state, bool on)
    {
        // A disabled radio button is only re-enabled by a refresh that sets its type.
        if (toggle.Group == null) Enable();
        // Read before SetSilently, after which Lit would no longer give the previous toggle. The
        // nested SwitchState passes on: false, so it looks for no further toggle and the recursion
        // ends after one step.
        var before = on && toggle.Group?.Lit is { } lit && lit != toggle ? lit : null;
        toggle.SetSilently(on);
        // The group turned the previous toggle off silently, so its appearance has to be updated here.
        before?.Get<CommonButton>()?.SwitchState(ButtonState.UnSelected);
        Paint(state);
    }

    protected abstract void Paint(ButtonState state);

    /// <summary>
    /// A name with too few parts leaves the caption as it is: a disabled GroupToggle with two parts
    /// asks for part 2 and keeps its text.
    /// </summary>
    protected void Caption(int part)
    {
        if (names.Length > part) view.SetName(names[part]);
    }

    public override void Clear()
    {
        base.Clear();
        toggle.DestroyNow();
    }
}

public sealed class SingleToggle(SceneObject item) : ToggleButton(item, grouped: false)
{
    protected override void Paint(ButtonState state)
    {
        Caption(state == ButtonState.Selected ? 1 : 0);
        view.SwitchView(buttonViews[state switch { ButtonState.Disable => 0, ButtonState.Selected => 2, _ => 1 }]);
    }
}

public sealed class GroupToggle(SceneObject item) : ToggleButton(item, grouped: true)
{
    protected override void Paint(ButtonState state)
    {
        Caption(state switch { ButtonState.Disable => 2, ButtonState.Selected => 1, _ => 0 });
        view.SwitchView(buttonViews[state switch { ButtonState.Disable => 0, ButtonState.Selected => 2, _ => 1 }]);
    }
}

public sealed class ExtendToggle(SceneObject item) : ToggleButton(item, grouped: true)
{
    protected override void Paint(ButtonState state)
    {
        // Disabling keeps the value from the last on or off state.
        if (state != ButtonState.Disable) isSelected = state != ButtonState.Selected;
        view.SwitchView(state switch
        {
            ButtonState.Disable => ButtonView.Disable,
            ButtonState.Selected => ButtonView.SelectedB,
            _ => ButtonView.UnSelectedB,
        });
    }
}
