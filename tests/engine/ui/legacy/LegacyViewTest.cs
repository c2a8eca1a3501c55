using Google.Protobuf;
using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Tovix3.Native;
using Xunit;

namespace Tovix.Tests;

/// <summary>Base of the tests that work the older views with the pointer. The views end with the test's scene.</summary>
public abstract class LegacyViewTest : FigureTest
{
    /// <summary>Enough for a command to be executed and a 100 ms timer to fire.</summary>
    const int SettleFrames = 10;

    /// <summary>The tips since the last call of <see cref="Show"/>.</summary>
    protected static List<string> Tips { get; } = [];

    protected static Component? Popup => SceneObject.All<VerticalLayoutView>().SingleOrDefault();

    /// <summary>The entries of the popup list, from the one nearest to its button; empty if it is closed.</summary>
    protected static string[] PopupEntries =>
        Popup is { } popup ? [.. Texts(popup.Object.AllBelow<Label>().OrderBy(static label => Math.Abs(DistanceToButton(label))))] : [];

    static float DistanceToButton(Label label) => label.Node.Centre.Y - Popup!.Transform.Child("pointer")!.Position.Y;

    protected static T Show<T>() where T : BaseView
    {
        var lab = new SceneObject("lab").Add<LabScene>();
        Tips.Clear();
        lab.Listen(UIEvent.SHOW_TIPS, static (text, _) => Tips.Add(text));
        var view = lab.Show<T>();
        Frames(2);
        return view;
    }

    protected static void Settle() => Frames(SettleFrames);

    protected static IEnumerable<string> Texts(IEnumerable<Label> labels) => labels.Select(static label => label.Text);
    protected static string[] Texts(Component view) => [.. Texts(view.Object.AllBelow<Label>())];

    /// <summary>The view's visible controls whose caption starts with that text, from the top down.</summary>
    protected static T[] Controls<T>(Component view, string caption = "") where T : Control =>
    [
        .. view.Object.AllBelow<T>()
            .Where(control => (control.Object.Below<Label>()?.Text ?? "").StartsWith(caption, StringComparison.Ordinal))
            .OrderByDescending(static control => control.Node.Centre.Y),
    ];

    protected static void Tap(Component view, string caption, int nth = 0) => Tap(Controls<Control>(view, caption)[nth]);

    protected static void Tap(Control control)
    {
        Ui.Tap(control.Node.Middle());
        Settle();
    }

    /// <summary>Opens a button's popup list and taps an entry.</summary>
    protected static void Choose(Component view, string button, string entry)
    {
        VerticalLayoutView.SetHide();
        Tap(view, button);
        Tap(Assert.IsType<VerticalLayoutView>(Popup), entry);
    }

    /// <summary>The slider in the row with that caption; null if the row is hidden.</summary>
    protected static Slider? SliderOf(Component view, string caption) =>
        view.Object.AllBelow<Slider>().Find(slider => slider.Transform.Parent!.Object.Below<Label>()!.Text == caption);

    protected static string NumberOf(Slider slider) => slider.Transform.Parent!.Object.AllBelow<Label>()[^1].Text;

    /// <summary>Collects the commands of one method that are sent to the engine from now on.</summary>
    protected static List<T> Commands<T>(Method method) where T : IMessage<T>, new()
    {
        List<T> sent = [];
        NativeBridgeCom.Get.On<T>(method, sent.Add, owner: new SceneObject("recorder").Add<LabScene>());
        return sent;
    }
}
