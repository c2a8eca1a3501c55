using System.Numerics;
using System.Text.Json;
using RuruzAdi.Vision;
using Tovix.Benchmarks;
using static RuruzAdi.Vision.LinkModel;
using static Tovix.Lifter.Sample;

namespace Tovix.Lifter;

/// <summary>
/// Pictures of figures in likely poses, with the points that the detector finds in them. Its errors are not random noise. It puts hips too
/// high, for example.
/// </summary>
sealed class Photographs
{
    readonly Sample[] samples;

    /// <summary>Reads a file that "./bench capture all" has left in obj/capture, without the poses that are kept for measuring.</summary>
    public Photographs(string path)
    {
        using var file = File.OpenRead(path);
        var shots = JsonSerializer.Deserialize<Shot[]>(file, Shot.Json)!;
        samples = [.. shots.Where(static shot => shot is { IsKeptOut: false, Seen: not null }).Select(ToSample)];
    }

    /// <summary>Changes the pose a little, moves the detected points along with it, and mirrors every second picture.</summary>
    public Sample Next(Random random)
    {
        var (truth, seen) = samples[random.Next(samples.Length)];
        var moved = Move(truth, random);
        var moving = new KeyPoint[seen.Length];
        var noise = random.Uniform(0, 0.008f);
        for (var i = 0; i < seen.Length; i++)
            if (seen[i].IsVisible && !random.Chance(0.02f))
                moving[i] = seen[i] with { Position = seen[i].Position + Flat(moved, i) - Flat(truth, i) };
        var hidesLegs = random.Chance(0.25f);
        if (hidesLegs) moving.AsSpan(Hip).Clear();
        var sample = new Sample(moved, moving);
        sample.AddNoise(.., noise, random);
        return random.Chance(0.5f) ? Mirror(sample) : sample;
    }

    /// <summary>In metres at the distance of the body, around the middle of the picture.</summary>
    static Vector2 Flat(Vector3[] truth, int joint) => new Vector2(truth[joint].X, truth[joint].Y) * MeanDepth(truth) / truth[joint].Z;

    static float MeanDepth(Vector3[] truth) => truth.Average(static joint => joint.Z);

    static Sample ToSample(Shot shot)
    {
        var metersPerPixel = MeanDepth(shot.Truth) / Shot.FocalLengthPx;
        var center = new Vector2(Shot.Width, Shot.Height) / 2;
        return new(shot.Truth, Array.ConvertAll(shot.Seen!,
            point => point.IsVisible ? point with { Position = (point.Position - center) * metersPerPixel } : default));
    }

    static Vector3[] Move(Vector3[] truth, Random random)
    {
        var middle = (truth[Shoulder] + truth[Shoulder + 1]) / 2;
        var turn = AboutY(random.Normal(0, 8)) * AboutZ(random.Normal(0, 4));
        var moved = Array.ConvertAll(truth, joint => middle + Vector3.Transform(joint - middle, turn));
        var hips = (moved[Hip] + moved[Hip + 1]) / 2;
        // Mostly not at all: otherwise upright people would seem to bow a little.
        var lean = AboutX(random.Chance(0.3f) ? random.Normal(0, 25) : 0) * AboutZ(random.Normal(0, 4));
        for (var joint = Nose; joint < Hip; joint++) moved[joint] = hips + Vector3.Transform(moved[joint] - hips, lean);
        foreach (var root in new[] { Shoulder, Shoulder + 1, Hip, Hip + 1 })
        {
            Turn(moved, root, [root + 2, root + 4], random);
            Turn(moved, root + 2, [root + 4], random);
        }
        return moved;
    }

    static void Turn(Vector3[] joints, int pivot, int[] followers, Random random)
    {
        var turn = AboutX(random.Normal(0, 7)) * AboutY(random.Normal(0, 7)) * AboutZ(random.Normal(0, 7));
        foreach (var joint in followers) joints[joint] = joints[pivot] + Vector3.Transform(joints[joint] - joints[pivot], turn);
    }

    static Sample Mirror(Sample sample)
    {
        var truth = new Vector3[BodyKeyPoints];
        var seen = new KeyPoint[BodyKeyPoints];
        for (var i = 0; i < BodyKeyPoints; i++)
        {
            var source = i == Nose ? i : i % 2 == 1 ? i + 1 : i - 1;
            truth[i] = sample.Truth[source] * new Vector3(-1, 1, 1);
            seen[i] = sample.Seen[source] with { Position = sample.Seen[source].Position * new Vector2(-1, 1) };
        }
        return new(truth, seen);
    }
}
