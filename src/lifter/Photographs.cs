using System.Numerics;
using System.Text.Json;
using RuruzAdi.Vision;
using Tovix.Benchmarks;
using static RuruzAdi.Vision.LinkModel;
using static Tovix.Lifter.Sample;

namespace Tovix.Lifter;

/// <summary>
/// Pictures of figures, with the points that the detector finds in them. Its errors are not random noise: it puts hips too high, for
/// example.
/// </summary>
sealed class Photographs
{
    readonly Sample[] samples;

    /// <summary>Reads files that the benchmarks have left in obj/capture, without the poses that are kept for measuring.</summary>
    public Photographs(IEnumerable<string> paths)
    {
        var shots = paths.SelectMany(static path => JsonSerializer.Deserialize<Shot[]>(File.ReadAllBytes(path), Shot.Json)!);
        samples = [.. shots.Where(static shot => shot is { IsKeptOut: false, Seen: not null }).Select(ToSample)];
    }

    /// <summary>Changes the pose a little, moves the detected points along with it, and mirrors every second picture.</summary>
    public Sample Next(Random random)
    {
        var sample = samples[random.Next(samples.Length)];
        var moved = Move(sample.Truth, random);
        var seen = new KeyPoint[sample.Seen.Length];
        var distance = sample.FocalLength;
        var noise = random.Uniform(0, 0.008f);
        for (var i = 0; i < seen.Length; i++)
        {
            var (position, score, isVisible) = sample.Seen[i];
            position += Flat(moved, i, distance) - Flat(sample.Truth, i, distance);
            position += new Vector2(random.Normal(0, noise), random.Normal(0, noise));
            // Real people may have other scores than our figures.
            seen[i] = new(position, random.Normal(score, 0.1f), isVisible && !random.Chance(0.02f));
        }
        // Nobody knows the focal length of a webcam.
        var focalLength = distance * random.Normal(1, 0.08f);
        var isMirrored = random.Chance(0.5f);
        return isMirrored ? new(Mirrored(moved), LinkModel.Mirrored(seen), focalLength) : new(moved, seen, focalLength);
    }

    /// <summary>In metres at the distance of the body, around the middle of the picture.</summary>
    static Vector2 Flat(Vector3[] truth, int joint, float distance) =>
        new Vector2(truth[joint].X, truth[joint].Y) * distance / MathF.Max(truth[joint].Z, 0.2f);

    static Sample ToSample(Shot shot)
    {
        var distance = shot.Truth.Average(static joint => joint.Z);
        var metersPerPixel = distance / Shot.FocalLengthPx;
        var center = new Vector2(Shot.Width, Shot.Height) / 2;
        var seen = Array.ConvertAll(shot.Seen!, point => point with { Position = (point.Position - center) * metersPerPixel });
        return new(shot.Truth, seen, distance);
    }

    static Vector3[] Move(Vector3[] truth, Random random)
    {
        var middle = (truth[Shoulder] + truth[Shoulder + 1]) / 2;
        var turn = AboutY(random.Normal(0, 3)) * AboutZ(random.Normal(0, 2));
        var moved = Array.ConvertAll(truth, joint => middle + Vector3.Transform(joint - middle, turn));
        var hips = (moved[Hip] + moved[Hip + 1]) / 2;
        // Mostly not at all: otherwise upright people would seem to bow a little.
        var lean = AboutX(random.Chance(0.3f) ? random.Normal(0, 6) : 0) * AboutZ(random.Normal(0, 2));
        for (var joint = Nose; joint < Hip; joint++) moved[joint] = hips + Vector3.Transform(moved[joint] - hips, lean);
        foreach (var root in new[] { Shoulder, Shoulder + 1, Hip, Hip + 1 })
        {
            MoveBone(moved, root, [root + 2, root + 4], random);
            MoveBone(moved, root + 2, [root + 4], random);
        }
        return moved;
    }

    /// <summary>Turns a bone, and changes its length.</summary>
    static void MoveBone(Vector3[] joints, int pivot, int[] followers, Random random)
    {
        var turn = AboutX(random.Normal(0, 3)) * AboutY(random.Normal(0, 3)) * AboutZ(random.Normal(0, 3));
        var growth = (joints[followers[0]] - joints[pivot]) * random.Normal(0, 0.03f);
        foreach (var joint in followers) joints[joint] = joints[pivot] + Vector3.Transform(joints[joint] - joints[pivot] + growth, turn);
    }

    static Vector3[] Mirrored(Vector3[] body) => [.. body.Select((_, i) => body[LinkModel.Mirrored(i)] * new Vector3(-1, 1, 1))];
}
