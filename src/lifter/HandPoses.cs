/*
 * Makes synthetic training samples of a hand. Next takes a pose from Pose, turns it by a random
 * view and projects it with perspective and noise, so the truth and the seen points describe the
 * same hand. Pose chains each finger from its root to its tip. The order of the draws is part of a
 * seeded run's result.
 */
using System.Numerics;
using RuruzAdi.Vision;
using static RuruzAdi.Vision.LinkModel;
using static Tovix.Lifter.Sample;

namespace Tovix.Lifter;

/// <summary>Random left hands, seen from any direction. Angles are in degrees; a curl runs from 0 for straight to 1 for a fist.</summary>
static class HandPoses
{
    const int Thumb = 0;

    // How far each finger moves towards the thumb when the hand spreads.
    static readonly float[] SpreadFactors = [0, 1, 0, -0.7f, -1.6f];

    public static Sample Next(Random random)
    {
        // Normalizing four independent normal values gives rotations spread evenly over all
        // directions.
        var view = Quaternion.Normalize(new(random.Normal(0, 1), random.Normal(0, 1), random.Normal(0, 1), random.Normal(0, 1)));
        var truth = Array.ConvertAll(Pose(random), point => Vector3.Transform(point, view));
        var distance = random.Uniform(0.6f, 3);
        var noise = random.Uniform(0, 0.006f);
        return new(truth, Array.ConvertAll(truth, See), float.PositiveInfinity);

        KeyPoint See(Vector3 point)
        {
            // Points at Z = 0 keep their size. At distance 2, a point with Z = -0.5 is enlarged by
            // 2 / 1.5, about 1.33.
            var position = new Vector2(point.X, point.Y) * distance / (distance + point.Z);
            return new(position + new Vector2(random.Normal(0, noise), random.Normal(0, noise)), 1);
        }
    }

    static Vector3[] Pose(Random random)
    {
        var points = new Vector3[FingerRoot(Fingers.Length)];
        var curlsTogether = random.Chance(0.6f);
        var sharedCurl = random.Uniform(-0.1f, 1);
        var spread = random.Uniform(0, 15);
        var palmScale = new Vector3(1, 1, random.Normal(1, 0.08f));
        var fingerScale = random.Normal(1, 0.07f);
        for (var finger = 0; finger < Fingers.Length; finger++)
        {
            var curl = curlsTogether ? random.Normal(sharedCurl, 0.08f) : StraightOrCurled(random);
            // The spread fades as a finger curls: with factor -1.6 and spread 10, the mean is -16
            // degrees at curl 0 and 0 at curl 1.
            var rotation = finger == Thumb
                ? AboutX(random.Uniform(0, 80)) * AboutY(random.Uniform(15, 60)) * AboutX(random.Uniform(30, 80))
                : AboutY(random.Normal(SpreadFactors[finger] * spread * (1 - curl), 3)) * AboutZ(random.Normal(80 * curl, 12));
            var root = FingerRoot(finger);
            points[root] = Fingers[finger].Root * palmScale;
            for (var k = 0; k < Phalanges.Length; k++)
            {
                var length = Fingers[finger].Length * Phalanges[k] * fingerScale;
                points[root + k + 1] = points[root + k] + Vector3.Transform(Vector3.UnitX * length, rotation);
                var fullBend = finger == Thumb ? 50 : k == 0 ? 100 : 70;
                // Multiplying on the right bends the next phalanx in the finger's own frame, so
                // bends add up towards the tip. The limit allows at most 5 degrees backwards.
                rotation *= AboutZ(MathF.Max(-5, random.Normal(curl * fullBend, 10)));
            }
        }
        return points;
    }

    static float StraightOrCurled(Random random) => random.Chance(0.5f) ? random.Uniform(-0.1f, 0.2f) : random.Uniform(0.5f, 1);
}
