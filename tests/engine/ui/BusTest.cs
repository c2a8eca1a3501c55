using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3.Native;
using VuVOD;

namespace Tovix.Tests;

/// <summary>Base of widget tests: provides a separate canvas and records the events that the widgets post.</summary>
public abstract class BusTest : IDisposable
{
    readonly List<IDisposable> subscriptions = [];

    protected List<string> Posted { get; } = [];

    protected void Hear<T>(EventKey<T> key) =>
        subscriptions.Add(EventManager.AddEventListener(key, value => Posted.Add($"{key} {value}")));

    protected void Hear<T1, T2>(EventKey<T1, T2> key) =>
        subscriptions.Add(EventManager.AddEventListener(key, (value, parameter) => Posted.Add($"{key} {value} {parameter}")));

    public void Dispose() => subscriptions.ForEach(static s => s.Dispose());

    /// <summary>A canvas in front of the program's own interface, which other tests may have started.</summary>
    protected static RectNode Root(float scale = 0.25f)
    {
        World.Get.AddSingleton<EngineChangeCom>();   // Menu buttons report their clicks to it.
        var root = Ui.Canvas(scale);
        root.Object.Above<Canvas>()!.Order = 2000;
        return root;
    }

    protected static void Tap(Component item) => Ui.Tap(((RectNode)item.Transform).Middle());

    protected static void Drag(Component item, float px)
    {
        var from = ((RectNode)item.Transform).Middle();
        Ui.Drag(from, from + new Vector2(px, 0));
    }

    /// <summary>Taps a text field, replaces its text and presses Enter.</summary>
    protected static void Type(Component item, string text)
    {
        Tap(item);
        Ui.Type(text);
        Ui.Key(Key.Enter);
    }
}
