/*
 * Joins a view to the behaviour object chosen by a ButtonParams record and passes pointer input
 * and state changes on to it. Init sets the whole button up, while Refesh applies only the fields
 * that are set. A press runs from PointerDown, through a routine that calls OnPress each frame, to
 * EndPress, which release, a second finger and turning off all use. Before set-up and after Clear,
 * button is null and the forwarding methods do nothing.
 */
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A menu button. It combines a view with the behaviour that its <see cref="ButtonParams"/> select.</summary>
public sealed partial class CommonButton : Component, IRowCell, IPointerDown, IPointerUp
{
    const string Template = "Prefab/UIPrefabs/ButtonView";
    const float TextInset = 4;

    /// <summary>
    /// The press in progress, or null. At most one pointer is followed, and IsInUse reads this too.
    /// </summary>
    PointerEvent? pointer;
    Routine? press;

    static CommonButton() => Templates.Add(Template, static root =>
    {
        root.Fix(ButtonDefines.buttionWidth, ButtonDefines.buttionWidth);
        var face = root.AddImage(ButtonDefines.unSelectAColor, Look.Corner, hitTarget: true);
        var label = root.New("text").Fill(TextInset).Add<Label>();
        // The field uses the caption's label as its view and stays disabled until an input style
        // enables it.
        var input = root.New("input").Fill(TextInset).Add<TextInput>(t =>
        {
            t.View = label;
            t.Enabled = false;
        });
        var dot = Kit.Dot(root);
        dot.Object.Active = false;
        var view = root.Add<BaseButtonView>(v =>
        {
            v.background = face;
            v.text = label;
            v.inputField = input;
            v.circel = dot;
        });
        view.SetFontSizeFor(value: false);
        root.Add<CommonButton>(b => b.view = view);
    });

    [Template] public BaseButtonView view { get; private set; } = null!;
    public BaseButton? button { get; private set; }

    /// <summary>Creates a button. The extra events are posted before its own, each with the parameter at the same index.</summary>
    public static CommonButton Create(Transform? parent, ButtonParams parms, IWidgetKey[]? events = null, object[]? parameters = null)
    {
        var made = Bare(parent);
        made.Init(parms, events, parameters);
        return made;
    }

    /// <summary>Creates a button without behaviour, to be set up by <see cref="Init"/> or <see cref="Refesh"/>.</summary>
    internal static CommonButton Bare(Transform? parent) => Templates.Make(Template, parent)!.Get<CommonButton>()!;

    public void Init(ButtonParams parms, IWidgetKey[]? events = null, object[]? parameters = null)
    {
        // A null name or the type None throws, since the record must be complete here; Refesh
        // accepts both as "unchanged".
        var name = parms.name ?? throw new ArgumentException("A button needs a name");
        Record = parms;
        Object.Name = name;
        view.SetName(name);
        view.IsDim = parms.hasNoEffect;
        view.background.HitTarget = name != BaseButtonView.Spacer;
        button = CreateBehaviour(parms.type) ?? throw new ArgumentException($"The button \"{name}\" has no type");
        if (parms.buttonViews != null) button.buttonViews = parms.buttonViews;
        button.names = name.Split('/');
        button.OnCaptionChanged(name);
        // Row events go in before the button's own, and a duplicate key keeps its first parameter:
        // with row event A and 1, a newEvent A with 2 is posted once, with 1. Arrays of different
        // lengths add nothing.
        if (events != null && parameters != null && events.Length == parameters.Length)
            for (var i = 0; i < events.Length; i++) button.AddEvent(events[i], parameters[i]);
        if (parms.newEvent != null) button.AddEvent(parms.newEvent, parms.eventParms);
        button.SwitchState(parms.beginState);
        if (parms.hasNoEffect) button.Disable();
        // Taken last, so that Update can compare it with the present state and text and notice
        // what the user has changed since.
        initial = (CurrentState(), view.GetText());
    }

    /// <summary>Applies the type, name and state that are set in the parameters. A new type discards all earlier events.</summary>
    public void Refesh(ButtonParams parms)
    {
        // Merged first because the steps below read hasNoEffect from Record. Without a type in
        // parms, the old record's hasNoEffect stays in force.
        MergeRecord(parms);
        view.IsDim = Record.hasNoEffect;
        if (parms.type != ButtonType.None)
        {
            button?.Clear();
            button = CreateBehaviour(parms.type);
            if (parms.newEvent != null) button?.AddEvent(parms.newEvent, parms.eventParms);
        }
        if (parms.name is { } name)
        {
            Object.Name = name;
            var names = name.Split('/');
            // Only the first part is shown: "a/b" gives the caption "a", and both parts stay in
            // names.
            view.SetName(names[0]);
            if (button != null) button.names = names;
            button?.OnCaptionChanged(names[0]);
        }
        if (parms.beginState != ButtonState.None) button?.SwitchState(parms.beginState);
        if (Record.hasNoEffect) button?.Disable();
        initial = (CurrentState(), view.GetText());
    }

    BaseButton? CreateBehaviour(ButtonType type) => type switch
    {
        ButtonType.SingleButton => new SingleButton(Object),
        ButtonType.ValueButton => new ValueButton(Object),
        ButtonType.InputButton => new InputButton(Object),
        ButtonType.SmallButton => new SmallButton(Object),
        ButtonType.GroupToggle or ButtonType.GroupToggle2 => new GroupToggle(Object),
        ButtonType.SingleToggle => new SingleToggle(Object),
        ButtonType.ExtendToggle => new ExtendToggle(Object),
        ButtonType.EmptyButton => new EmptyButton(Object),
        ButtonType.SwitchButton => new SwitchButton(Object),
        _ => null,
    };

    public void SwitchState(ButtonState state) => button?.SwitchState(state);
    public ButtonState CurrentState() => button?.curState ?? ButtonState.None;
    public bool IsSelected() => button?.isSelected ?? false;
    public float GetWidth() => ButtonDefines.buttionWidth;

    public void Clear()
    {
        button?.Clear();
        button = null;
    }

    public void AddEvent(IWidgetKey key, object? parameter = null) => button?.AddEvent(key, parameter);
    public void AddEvents(params IWidgetKey[] keys) => Array.ForEach(keys, key => AddEvent(key));
    public void RemoveEvent(IWidgetKey key) => button?.RemoveEvent(key);
    public void RemoveEvents(params IWidgetKey[] keys) => Array.ForEach(keys, RemoveEvent);

    void IPointerDown.PointerDown(PointerEvent e)
    {
        if (button == null || Record.hasNoEffect) return;
        // The first finger's press ends here, so its later release no longer matches pointer and
        // is ignored.
        if (pointer != null) EndPress(pointer);   // by another finger
        if (button.KeepsDrag) e.KeepDrag();
        pointer = e;
        button.OnPressBegin(e);
        press?.Stop();
        press = Start(Press(e));
    }

    IEnumerator<Wait> Press(PointerEvent e)
    {
        while (true)
        {
            // The field is read anew each frame because a listener may clear or replace the
            // behaviour during the press. The loop itself has no end; EndPress stops the routine.
            button?.OnPress(e);
            yield return Wait.Frame;
        }
    }

    void IPointerUp.PointerUp(PointerEvent e)
    {
        if (e == pointer) EndPress(e);
    }

    // A hidden button gets no release.
    protected override void TurnedOff()
    {
        if (pointer != null) EndPress(pointer);
    }

    void EndPress(PointerEvent e)
    {
        // Cleared before the callbacks: if one of them hides the button, TurnedOff finds no
        // pointer and the press does not end twice.
        pointer = null;
        press?.Stop();
        button?.OnPress(e);   // The pointer may have moved since the last frame.
        button?.OnPressEnd();
    }
}
