using RuruzAdi;
using Tovix.Platform;

namespace Tovix3;

/// <summary>A line at the top of a lab entry that shows the events which have no other visible effect.</summary>
sealed class EventLine(LabScene lab, string hint)
{
    readonly Label label = lab.Root.New("events").AsWindow(new(0.5f, 1), new(0, -2 * Grid.Step)).Line(hint, cells: 8, Align.Middle);

    public void Show(string text) => label.Text = text;

    public void Watch(params EventKey[] keys)
    {
        foreach (var key in keys) lab.Listen(key, () => Show($"{key}"));
    }

    public void Watch<T>(params EventKey<T>[] keys)
    {
        foreach (var key in keys) lab.Listen(key, value => Show($"{key} {value}"));
    }

    public void Watch<T1, T2>(params EventKey<T1, T2>[] keys)
    {
        foreach (var key in keys) lab.Listen(key, (first, second) => Show($"{key} {first} {second}"));
    }
}
