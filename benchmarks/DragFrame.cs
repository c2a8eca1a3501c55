/*
 * Builds the cases for tables that time a drag. A case's Run is one step of Swing, and its Prepare
 * goes through Show, which builds the scene and presses the pointer unless that scene is already
 * shown. The hand's case also checks that each step moves the hand. AroundProps lists the chair
 * first, because false sorts before true in its key.
 */
using Tovix.Platform;
using Tovix3;

namespace Tovix.Benchmarks;

/// <summary>
/// Whole frames of a drag, from the pointer's event to the picture, interface included. The unit is one bare pass of the driver over all
/// pixels.
/// </summary>
static class DragFrame
{
    /// <summary>
    /// The last scene that Show built. It is static, so it outlives a table.
    /// </summary>
    static Action? shown;
    static Transform? hand;

    public static Case[] InSmallWindow() =>
    [
        BarePass(),
        View("empty scene", BenchScenes.Empty, goal: 4),
        View("1 figure", static () => BenchScenes.Figures(1), goal: 5),
        View("1 figure, selected", static () => BenchScenes.FiguresWithSelection(1), goal: 5),
        View("5 figures", static () => BenchScenes.Figures(5), goal: 8),
        View("20 figures", static () => BenchScenes.Figures(20), goal: 13),
        View("500 chairs", static () => BenchScenes.PropsInView("chair", 500), goal: 15),
    ];

    /// <summary>Posing must not be slower than turning the view, here of 5 figures with one selected.</summary>
    public static Case[] OfHand() =>
    [
        new("the view turns", Swing.Step, static () => Show(TurnAroundSelected)),
        new("the hand is dragged", DragHand, static () => Show(TakeHand), Goal: 1),
    ];

    /// <summary>
    /// The resize comes before the rows, because BarePass receives the screen's size when it is
    /// constructed.
    /// </summary>
    public static Case[] InFullHd()
    {
        Screen.Resize(1920, 1080);
        return
        [
            BarePass(),
            View("1 figure", static () => BenchScenes.Figures(1), goal: 7),
            View("5 figures in a room", static () => BenchScenes.FiguresIn("room", 5), goal: 7),
            View("5 figures in a classroom", static () => BenchScenes.FiguresIn("classroom", 5), goal: 8),
        ];
    }

    /// <summary>No prop may be slower to turn around than a chair.</summary>
    public static Case[] AroundProps() =>
    [
        .. Directory.GetFiles(PackagePaths.Shipped + "/pro", "*.txb", SearchOption.AllDirectories)
            .Select(static file => Path.GetFileNameWithoutExtension(file))
            .OrderBy(static id => (id != "chair", id))
            .Select(static id => View(id, () => BenchScenes.Props(id, 1), goal: 1.1)),
    ];

    static Case BarePass() => new("bare pass", new BarePass(Gpu.Gl, (int)Screen.Size.X, (int)Screen.Size.Y).Run);

    static Case View(string name, Action build, double goal)
    {
        // The lambda makes a new delegate from Take on each call. Delegates are equal when their
        // target and method are, so a second round of one row finds its scene shown, while another
        // row has a closure of its own and builds again.
        return new(name, Swing.Step, () => Show(Take), goal);

        void Take()
        {
            build();
            Swing.BeginOrbit();
        }
    }

    static void Show(Action take)
    {
        if (shown == take) return;
        shown = take;
        take();
    }

    static void TurnAroundSelected()
    {
        BenchScenes.FiguresWithSelection(5);
        Swing.BeginOrbit();
    }

    static void TakeHand()
    {
        BenchScenes.FiguresWithSelection(5);
        // DragHand needs this field, so TakeHand must have run before the first timed step.
        hand = Swing.BeginHand();
    }

    static void DragHand()
    {
        var before = hand!.Position;
        Swing.Step();
        // The comparison is exact, so the smallest movement passes. Without it, a drag that lost
        // the hand would be timed as a fast one.
        if (hand.Position == before) throw new InvalidOperationException("the hand must follow the pointer in the same frame");
    }
}
