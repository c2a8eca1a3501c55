/*
 * Opens one panel through its show event, lets a derived test operate it and closes it again. The
 * derived class supplies the panel type and the event key, and runs its body through RunWithPanel.
 * The helpers look the panel up at each call and settle after pointer input, so a test can read
 * the result straight away.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

/// <summary>Base of the tests that operate one floating panel with the pointer and the keyboard.</summary>
public abstract class FloatingPanelTest<TPanel>(EventKey<bool> showKey) : MenuTest where TPanel : BaseView
{
    /// <summary>
    /// Hidden panels are included, and the lookup fails unless exactly one exists.
    /// </summary>
    protected static TPanel Panel => Assert.Single(SceneObject.All<TPanel>(hidden: true));

    /// <summary>Runs the test with the panel open, and leaves nothing open for the next one.</summary>
    protected void RunWithPanel(Action test) => Run(() =>
    {
        EventManager.Post(showKey, true);
        Settle();
        try
        {
            test();
        }
        finally
        {
            // The finally block also runs when the test throws. The message without a mode returns
            // the selection mode to its default.
            EventManager.Post(showKey, false);
            Send(Method.SetSelectionMode, new SetSelectionMode());
        }
    });

    protected static string[] Texts(Component? within = null) =>
        [.. (within ?? Panel).Object.AllBelow<Label>().Select(static label => label.Text)];

    /// <summary>The control of the panel that shows this caption.</summary>
    protected static Control Find(string caption) =>
        Assert.Single(Panel.Object.AllBelow<Control>(), control => control.Object.Below<Label>()?.Text == caption);

    protected static void Click(params string[] captions)
    {
        // Each caption is looked up after the previous click has settled, so a click may reveal
        // the next control.
        foreach (var caption in captions) Click(Find(caption));
    }

    protected static void Click(Control control)
    {
        Ui.Tap(control.Node.Middle());
        Settle();
    }

    protected static void DragBy(RectNode node, Vector2 pixels)
    {
        Ui.Drag(node.Middle(), node.Middle() + pixels);
        Settle();
    }

    protected static ArchiveBase AddLocator(string name)
    {
        var node = AssetsCom.Get.AddLocator()!.Get<ArchiveBase>()!;
        node.Object.Name = name;
        return node;
    }

    /// <summary>
    /// Hides the inherited Select and selects by message, using the node's index.
    /// </summary>
    protected static new ArchiveBase Select(ArchiveBase node)
    {
        Send(Method.SelectObject, new SelectObject { Object = node.index });
        Settle();
        return node;
    }

    protected static string[] SelectedNames() => [.. ObjSelectCom.Get.GetCurSelectList().Select(static node => node.Name)];
}
