using System.Numerics;

namespace Tovix.Platform;

/// <summary>Routes pointer and keyboard events to the UI, right after input is read.</summary>
public static class UiEvents
{
    static readonly List<UiPointer> pointers = [];
    static readonly List<RectNode> hits = [];

    /// <summary>The most recently pressed control. A press anywhere else clears it.</summary>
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

    /// <summary>Whether the mouse is over a UI hit target.</summary>
    public static bool PointerOver => Hit(Input.Pointer) != null;

    /// <summary>Whether a text input has the keyboard focus.</summary>
    public static bool Editing => TextInput.Focused?.IsEdited == true;

    /// <summary>Identifies the undo step that is being typed; null while nothing is typed.</summary>
    public static object? TypedStep => TextInput.Focused?.TypedStep;

    /// <summary>
    /// Passes on what has been typed so far, and editing goes on. Call this before anybody but the typist uses the scene. Returns true if
    /// there was something new: then the scene has it after the next frame, and the caller has to wait for that.
    /// </summary>
    public static bool CommitTyped() => TextInput.Focused?.Commit() == true;

    /// <summary>Ends editing as if the user had left the field.</summary>
    public static void EndEditing() => TextInput.Focused?.EndEdit();

    /// <summary>Ends the editing of a number that is meant for something else than what its field now stands for.</summary>
    public static void DropNumber()
    {
        if (TextInput.Focused is { Content: not TextContent.Free } number) number.Drop();
    }

    /// <summary>Raised on every press with the node hit, if any. Popups use it to close on an outside press.</summary>
    internal static event Action<RectNode?>? Pressed;

    /// <summary>Collects all hit targets under a window pixel, topmost first.</summary>
    public static void HitAll(Vector2 pixel, List<RectNode> into) => Search(pixel, into, all: true);

    /// <summary>The topmost hit target under a window pixel.</summary>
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
                if (!graphics[k].Placement.Clip.Contains(pixel) || !graphics[k].Hits(pixel)) continue;
                into.Add(graphics[k].Node);
                if (!all) return;
            }
        }
    }

    internal static void Deliver()
    {
        if (Window.IsOpen) Canvas.Follow(Window.SizePx);
        foreach (ref var e in Input.Events)
            try { Deliver(ref e); }
            catch (Exception failure) { Log.Error($"The interface failed at {e.Kind}", failure); }
    }

    static void Deliver(ref InputEvent e)
    {
        switch (e.Kind)
        {
            case InputKind.Down when e.Button == 0: e.Taken = Press(ref e); break;
            case InputKind.Down or InputKind.Wheel: HandleSecondary(ref e); break;
            case InputKind.Move: e.Taken = PointerFor(e.Pointer).Move(e.Position); break;
            case InputKind.Up when e.Button == 0: e.Taken = PointerFor(e.Pointer).Release(e.Position); break;
            case InputKind.Cancel:
                if (!Editing) TextInput.Focused = null;
                foreach (var pointer in pointers) pointer.Cancel();
                break;
            case InputKind.KeyDown or InputKind.Text or InputKind.Compose when TextInput.Focused is { } focused:
                e.Taken = focused.Take(e);
                break;
            case InputKind.KeyDown when Receiver<IKeyDown>(Selected) is { } control:
                e.Taken = control.Object.Get<IKeyDown>()!.KeyDown(e.Key);
                break;
        }
    }

    /// <summary>Called when the UI has moved, because a list may have scrolled below a resting pointer.</summary>
    internal static void UpdateHighlights()
    {
        foreach (var pointer in pointers) pointer.UpdateHighlight();
    }

    static UiPointer PointerFor(int id)
    {
        foreach (var pointer in pointers)
            if (pointer.Id == id) return pointer;
        pointers.Add(new(id));
        return pointers[^1];
    }

    static bool Press(ref InputEvent e)
    {
        LeaveEdit(e.Position);
        var hit = Hit(e.Position);
        Selected = ControlAt(hit)?.Node;
        Input.CountClicksOn(Selected ?? hit, ref e);
        Pressed?.Invoke(hit);
        PointerFor(e.Pointer).Press(hit.Alive() ? hit : null, e);
        return hit != null;
    }

    // Right button, middle button and wheel events are consumed whenever they are over the UI.
    static void HandleSecondary(ref InputEvent e)
    {
        e.Taken = Hit(e.Position) != null;
        if (e.Taken && e.Kind == InputKind.Wheel) PointerFor(e.Pointer).Wheel(Hit(e.Position), e);
        if (e.Taken) return;
        LeaveEdit(e.Position);
        Selected = null;
        Pressed?.Invoke(null);
    }

    // Runs before the hit test, because ending an edit often rebuilds a row and the press must hit the new button.
    static void LeaveEdit(Vector2 pixel)
    {
        if (TextInput.Focused is not { } focused || Hit(pixel) == focused.Node) return;
        focused.EndEdit();
        Layout.Run();
    }

    /// <summary>The nearest enabled control on the hit node or its ancestors.</summary>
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

    /// <summary>The nearest of the node and its ancestors that handles the event.</summary>
    internal static RectNode? Receiver<T>(RectNode? from) where T : class
    {
        for (Transform? t = from; t != null; t = t.Parent)
            foreach (var component in t.Object.Components)
                if (component is T && Handles<T>(component)) return t as RectNode;
        return null;
    }

    static bool Handles<T>(Component component) => component.IsOn && component switch
    {
        // Until editing starts it handles only clicks; presses and drags go to the enclosing cell.
        TextInput { IsEdited: false } => typeof(T) == typeof(IPointerClick),
        // With nothing to scroll it ignores drags, so that a slightly moving pen still clicks.
        ScrollView view => view.MaxOffset > 0,
        _ => true,
    };

    internal static void Send<T>(RectNode? to, Action<T, PointerEvent> call, PointerEvent? e, Func<Component, bool>? only = null)
        where T : class
    {
        if (!to.Alive()) return;
        // Indexed loop, because handlers may add or remove components or destroy the object.
        for (var i = 0; i < to.Object.Components.Count; i++)
        {
            var component = to.Object.Components[i];
            if (component is not T receiver || !Handles<T>(component) || only?.Invoke(component) == false) continue;
            try { call(receiver, e!); }
            catch (Exception failure) { Log.Error($"{component} failed at {typeof(T).Name}", failure); }
        }
    }
}
