using Tovix.Platform;

namespace RuruzAdi;

/// <summary>One cell of the menus: a look, and a behaviour that its record chooses.</summary>
public sealed class CommonButton : Component, IRowCell, IPointerDown, IPointerUp
{
    const string Template = "Prefab/UIPrefabs/ButtonView";
    const float TextInset = 4;

    PointerEvent? pointer;
    Routine? press;

    static CommonButton() => Templates.Add(Template, static root =>
    {
        root.Fix(ButtonDefines.buttionWidth, ButtonDefines.buttionWidth);
        var face = root.Add<Image>(i => (i.Color, i.Corner, i.HitTarget) = (ButtonDefines.unSelectAColor, Look.Corner, true));
        var label = root.New("text").Fill(TextInset).Add<Label>();
        var input = root.New("input").Fill(TextInset).Add<TextInput>(t => { t.View = label; t.Enabled = false; });
        var dot = Kit.Dot(root);
        dot.Object.Active = false;
        var view = root.Add<BaseButtonView>(v => (v.background, v.text, v.inputField, v.circel) = (face, label, input, dot));
        view.SizeFor(value: false);
        root.Add<CommonButton>(b => b.view = view);
    });

    [Template] public BaseButtonView view { get; private set; } = null!;
    public BaseButton? button { get; private set; }

    /// <summary>The events go out before the record's own, each with the parameter of the same place.</summary>
    public static CommonButton Create(Transform? parent, ButtonParams parms, IWidgetKey[]? events = null, object[]? parameters = null)
    {
        var made = Bare(parent);
        made.Init(parms, events, parameters);
        return made;
    }

    /// <summary>Does nothing until it is refreshed with a type.</summary>
    internal static CommonButton Bare(Transform? parent) => Templates.Make(Template, parent)!.Get<CommonButton>()!;

    public void Init(ButtonParams parms, IWidgetKey[]? events = null, object[]? parameters = null)
    {
        var name = parms.name ?? throw new ArgumentException("A button needs a name");
        Object.Name = name;
        view.SetName(name);
        button = Behave(parms.type) ?? throw new ArgumentException($"The button \"{name}\" has no type");
        if (parms.buttonViews != null) button.buttonViews = parms.buttonViews;
        button.names = name.Split('/');
        button.Renamed(name);
        if (events != null && parameters != null && events.Length == parameters.Length)
            for (var i = 0; i < events.Length; i++) button.AddEvent(events[i], parameters[i]);
        if (parms.newEvent != null) button.AddEvent(parms.newEvent, parms.eventParms);
        button.SwitchState(parms.beginState);
    }

    /// <summary>Changes what the record names: type, name, state. A new type posts the record's event alone.</summary>
    public void Refesh(ButtonParams parms)
    {
        if (parms.type != ButtonType.None)
        {
            button?.Clear();
            button = Behave(parms.type);
            if (parms.newEvent != null) button?.AddEvent(parms.newEvent, parms.eventParms);
        }
        if (parms.name is { } name)
        {
            Object.Name = name;
            var names = name.Split('/');
            view.SetName(names[0]);
            if (button != null) button.names = names;
            button?.Renamed(names[0]);
        }
        if (parms.beginState != ButtonState.None) button?.SwitchState(parms.beginState);
    }

    BaseButton? Behave(ButtonType type) => type switch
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
        if (button == null) return;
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
            button?.OnPress(e);
            yield return Wait.Frame;
        }
    }

    void IPointerUp.PointerUp(PointerEvent e)
    {
        if (pointer == null) return;
        pointer = null;
        press?.Stop();
        button?.OnPress(e);   // it may have moved since the last frame
        button?.OnPressEnd();
    }
}
