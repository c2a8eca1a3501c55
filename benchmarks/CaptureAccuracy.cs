/*
 * Prints how closely motion capture recovers limb directions from pictures of figures whose true
 * joint positions are known. Print runs the timing and situation benchmarks first, then takes the
 * shots and hands them to Measure. Measure sends the landmarks of each shot through the filters,
 * the lifter and the pose view onto a skeleton, and compares both the lifted landmarks and the
 * skeleton with the truth. A still gets filters and a skeleton of its own, while the shots of one
 * film share theirs in order. Row averages the results of one group into a line of the table.
 */
using System.Diagnostics;
using System.Numerics;
using RuruzAdi;
using RuruzAdi.Vision;
using Tovix.Platform;
using static Tovix.Platform.HumanBone;

namespace Tovix.Benchmarks;

/// <summary>Compares what motion capture makes of pictures of figures with the figures.</summary>
static class CaptureAccuracy
{
    public const string Title = "Motion capture: how far limbs are from their true direction, in degrees";

    /// <summary>
    /// The column heads in Print spell this limit out as "&gt; 45", so the two have to change
    /// together.
    /// </summary>
    const float FarOff = 45;
    const float PictureSeconds = 1 / 30f;
    const int FramesPerPicture = 2;   // the figure moves at 60 frames per second

    public static void Print(bool isComplete)
    {
        if (!Directory.Exists(Path.Combine(NetworkFinder.ShippedWeights, "body")))
        {
            Console.WriteLine($"\n{Title}\n  The build could not get the weights of the body network");
            return;
        }
        CaptureTime.Print();
        CaptureSituations.Print();
        var time = Stopwatch.StartNew();
        var shots = Shoot.Take(isComplete);
        // The time covers only Shoot.Take, because this line is formatted before Measure starts.
        Console.WriteLine($"\n{Title}\n  {shots.Count} pictures, {time.Elapsed.TotalSeconds:F0} s");
        Console.WriteLine($"  {"",-36}{"people",8}{"found",8}{"seen",8}{"error",8}{"> 45",8}{"figure",8}{"> 45",8}{"trunk",8}");
        var results = Measure(shots);
        foreach (var keptOut in new[] { true, false })
        {
            var part = results.FindAll(result => result.Shot.IsKeptOut == keptOut);
            var name = keptOut ? "kept out" : "others";
            Row($"whole, {name}", part.FindAll(static r => r.Shot is { Film: 0, IsCut: false }));
            Row($"cut at the waist, {name}", part.FindAll(static r => r.Shot is { Film: 0, IsCut: true }));
            Row($"film, {name}", part.FindAll(static r => r.Shot.Film > 0));
        }
        if (!isComplete) return;
        foreach (var isCut in new[] { false, true })
        {
            Console.WriteLine();
            // The star for a kept-out pose is read from the first shot of its group, so it holds
            // for the row only while all shots of a pose agree.
            foreach (var kind in results.Where(r => r.Shot.Film == 0 && r.Shot.IsCut == isCut).GroupBy(static r => r.Shot.Pose))
                Row($"{kind.Key}{(kind.First().Shot.IsKeptOut ? " *" : "")}{(isCut ? ", cut" : "")}", [.. kind]);
        }
    }

    static void Row(string name, List<Result> results)
    {
        if (results.Count == 0) return;
        var found = results.FindAll(static r => r.Shot.Seen != null);
        var shown = results.Sum(static r => r.Figure.Length);
        var errors = found.SelectMany(static r => r.Seen).ToArray();
        var figure = found.SelectMany(static r => r.Figure).ToArray();
        // The "seen" share is taken of the limbs shown in all pictures, so people who are not
        // found lower it: 6 limbs seen of 16 shown give 37.5 %. The errors cover found people
        // only. DefaultIfEmpty yields 0 where Average would throw on an empty list.
        Console.WriteLine($"  {name,-36}{results.Count,8}{Percent(found.Count, results.Count),8}{Percent(errors.Length, shown),8}"
            + $"{errors.DefaultIfEmpty().Average(),8:F1}{Percent(errors.Count(static e => e > FarOff), errors.Length),8}"
            + $"{figure.DefaultIfEmpty().Average(),8:F1}{Percent(figure.Count(static e => e > FarOff), figure.Length),8}"
            + $"{found.Select(static r => r.Trunk).DefaultIfEmpty().Average(),8:F1}");

        static string Percent(int part, int all) => all == 0 ? "" : $"{100f * part / all:F1} %";
    }

    /// <param name="Seen">The error of each limb that the detector reports.</param>
    /// <param name="Figure">The error of each limb in the picture on the captured figure, which has something for unseen ones, too.</param>
    /// <param name="Trunk">The same for the trunk, whether its lower end is in the picture or not.</param>
    sealed record Result(Shot Shot, float[] Seen, float[] Figure, float Trunk);

    static List<Result> Measure(List<Shot> shots)
    {
        var lifter = new LandmarkLifter();
        var picture = new Pixels(Shot.Width, Shot.Height);
        var results = new List<Result>();
        // Film 0 marks a still, which becomes a run of one shot. Other numbers group the shots of
        // one film, in the order of the list.
        foreach (var run in shots.Where(static shot => shot.Film == 0).Select(static shot => new[] { shot })
            .Concat(shots.Where(static shot => shot.Film != 0).GroupBy(static shot => shot.Film).Select(static film => film.ToArray())))
        {
            using var skeleton = new CaptureSkeleton(new());
            var view = new BodyPoseView(skeleton);
            var holder = new GraphDataHolder();
            var filter = new KeyPointFilter();
            var depthFilter = new DepthFilter();
            foreach (var shot in run)
            {
                var points = filter.Apply(shot.Seen, PictureSeconds);
                var body = depthFilter.Apply(points == null ? null : lifter.LiftBody(points, picture), PictureSeconds);
                if (body != null) holder.AcceptWorldPose(body);
                if (holder.worldPosePacket is { } packet) view.UpdatePosePointPositions(packet);
                // A film allows two updates per picture, as in live use at 60 frames per second. A
                // still has no next picture, so it is updated until Update reports that nothing is
                // left to do.
                var frames = shot.Film != 0 ? FramesPerPicture : int.MaxValue;
                while (frames-- > 0 && view.Update()) { }
                float[] seen = body == null ? [] : [.. Studio.LimbErrors(shot.Truth, body)];
                // FigureErrors is lazy, so it is read out here, before the next shot moves the
                // skeleton or the end of the run disposes it.
                results.Add(new(shot, seen, [.. FigureErrors(shot, skeleton)], TrunkError(shot, skeleton)));
            }
        }
        return results;
    }

    /// <summary>The figure is the mirror image of the person, so its right arm has to match their left one.</summary>
    static IEnumerable<float> FigureErrors(Shot shot, CaptureSkeleton skeleton)
    {
        // Zip pairs these with the links by position, so their order has to follow
        // LinkModel.Body.Links. Adding 2 to a bone gives the next joint of the same limb, from
        // upper arm to lower arm for instance.
        HumanBone[] roots =
        [
            RightUpperArm, LeftUpperArm, RightLowerArm, LeftLowerArm,
            RightUpperLeg, LeftUpperLeg, RightLowerLeg, LeftLowerLeg,
        ];
        foreach (var (link, bone) in LinkModel.Body.Links.Zip(roots))
        {
            if (!shot.Shows(link.From) || !shot.Shows(link.To)) continue;
            yield return MirroredAngle(
                shot.Truth[link.To] - shot.Truth[link.From], skeleton[bone + 2].Position - skeleton[bone].Position);
        }
    }

    static float TrunkError(Shot shot, CaptureSkeleton skeleton)
    {
        var truth = shot.Truth;
        // Both differences are twice the line from the middle of the hips to that of the
        // shoulders. The factor does not matter to an angle.
        return MirroredAngle(
            truth[LinkModel.Shoulder] + truth[LinkModel.Shoulder + 1] - truth[LinkModel.Hip] - truth[LinkModel.Hip + 1],
            skeleton[LeftUpperArm].Position + skeleton[RightUpperArm].Position
                - skeleton[LeftUpperLeg].Position - skeleton[RightUpperLeg].Position);
    }

    /// <summary>
    /// Changes the sign of x for the mirror image and of y because landmarks and figure count
    /// height in opposite directions: (1, -2, 3) is compared as (-1, 2, 3).
    /// </summary>
    static float MirroredAngle(Vector3 person, Vector3 figure) => Maths.Angle(person * new Vector3(-1, -1, 1), figure);
}
