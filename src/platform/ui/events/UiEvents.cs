using System.Numerics;

namespace Tovix.Platform;

/// <summary>Gives pointer and keys to the interface, in the frame's second step.</summary>
public static class UiEvents
{
    static readonly List<UiPointer> pointers = [];
    static readonly List<RectNode> hits = [];

    /// <summary>The control that was pressed last, until a press anywhere else.</summary>
    public static RectNode? Selected
    {
        get => field.Alive() ? field : null;
        set
        {
            var before = Selected;
            if (before == value) return;
            field = value;
            if (before != null) Send<ISelect>(before, static (s, _) => s.Selected(false), null);
            if (value != null) Send<ISelect>(value, static (s, _) => s.Selected(true), null);
        }
    }

    /// <summary>The mouse is over something that takes presses.</summary>
    public static bool PointerOver => Hit(Input.Pointer) != null;

    /// <summary>Somebody types.</summary>
    public static bool Editing => TextInput.Edited != null;

    /// <summary>After every press, with what it hit: for lists that close at a press elsewhere.</summary>
    internal static event Action<RectNode?>? Pressed;

    /// <summary>Everything under a pixel of the window that takes presses, topmost first.</summary>
    public static void HitAll(Vector2 pixel, List<RectNode> into) => Search(pixel, into, all: true);

    /// <summary>The topmost of them.</summary>
    internal static RectNode? Hit(Vector2 pixel)
    {
        Search(pixel, hits, all: false);
        return hits.Count > 0 ? hits[0] : null;
    }

    static void Search(Vector2 pixel, List<RectNode> into, bool all)
    {
        into.Clear();
        for (var i = Canvas.All.Count - 1; i >= 0; i--)
        {
            var graphics = Canvas.All[i].Graphics;
            for (var k = graphics.Count - 1; k >= 0; k--)
            {
                if (!graphics[k].Showing.Clip.Contains(pixel) || !graphics[k].Hits(pixel)) continue;
                into.Add(graphics[k].Node);
                if (!all) return;
            }
        }
    }

    internal static void Deliver()
    {
        if (Window.IsOpen) Canvas.Follow(Window.SizePx);
        foreach (ref var e in Input.Events)
            switch (e.Kind)
            {
                case InputKind.Down when e.Button == 0: e.Taken = Press(e); break;
                case InputKind.Down or InputKind.Wheel: Other(ref e); break;
                case InputKind.Move: e.Taken = Of(e.Pointer).Move(e.Position); break;
                case InputKind.Up when e.Button == 0: e.Taken = Of(e.Pointer).Release(e.Position); break;
                case InputKind.Cancel: foreach (var pointer in pointers) pointer.Cancel(); break;
                case InputKind.KeyDown or InputKind.Text or InputKind.Compose when TextInput.Edited is { } edited:
                    edited.Take(e);
                    e.Taken = true;
                    break;
            }
    }

    static UiPointer Of(int id)
    {
        foreach (var pointer in pointers)
            if (pointer.Id == id) return pointer;
        pointers.Add(new(id));
        return pointers[^1];
    }

    static bool Press(in InputEvent e)
    {
        LeaveEdit(e.Position);
        var hit = Hit(e.Position);
        Selected = ControlAt(hit)?.Node;
        Pressed?.Invoke(hit);
        Of(e.Pointer).Press(hit.Alive() ? hit : null, e);
        return hit != null;
    }

    // Right and middle button and the wheel: the interface swallows them wherever something is hit.
    static void Other(ref InputEvent e)
    {
        e.Taken = Hit(e.Position) != null;
        if (e.Taken && e.Kind == InputKind.Wheel) Of(e.Pointer).Wheel(Hit(e.Position), e);
        if (e.Taken) return;
        LeaveEdit(e.Position);
        Selected = null;
        Pressed?.Invoke(null);
    }

    // Before the hit is looked for: the end of an edit often rebuilds a row, and the press must find the new button.
    static void LeaveEdit(Vector2 pixel)
    {
        if (TextInput.Edited is not { } edited || Hit(pixel) == edited.Node) return;
        edited.EndEdit();
        Layout.Run();
    }

    /// <summary>The nearest switched-on control, from the hit upward.</summary>
    internal static IControl? ControlAt(RectNode? hit)
    {
        for (Transform? t = hit; t != null; t = t.Parent)
            if (ControlOn(t) is { } control) return control;
        return null;
    }

    internal static IControl? ControlOn(Transform node)
    {
        foreach (var component in node.Object.Components)
            if (component is IControl control && component.IsOn) return control;
        return null;
    }

    /// <summary>From the node upward, the first that has somebody for the event.</summary>
    internal static RectNode? Receiver<T>(RectNode? from) where T : class
    {
        for (Transform? t = from; t != null; t = t.Parent)
            foreach (var component in t.Object.Components)
                if (component is T && Takes<T>(component)) return t as RectNode;
        return null;
    }

    static bool Takes<T>(Component component) => component.IsOn && component switch
    {
        // Only waits for a click: presses and drags belong to the cell round it.
        TextInput { IsEdited: false } => typeof(T) == typeof(IPointerClick),
        // A row that shows all it has must not cost a shaky pen its tap.
        ScrollView view => view.Room > 0,
        _ => true,
    };

    internal static void Send<T>(RectNode? to, Action<T, PointerEvent> call, PointerEvent? e, Func<Component, bool>? only = null) where T : class
    {
        if (!to.Alive()) return;
        // By index: receivers add and remove components, and may destroy their own object.
        for (var i = 0; i < to.Object.Components.Count; i++)
        {
            var component = to.Object.Components[i];
            if (component is not T receiver || !Takes<T>(component) || only?.Invoke(component) == false) continue;
            try { call(receiver, e!); }
            catch (Exception failure) { Log.Error($"{component} failed at {typeof(T).Name}", failure); }
        }
    }
}
