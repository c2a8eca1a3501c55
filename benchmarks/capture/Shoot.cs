/*
 * Photographs posed figures and records, for each picture, the true joints beside the points that
 * the network found. Take returns the cached set if there is one; otherwise it runs Photograph and
 * then Film on a new stage and caches their shots. Both go through Add, which aims the camera,
 * renders and asks the tracker. The stage is shared and keeps its state, so the figure must be
 * shown and posed before Add is called.
 */
using System.Numerics;
using RuruzAdi.Vision;
using Tovix.Platform;
using Tovix3;

namespace Tovix.Benchmarks;

/// <summary>Takes the pictures on which motion capture is measured.</summary>
sealed class Shoot : IDisposable
{
    const int RunsPerPhotograph = 8;   // The program looks at a photograph 30 times, but by then little changes.
    const int PosesPerFilm = 8;
    const int FramesPerPose = 30;
    const int FramesBetweenPoses = 15;
    const float SecondsPerFrame = 1 / 30f;

    static readonly int[] Directions = [-45, -20, 0, 20, 45];

    readonly Stage stage = new();
    readonly List<Shot> shots = [];

    /// <param name="isComplete">All figures from all directions, and films. Otherwise about one picture in fifteen.</param>
    public static List<Shot> Take(bool isComplete)
    {
        // The two sizes have separate names, as writing a set deletes the older files of the same
        // name.
        var cache = new ShotCache(isComplete ? "all" : "coarse");
        if (cache.Exists) return cache.Read();
        using var shoot = new Shoot();
        shoot.Photograph(isComplete);
        shoot.Film(isComplete);
        cache.Write(shoot.shots);
        return shoot.shots;
    }

    public void Dispose() => stage.Dispose();

    void Photograph(bool isComplete)
    {
        foreach (var isInRoom in new[] { false, true })
        {
            stage.IsInRoom = isInRoom;
            foreach (var (figureIndex, id) in Stage.FigureIds.Index())
            {
                var figure = stage.ShowOnly(id);
                foreach (var (index, pose) in stage.Poses.Index())
                {
                    // A coarse set takes each pose with one figure only: of three figures, pose 4
                    // gets the one at index 1.
                    if (!isComplete && index % Stage.FigureIds.Length != figureIndex) continue;
                    figure.Show(pose.ByFigure[id]);
                    // The parity of i + index picks the background: pose 0 is taken at -45, 0 and
                    // 45 degrees without the room and at -20 and 20 in it, pose 1 the other way
                    // round. A coarse set keeps only i = 1, which is -20 degrees.
                    foreach (var (i, degrees) in Directions.Index())
                    {
                        // Half of the directions have one background, and half the other.
                        if ((i + index) % 2 == 0 == isInRoom || !isComplete && i % 4 != 1) continue;
                        Add(id, figure, pose, isCut: false, degrees);
                        if (pose.IsUpright) Add(id, figure, pose, isCut: true, degrees);
                    }
                }
            }
        }
    }

    void Film(bool isComplete)
    {
        stage.IsInRoom = false;
        var film = 0;
        foreach (var isKeptOut in new[] { true, false })
        {
            var actors = stage.Poses.FindAll(pose => pose.IsKeptOut == isKeptOut && pose.IsUpright).ToArray();
            new Random(1).Shuffle(actors);
            foreach (var cast in actors.Chunk(PosesPerFilm).Where(static cast => cast.Length == PosesPerFilm).Take(isComplete ? 4 : 1))
            {
                var id = Stage.FigureIds[film % Stage.FigureIds.Length];
                var degrees = Directions[film % Directions.Length];
                // Counted up before any frame is added, so films start at 1 and 0 stays free for
                // photographs.
                film++;
                var figure = stage.ShowOnly(id);
                stage.Tracker.Track(new(16, 16), SecondsPerFrame);
                for (var frame = 0; frame < (PosesPerFilm - 1) * FramesPerPose; frame++)
                {
                    var index = frame / FramesPerPose;
                    // Each pose is reached in 15 frames and held for 15: frame 37 is 7 frames into
                    // the move from pose 1 to pose 2, and frames 45 to 59 show pose 2 unchanged.
                    var share = Maths.SmoothStep(0, FramesBetweenPoses, frame % FramesPerPose);
                    figure.Show(Between(cast[index].ByFigure[id], cast[index + 1].ByFigure[id], share));
                    Add(id, figure, cast[index + 1], isCut: false, degrees, film);
                }
            }
        }
    }

    public static HumanPose Between(HumanPose from, HumanPose to, float share)
    {
        var pose = new HumanPose
        {
            Position = Vector3.Lerp(from.Position, to.Position, share),
            Rotation = Quaternion.Slerp(from.Rotation, to.Rotation, share),
        };
        for (var i = 0; i < pose.Angles.Length; i++) pose.Angles[i] = Vector3.Lerp(from.Angles[i], to.Angles[i], share);
        return pose;
    }

    void Add(string id, PosedFigure figure, StagePose pose, bool isCut, int degrees, int film = 0)
    {
        if (isCut) AimAboveWaist(figure.Actor, degrees);
        else stage.Camera.AimAtBody(figure.Actor, degrees);
        var picture = stage.Camera.Photograph(Shot.Width, Shot.Height);
        var seen = film == 0 ? LookAtPhotograph(picture) : stage.Tracker.Track(picture, SecondsPerFrame);
        // These points are relative to the camera, so they are read while it and the figure still
        // stand as in the picture.
        var truth = Studio.TruePoints(figure.Actor, stage.Camera);
        shots.Add(new(id, pose.Name, pose.IsKeptOut, isCut, stage.IsInRoom, degrees, film, truth, seen));
    }

    KeyPoint[]? LookAtPhotograph(Pixels picture)
    {
        stage.Tracker.Track(new(16, 16), SecondsPerFrame);
        // OfType drops the runs that found nobody. The query is lazy and would track again if it
        // were enumerated twice.
        var runs = Enumerable.Range(0, RunsPerPhotograph).Select(_ => stage.Tracker.Track(picture, SecondsPerFrame)).OfType<KeyPoint[]>();
        return KeyPoint.Combine([.. runs]);
    }

    void AimAboveWaist(ArchiveActor actor, int degrees)
    {
        var shoulders = (At(BonePath.LeftArm) + At(BonePath.RightArm)) / 2;
        var waist = Vector3.Lerp(shoulders, (At(BonePath.LeftUpLeg) + At(BonePath.RightUpLeg)) / 2, 0.75f).Y;
        var top = At(BonePath.Head).Y + 0.3f;
        // Half the visible height over the tangent of half the field of view: for 1.1 m to 1.8 m,
        // 0.35 / tan 20° is about 0.96 m.
        var distance = (top - waist) / 2 / MathF.Tan(Shot.FieldOfView / 2 * Maths.Radians);
        stage.Camera.Aim(actor, shoulders with { Y = (top + waist) / 2 }, distance, degrees);

        Vector3 At(BonePath path) => actor.rig.GetBindingNode(path)!.Position;
    }
}
