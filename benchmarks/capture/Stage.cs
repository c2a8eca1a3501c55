/*
 * Sets up the scene in which figures are photographed, and the list of poses for them. The
 * constructor loads the room and the figures, turns off the other cameras, and only then makes the
 * poses, as these are worked out for each loaded figure. Callers choose the background with
 * IsInRoom and a figure with ShowOnly, pose it, and use the shared Camera and Tracker. Dispose
 * releases those two and turns the other cameras on again.
 */
using RuruzAdi;
using RuruzAdi.Vision;
using Tovix.Platform;
using Tovix3;

namespace Tovix.Benchmarks;

/// <summary>The figures that are photographed for motion capture, the poses that they take, and the room around them.</summary>
sealed class Stage : IDisposable
{
    const int VariationsOfMadePose = 4;
    const int MixedPoses = 30;

    public static readonly string[] FigureIds = ["mira", "tomo", "piko"];

    readonly Dictionary<string, PosedFigure> figures = [];
    readonly SceneObject room;
    readonly List<Camera> views;

    public Stage()
    {
        BenchScenes.Empty();
        BenchHost.Send(Method.AddScene, new AddScene { Id = "room", Path = "bg/room" });
        BenchHost.RunUntil(static () => SceneObject.All<ArchiveScene>().Any(), "the room");
        room = SceneObject.All<ArchiveScene>().Single().Object;
        foreach (var id in FigureIds) figures[id] = AddFigure(id);
        BenchHost.Send(Method.UnSelectObject, new UnSelectObject { Object = -1 });
        // The studio camera already exists here but is disabled, so it stays out of this list and
        // Dispose does not enable it.
        views = SceneObject.All<Camera>().FindAll(static view => !view.Interface && view.Enabled);
        views.ForEach(static view => view.Enabled = false);   // drawing them would take most of the time
        MakePoses();
    }

    public BodyTracker Tracker { get; } = new(Path.Combine(NetworkFinder.ShippedWeights, "body"));

    public Camera Camera { get; } = Studio.NewCamera();

    public List<StagePose> Poses { get; } = [];

    public bool IsInRoom
    {
        get => room.Active;
        set => room.Active = value;
    }

    public static PosedFigure AddFigure(string id)
    {
        var known = SceneObject.All<ArchiveActor>().ToArray();
        BenchHost.Send(Method.AddActor, new AddActor { Id = id, Path = "ch/movable/" + id });
        BenchHost.RunUntil(() => SceneObject.All<ArchiveActor>().Count() > known.Length, id);
        // The new actor is the one missing from the list taken before the request; Single throws
        // if several have appeared.
        var actor = SceneObject.All<ArchiveActor>().Except(known).Single();
        actor.Transform.Position = default;
        return new(actor);
    }

    /// <summary>Hides the other figures.</summary>
    public PosedFigure ShowOnly(string id)
    {
        foreach (var (other, figure) in figures) figure.Actor.Object.Active = other == id;
        // One frame runs after the switch, before the caller gets the figure. ShowAll leaves that
        // to its caller.
        BenchHost.Frame();
        return figures[id];
    }

    /// <summary>Shows all figures together. They stand in the same place.</summary>
    public PosedFigure[] ShowAll()
    {
        foreach (var figure in figures.Values) figure.Actor.Object.Active = true;
        return [.. figures.Values];
    }

    public void Dispose()
    {
        Tracker.Dispose();
        Camera.Object.Destroy();
        views.ForEach(static view => view.Enabled = true);
    }

    void MakePoses()
    {
        // The fixed seed repeats the same poses on each run. All random poses share this sequence,
        // so an extra draw changes those after it.
        var random = new Random(1);
        var library = Studio.LibraryPoses.ToDictionary(static name => name, name => figures.ToDictionary(
            static figure => figure.Key, figure => figure.Value.LibraryPose(name)));
        foreach (var (index, name) in Studio.LibraryPoses.Index()) Poses.Add(new(name, IsKeptOut(index), true, library[name]));
        foreach (var (index, kind) in MadePose.All.Index())
        {
            for (var variation = 0; variation < VariationsOfMadePose; variation++)
            {
                Poses.Add(new(kind.Name, IsKeptOut(index), !kind.IsLying, figures.ToDictionary(
                    static figure => figure.Key,
                    figure => kind.ApplyTo(figure.Value, library[kind.From][figure.Key], random))));
            }
        }
        // Mixed poses are marked as not kept out, so both halves must come from poses that are not
        // kept out either.
        var trainingPoses = Poses.FindAll(static pose => !pose.IsKeptOut).ToArray();
        for (var i = 0; i < MixedPoses; i++)
        {
            var upper = trainingPoses[random.Next(trainingPoses.Length)].ByFigure;
            var lower = trainingPoses[random.Next(trainingPoses.Length)].ByFigure;
            Poses.Add(new("mixed", false, true, figures.Keys.ToDictionary(static id => id, id => Mix(upper[id], lower[id]))));
        }

        // Indices 1, 4, 7 and so on are kept out, which makes 7 of the 20 library poses. Made
        // poses count by kind, so all variations of a kind fall on the same side.
        static bool IsKeptOut(int index) => index % 3 == 1;
    }

    static HumanPose Mix(HumanPose upper, HumanPose lower)
    {
        var mixed = new HumanPose();
        mixed.CopyFrom(upper);
        mixed.Position = lower.Position;
        mixed.Rotation = lower.Rotation;
        // Counts through the enum, so every bone from LeftUpperLeg to RightFoot comes from the
        // lower pose, and the others stay with the upper one.
        for (var bone = HumanBone.LeftUpperLeg; bone <= HumanBone.RightFoot; bone++) mixed[bone] = lower[bone];
        return mixed;
    }
}
