using System.Numerics;
using System.Security.Cryptography;
using System.Text.Json;
using RuruzAdi;
using RuruzAdi.Vision;
using Tovix.Platform;
using Tovix3;
using static Tovix3.Command.Types;

namespace Tovix.Benchmarks;

/// <summary>
/// Takes the pictures on which motion capture is measured. That takes minutes, so they are kept in obj/ as the points that the network
/// finds in them, for as long as the network, its tracker, the figures and the poses stay the same.
/// </summary>
sealed class Shoot : IDisposable
{
    const int VariationsOfMadePose = 4;
    const int MixedPoses = 30;
    const int RunsPerPhotograph = 3;   // by then the crop has closed in on the person
    const int PosesPerFilm = 8;
    const int FramesPerPose = 30;
    const int FramesBetweenPoses = 15;

    static readonly string[] Figures = ["mira", "tomo", "piko"];
    static readonly int[] Directions = [-45, -20, 0, 20, 45];

    /// <summary>What the points depend on.</summary>
    static readonly string[] Sources =
    [
        "benchmarks/capture", "src/content/figures",
        "src/engine/mocap/detector/networks", "src/engine/mocap/detector/tracking/BodyTracker.cs",
    ];

    readonly BodyTracker tracker = new(Path.Combine(NetworkFinder.ShippedWeights, "body"));
    readonly Camera camera = Studio.NewCamera();
    readonly List<Shot> shots = [];
    readonly Dictionary<string, PosedFigure> figures = [];
    readonly List<(string Name, bool IsKeptOut, bool IsUpright, Dictionary<string, HumanPose> Poses)> poses = [];
    readonly SceneObject room;
    readonly List<Camera> views;

    Shoot()
    {
        BenchScenes.Empty();
        BenchHost.Send(Method.AddScene, new AddScene { Id = "room", Path = "bg/room" });
        BenchHost.RunUntil(static () => SceneObject.All<ArchiveScene>().Any(), "the room");
        room = SceneObject.All<ArchiveScene>().Single().Object;
        foreach (var id in Figures)
        {
            BenchHost.Send(Method.AddActor, new AddActor { Id = id, Path = "ch/movable/" + id });
            BenchHost.RunUntil(() => SceneObject.All<ArchiveActor>().Count() > figures.Count, id);
            var actor = SceneObject.All<ArchiveActor>().Single(actor => figures.Values.All(known => known.Actor != actor));
            actor.Transform.Position = default;
            figures[id] = new(actor);
        }
        BenchHost.Send(Method.UnSelectObject, new UnSelectObject { Object = -1 });
        views = SceneObject.All<Camera>().FindAll(static view => !view.Interface && view.Enabled);
        views.ForEach(static view => view.Enabled = false);   // drawing them would take most of the time
        MakePoses();
    }

    /// <param name="isComplete">All figures from all directions, and films. Otherwise about one picture in fifteen.</param>
    public static List<Shot> Take(bool isComplete)
    {
        var root = Path.GetFullPath(Path.Combine(AppContext.BaseDirectory, "../../../.."));
        var cache = Path.Combine(root, "obj", "capture", $"{Fingerprint(root)}{(isComplete ? "" : "-coarse")}.json");
        if (File.Exists(cache)) return JsonSerializer.Deserialize<List<Shot>>(File.ReadAllText(cache), Shot.Json)!;
        using var shoot = new Shoot();
        shoot.Photograph(isComplete);
        shoot.Film(isComplete);
        Directory.CreateDirectory(Path.GetDirectoryName(cache)!);
        File.WriteAllText(cache, JsonSerializer.Serialize(shoot.shots, Shot.Json));
        return shoot.shots;
    }

    public void Dispose()
    {
        tracker.Dispose();
        camera.Object.Destroy();
        views.ForEach(static view => view.Enabled = true);
    }

    static string Fingerprint(string root)
    {
        var files = Sources.Select(source => Path.Combine(root, source))
            .SelectMany(static path => File.Exists(path) ? [path] : Directory.GetFiles(path, "*.*", SearchOption.AllDirectories)).Order();
        using var hash = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        foreach (var file in files) hash.AppendData(File.ReadAllBytes(file));
        return Convert.ToHexString(hash.GetHashAndReset())[..12];
    }

    void MakePoses()
    {
        var random = new Random(1);
        var library = Studio.LibraryPoses.ToDictionary(static name => name, name => figures.ToDictionary(
            static figure => figure.Key, figure => figure.Value.LibraryPose(name)));
        foreach (var (index, name) in Studio.LibraryPoses.Index()) poses.Add((name, IsKeptOut(index), true, library[name]));
        foreach (var (index, kind) in MadePose.All.Index())
        {
            for (var variation = 0; variation < VariationsOfMadePose; variation++)
            {
                poses.Add((kind.Name, IsKeptOut(index), !kind.IsLying, figures.ToDictionary(
                    static figure => figure.Key,
                    figure => kind.ApplyTo(figure.Value, library[kind.From][figure.Key], random))));
            }
        }
        var trainingPoses = poses.FindAll(static pose => !pose.IsKeptOut).ToArray();
        for (var i = 0; i < MixedPoses; i++)
        {
            var upper = trainingPoses[random.Next(trainingPoses.Length)].Poses;
            var lower = trainingPoses[random.Next(trainingPoses.Length)].Poses;
            poses.Add(("mixed", false, true, figures.Keys.ToDictionary(static id => id, id => Mix(upper[id], lower[id]))));
        }

        static bool IsKeptOut(int index) => index % 3 == 1;
    }

    static HumanPose Mix(HumanPose upper, HumanPose lower)
    {
        var mixed = new HumanPose();
        mixed.CopyFrom(upper);
        mixed.Position = lower.Position;
        mixed.Rotation = lower.Rotation;
        for (var bone = HumanBone.LeftUpperLeg; bone <= HumanBone.RightFoot; bone++) mixed[bone] = lower[bone];
        return mixed;
    }

    void Photograph(bool isComplete)
    {
        foreach (var isInRoom in new[] { false, true })
        {
            room.Active = isInRoom;
            foreach (var (figureIndex, id) in Figures.Index())
            {
                ShowOnly(id);
                foreach (var (index, pose) in poses.Index())
                {
                    if (!isComplete && index % Figures.Length != figureIndex) continue;
                    figures[id].Show(pose.Poses[id]);
                    foreach (var (i, degrees) in Directions.Index())
                    {
                        // Half of the directions have one background, and half the other.
                        if ((i + index) % 2 == 0 == isInRoom || !isComplete && i % 4 != 1) continue;
                        Add(id, pose.Name, pose.IsKeptOut, isCut: false, isInRoom, degrees);
                        if (pose.IsUpright) Add(id, pose.Name, pose.IsKeptOut, isCut: true, isInRoom, degrees);
                    }
                }
            }
        }
    }

    void Film(bool isComplete)
    {
        room.Active = false;
        var film = 0;
        foreach (var isKeptOut in new[] { true, false })
        {
            var actors = poses.FindAll(pose => pose.IsKeptOut == isKeptOut && pose.IsUpright).ToArray();
            new Random(1).Shuffle(actors);
            foreach (var cast in actors.Chunk(PosesPerFilm).Where(static cast => cast.Length == PosesPerFilm).Take(isComplete ? 4 : 1))
            {
                var id = Figures[film % Figures.Length];
                var degrees = Directions[film % Directions.Length];
                film++;
                ShowOnly(id);
                tracker.Track(new(16, 16));
                for (var frame = 0; frame < (PosesPerFilm - 1) * FramesPerPose; frame++)
                {
                    var index = frame / FramesPerPose;
                    var share = Maths.SmoothStep(0, FramesBetweenPoses, frame % FramesPerPose);
                    figures[id].Show(Between(cast[index].Poses[id], cast[index + 1].Poses[id], share));
                    Add(id, cast[index + 1].Name, isKeptOut, isCut: false, isInRoom: false, degrees, film);
                }
            }
        }
    }

    static HumanPose Between(HumanPose from, HumanPose to, float share)
    {
        var pose = new HumanPose
        {
            Position = Vector3.Lerp(from.Position, to.Position, share),
            Rotation = Quaternion.Slerp(from.Rotation, to.Rotation, share),
        };
        for (var i = 0; i < pose.Angles.Length; i++) pose.Angles[i] = Vector3.Lerp(from.Angles[i], to.Angles[i], share);
        return pose;
    }

    void ShowOnly(string id)
    {
        foreach (var (other, figure) in figures) figure.Actor.Object.Active = other == id;
        BenchHost.Frame();
    }

    void Add(string id, string pose, bool isKeptOut, bool isCut, bool isInRoom, int degrees, int film = 0)
    {
        var actor = figures[id].Actor;
        if (isCut) AimAboveWaist(actor, degrees);
        else camera.AimAtBody(actor, degrees);
        var picture = camera.Photograph(Shot.Width, Shot.Height);
        KeyPoint[]? seen = null;
        if (film == 0) tracker.Track(new(16, 16));
        for (var run = 0; run < (film == 0 ? RunsPerPhotograph : 1); run++) seen = tracker.Track(picture);
        shots.Add(new(id, pose, isKeptOut, isCut, isInRoom, degrees, film, Studio.TruePoints(actor, camera), seen));
    }

    void AimAboveWaist(ArchiveActor actor, int degrees)
    {
        var shoulders = (At(BonePath.LeftArm) + At(BonePath.RightArm)) / 2;
        var waist = Vector3.Lerp(shoulders, (At(BonePath.LeftUpLeg) + At(BonePath.RightUpLeg)) / 2, 0.75f).Y;
        var top = At(BonePath.Head).Y + 0.3f;
        var distance = (top - waist) / 2 / MathF.Tan(Shot.FieldOfView / 2 * Maths.Radians);
        camera.Aim(actor, shoulders with { Y = (top + waist) / 2 }, distance, degrees);

        Vector3 At(BonePath path) => actor.rig.GetBindingNode(path)!.Position;
    }
}
