using System.Numerics;
using RuruzAdi;
using RuruzAdi.Vision;
using Tovix.Lifter;
using Tovix.Platform;
using Tovix3;

namespace Tovix.Benchmarks;

/// <summary>
/// Takes the pictures on which the body lifter is trained: random people, whole or in part, some of them at a table. It is made to be fast,
/// as variety counts: each pose is photographed once, and the network runs once, in a crop like that of somebody who is followed.
/// </summary>
sealed class PracticeShoot : IDisposable
{
    const int PicturesPerFigure = 50;
    // About what the network sees of them.
    const int Width = Shot.Width * 3 / 4;
    const int Height = Shot.Height * 3 / 4;
    const float TableHeight = 0.74f;
    const float HalfTableDepth = 0.4f;

    // Those of which no part is kept for measuring.
    static readonly string[] OtherPoses =
        ["reading", "drinking", "lookingBack", "writing", "kneeling", "lyingSide", "climbing", "falling", "sneaking"];

    static readonly Quality Quality = Quality.Moving with { ShadowMap = 256, AllAbove = int.MaxValue };

    readonly Stage stage = new();
    readonly SceneObject table;
    readonly Random random;

    PracticeShoot(int seed)
    {
        random = new(seed);
        BenchHost.Send(Method.AddProp, new AddProp { Id = "table", Path = "pro/furniture/table" });
        BenchHost.RunUntil(static () => SceneObject.All<ArchiveProp>().Any(), "the table");
        table = SceneObject.All<ArchiveProp>().Single().Object;
        BenchHost.Send(Method.UnSelectObject, new UnSelectObject { Object = -1 });
    }

    /// <param name="part">Each part has other pictures. Several processes can take them at the same time.</param>
    public static void Take(int part, int count)
    {
        var cache = new ShotCache($"practice-{part}", "benchmarks/practice");
        if (cache.Exists) return;
        using var shoot = new PracticeShoot(part);
        cache.Write([.. shoot.Photograph(count)]);
    }

    public void Dispose()
    {
        table.Destroy();
        stage.Dispose();
    }

    IEnumerable<Shot> Photograph(int count)
    {
        var people = Stage.FigureIds.ToDictionary(static id => id, PeopleLike);
        for (var taken = 0; taken < count;)
        {
            foreach (var id in Stage.FigureIds)
            {
                stage.IsInRoom = random.Chance(0.5f);
                var actor = stage.ShowOnly(id).Actor;
                for (var i = 0; i < PicturesPerFigure; i++, taken++)
                {
                    actor.rig.SetHumanPose(people[id].Next(random));
                    Grounding.SetDown(actor.rig.Figure, onHands: false);
                    // Otherwise half of the people behind tables would stand, and somebody at a desk would come out half squatting.
                    table.Active = random.Chance(IsSeated(actor) ? 0.5f : 0.08f) && PlaceTable(actor);
                    BenchHost.Frame();
                    Aim(actor);
                    yield return Photograph(id, actor);
                }
            }
        }
    }

    RandomPeople PeopleLike(string id)
    {
        var figure = stage.ShowOnly(id);
        var known = stage.Poses.Where(static pose => !pose.IsKeptOut).Select(pose => pose.ByFigure[id]);
        return new([.. known, .. OtherPoses.Select(figure.LibraryPose)]);
    }

    Shot Photograph(string id, ArchiveActor actor)
    {
        var shot = new Shot(id, "random", false, false, stage.IsInRoom, 0, 0, Studio.TruePoints(actor, stage.Camera), null);
        var seen = stage.Tracker.Track(stage.Camera.Photograph(Width, Height, Quality), LikelyCrop(shot));
        return shot with { Seen = seen?.Select(static point => point with { Position = point.Position * Shot.Width / Width }).ToArray() };
    }

    static bool IsSeated(ArchiveActor actor)
    {
        var hips = At(actor, BonePath.LeftUpLeg) + At(actor, BonePath.RightUpLeg);
        var knees = At(actor, BonePath.LeftLeg) + At(actor, BonePath.RightLeg);
        return hips.Y - knees.Y < 0.5f * Vector3.Distance(hips, knees);
    }

    /// <summary>In front of the hips, somewhere between them and the chest. False for somebody who lies or bows.</summary>
    bool PlaceTable(ArchiveActor actor)
    {
        var hips = At(actor, BonePath.LeftUpLeg);
        var trunk = At(actor, BonePath.LeftArm).Y - hips.Y;
        if (trunk < 0.3f) return false;
        var center = hips + actor.Transform.Forward * (random.Uniform(0.12f, 0.4f) + HalfTableDepth);
        table.Transform.Position = center with { Y = hips.Y + trunk * random.Uniform(-0.1f, 0.6f) - TableHeight };
        table.Transform.Rotation = actor.Transform.Rotation;
        return true;
    }

    /// <summary>
    /// Mostly from the front. Every second picture ends somewhere between the chest and the knees, and some of those also cut off an arm.
    /// </summary>
    void Aim(ArchiveActor actor)
    {
        var degrees = random.Chance(0.8f) ? random.Normal(0, 35) : random.Uniform(-180, 180);
        if (random.Chance(0.5f))
        {
            var spine = At(actor, BonePath.Spine);
            var shift = new Vector3(random.Normal(0, 0.15f), random.Normal(0, 0.15f), 0);
            stage.Camera.Aim(actor, spine + shift, random.Uniform(2.3f, 4.5f), degrees);
            return;
        }
        var shoulders = (At(actor, BonePath.LeftArm) + At(actor, BonePath.RightArm)) / 2;
        var top = MathF.Max(At(actor, BonePath.Head).Y, shoulders.Y) + random.Uniform(0.15f, 0.5f);
        var bottom = shoulders.Y - random.Uniform(0.2f, 0.9f);
        var distance = MathF.Max(0.6f, (top - bottom) / 2 / MathF.Tan(Shot.FieldOfView / 2 * Maths.Radians));
        var aside = random.Chance(0.4f) ? random.Uniform(-0.5f, 0.5f) : random.Normal(0, 0.1f);
        stage.Camera.Aim(actor, new(shoulders.X + aside, (top + bottom) / 2, shoulders.Z), distance, degrees);
    }

    static Vector3 At(ArchiveActor actor, BonePath path) => actor.rig.GetBindingNode(path)!.Position;

    /// <summary>A crop as it may have been left by the picture before.</summary>
    Crop LikelyCrop(Shot shot)
    {
        var points = new KeyPoint[LinkModel.BodyKeyPoints];
        for (var i = 0; i < points.Length; i++)
        {
            var joint = shot.Truth[i];
            var fromMiddle = new Vector2(joint.X, joint.Y) / joint.Z * Shot.FocalLengthPx * Width / Shot.Width;
            var isFound = joint.Z > 0 && shot.Shows(i) && !random.Chance(0.02f);
            points[i] = new(new Vector2(Width, Height) / 2 + fromMiddle, isFound ? 1 : 0);
        }
        if (!points.Any(static point => point.Score > 0)) return Crop.Whole(new(Width, Height));
        var crop = DetectedPerson.CropAround(points);
        var shift = new Vector2(random.Normal(0, 0.02f), random.Normal(0, 0.02f));
        return new(crop.Center + shift * crop.Size, crop.Size * random.Uniform(0.95f, 1.05f));
    }
}
