/*
 * Turns the live UI into a flat list of snapshots and simulates clicks on it. Read and Tap both
 * walk each canvas from its root, parents before children, and skip inactive subtrees. Both use
 * Reached, which asks UiEvents what lies at a node's centre, so a covered control is listed as out
 * of reach and cannot be tapped by caption. Taps go through Input as pointer events, not straight
 * to the control.
 */
using System.Numerics;

namespace Tovix.Platform;

/// <summary>Lets scripts and tests inspect and click the UI.</summary>
public static class UiTree
{
    /// <summary>Lists every active object that has a visible graphic or a control, in painting order.</summary>
    public static List<UiItem> Read()
    {
        var items = new List<UiItem>();
        foreach (var canvas in Canvas.All) Add(items, canvas.Transform, canvas.Object.Name);
        return items;
    }

    /// <summary>
    /// The path joins object names from the canvas down, so siblings with the same name get the
    /// same path.
    /// </summary>
    static void Add(List<UiItem> items, Transform at, string path)
    {
        if (!at.Object.ActiveInScene) return;
        if (at is RectNode node && Describe(node, path) is { } item) items.Add(item);
        foreach (var child in at.Children) Add(items, child, $"{path}/{child.Object.Name}");
    }

    static UiItem? Describe(RectNode node, string path)
    {
        var control = node.Object.GetAll<IControl>().FirstOrDefault();
        var graphic = node.Object.GetAll<Graphic>().FirstOrDefault(static g => g.IsOn && !g.Blank);
        // A control that is on is listed even without a visible graphic; one that is off needs a
        // graphic, and is then reported as not enabled. Past this line, control and graphic are
        // never both null.
        if (graphic == null && control is not Component { IsOn: true }) return null;
        var box = node.WorldBox;
        return new(path, (control ?? (object)graphic!).GetType().Name, node.Object.Below<Label>()?.Text,
            [box.Min.X, box.Min.Y, box.Size.X, box.Size.Y], graphic == null ? null : Hex(graphic.Color),
            (control as Toggle)?.IsOn, ValueOf(node, control), control == null ? null : control.Interactable && ((Component)control).IsOn,
            Reached(node, control));
    }

    static object? ValueOf(RectNode node, IControl? control) => control switch
    {
        Slider slider => slider.Value,
        Dropdown dropdown => dropdown.Value,
        TextInput input => input.Text,
        _ => node.Get<ProgressBar>()?.Value,
    };

    static string Hex(Vector4 color)
    {
        // Clamping keeps each channel to two digits, and adding 0.5 makes the cast round to
        // nearest. White with opacity 0.4 gives 102.5, cut to 102, hence #FFFFFF66; opaque colours
        // omit the last pair.
        var c = Vector4.Clamp(color, Vector4.Zero, Vector4.One) * 255 + new Vector4(0.5f);
        var rgb = $"#{(int)c.X:X2}{(int)c.Y:X2}{(int)c.Z:X2}";
        return color.W >= 1 ? rgb : $"{rgb}{(int)c.W:X2}";
    }

    // Whether a click at the centre hits the node. A text input also counts as hit when its enclosing cell is.
    static bool Reached(RectNode node, IControl? control)
    {
        var centre = node.Centre;
        var hit = UiEvents.Hit(new(centre.X, centre.Y));
        // A hit on a descendant counts too, such as a label that covers its button.
        return hit != null && (hit.IsWithin(node) || control is TextInput && node.IsWithin(hit));
    }

    /// <summary>Clicks the control with that caption. Throws unless exactly one such control is reachable.</summary>
    public static void Tap(string text)
    {
        var found = new List<RectNode>();
        foreach (var canvas in Canvas.All) Find(found, canvas.Transform, text);
        // Two matches are refused like none, so that a tap never depends on the order of the tree.
        if (found.Count != 1)
            throw new InvalidOperationException($"Expected one reachable control with the caption \"{text}\", but found {found.Count}");
        var centre = found[0].Centre;
        Tap(new Vector2(centre.X, centre.Y));
    }

    public static void Tap(Vector2 pixel)
    {
        // The move comes first, so that the pointer is already at the pixel when the press
        // arrives.
        Input.Send(new() { Kind = InputKind.Move, Position = pixel });
        Input.Send(new() { Kind = InputKind.Down, Position = pixel });
        Input.Send(new() { Kind = InputKind.Up, Position = pixel });
    }

    static void Find(List<RectNode> found, Transform at, string text)
    {
        if (!at.Object.ActiveInScene) return;
        if (at is RectNode node && UiEvents.ControlOn(node) is { } control && TextOf(node, control) == text
            && Reached(node, control)) found.Add(node);
        foreach (var child in at.Children) Find(found, child, text);
    }

    /// <summary>
    /// An input is found by its current content, so its caption changes as text is entered.
    /// </summary>
    static string? TextOf(RectNode node, IControl control) =>
        control is TextInput input ? input.Text : node.Object.Below<Label>()?.Text;
}
