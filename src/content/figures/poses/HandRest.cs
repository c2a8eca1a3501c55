using System.Numerics;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>Lays a hand down flat on what it touches, and bends its fingers round that.</summary>
sealed class HandRest
{
    const float Reach = 0.04f;   // What is further away from the palm or a finger does not carry it.
    const float Touching = 0.001f;   // The height at which skin lies on a surface.
    const float Stiffness = 40;   // The cost of bending a finger's joint by 1 from where it was, in square millimetres.
    const float Unevenness = 60;   // The cost of a joint that bends otherwise than those beside it, or than the one before it.

    static readonly (string Joint, string Muscles)[] fingers =
        [("HandIndex", "Index"), ("HandMiddle", "Middle"), ("HandRing", "Ring"), ("HandPincky", "Little")];
    static readonly float[] leastBend = [-0.2f, 0, 0];
    static readonly float[] mostBend = [1, 1.1f, 0.8f];

    readonly PosedActor actor;
    readonly string side;
    readonly SkinPoint[] ground;
    readonly SkinSurface surface;
    readonly int[] palm;

    /// <param name="ground">The skin of all that the hand may lie on.</param>
    public HandRest(PosedActor actor, string side, SkinPoint[] ground)
    {
        this.actor = actor;
        this.side = side;
        this.ground = ground;
        surface = new(ground);
        palm = [Below("HandIndex1", 0.95f), Below("HandPincky1", 0.95f), Below("HandIndex1", 0.3f), Below("HandPincky1", 0.3f)];
        IsFlat = actor.Skin(palm).Count(p => Height(p) < Reach && Vector3.Dot(p.Normal, Nearest(p).Normal) < -0.3f) >= 3;
    }

    /// <summary>Whether the palm lies on something, or hovers just above it.</summary>
    public bool IsFlat { get; }

    /// <summary>How far the palm is from lying on the surface, in square millimetres.</summary>
    public float PalmCost() => actor.Skin(palm).Average(p => Square(1000 * (Math.Clamp(Height(p), -Reach, Reach) - Touching)));

    /// <summary>The vertex of the palm that lies below a point between the wrist and a knuckle. The rest pose has the palms down.</summary>
    int Below(string knuckle, float along)
    {
        var model = actor.Figure.Model;
        var place = Vector3.Lerp(model.Rig.Bones[model.Rig[side + "Hand"]].At, model.Rig.Bones[model.Rig[side + knuckle]].At, along);
        return Enumerable.Range(0, model.Weights.Length).Where(v => model.Body.Normals[v].Y < -0.6f)
            .MinBy(v => Vector3.DistanceSquared(model.Body.Positions[v], place));
    }

    /// <summary>Bends the fingers until they lie on the surface: first all alike, and then each by itself.</summary>
    /// <returns>The muscles that have changed.</returns>
    public int[] FitFingers()
    {
        var hand = Array.ConvertAll(fingers, finger => new Finger(actor, side, finger.Joint, finger.Muscles));
        float[][] starts = [hand[1].Start, [0.1f, 0.3f, 0.2f], [0.4f, 0.4f, 0.3f], [0.6f, 0.7f, 0.4f]];
        var tries = starts.Select(start => Minimize(start, bend => hand.Sum(finger => Cost(finger, bend, bend))));
        var usual = tries.MinBy(static found => found.Cost).Bend;
        foreach (var finger in hand) Cost(finger, Minimize(usual, bend => Cost(finger, bend, usual)).Bend, usual);
        return [.. hand.SelectMany(finger => finger.Muscles.Where((muscle, i) => actor.Pose[muscle] != finger.Start[i]))];
    }

    /// <summary>Bends a finger, and returns how far that is from lying on the surface.</summary>
    float Cost(Finger finger, float[] bend, float[] usual)
    {
        for (var i = 0; i < bend.Length; i++) actor.Pose[finger.Muscles[i]] = bend[i];
        var cost = Unevenness * Square(bend[2] - 0.65f * bend[1]);
        for (var i = 0; i < bend.Length; i++)
        {
            cost += Stiffness * Square(bend[i] - finger.Start[i]) + Unevenness * Square(bend[i] - usual[i]);
            var height = actor.Skin(finger.Segments[i]).Min(Height);
            cost += Square(1000 * (MathF.Min(height, Reach) - Touching)) * (height < 0 ? 4 : 1) / 4;
        }
        return cost;
    }

    /// <summary>The muscles of a finger's three joints, their values at first, and the vertices that each joint moves.</summary>
    sealed class Finger
    {
        public readonly int[] Muscles = new int[3];
        public readonly float[] Start = new float[3];
        public readonly int[][] Segments = new int[3][];

        public Finger(PosedActor actor, string side, string joint, string muscles)
        {
            var model = actor.Figure.Model;
            for (var i = 0; i < 3; i++)
            {
                var bone = model.Rig[$"{side}{joint}{i + 1}"];
                Muscles[i] = Muscle.Number($"{side} {muscles} {i + 1} Stretched");
                Start[i] = actor.Pose[Muscles[i]];
                Segments[i] = [.. Enumerable.Range(0, model.Weights.Length).Where(v => model.Weights[v][0].Bone == bone)];
            }
        }
    }

    static (float[] Bend, float Cost) Minimize(float[] from, Func<float[], float> cost)
    {
        var best = from.ToArray();
        var least = cost(best);
        for (var step = 0.2f; step > 0.02f; step /= 2)
            for (var i = 0; i < best.Length * 2; i++)
            {
                var next = best.ToArray();
                next[i / 2] = Math.Clamp(next[i / 2] + (i % 2 == 0 ? step : -step), leastBend[i / 2], mostBend[i / 2]);
                var found = cost(next);
                if (found >= least) continue;
                (best, least) = (next, found);
                i--;   // Once more in the same direction.
            }
        return (best, least);
    }

    SkinPoint Nearest(SkinPoint point) => ground[surface.Nearest(point.Position)];

    /// <summary>The height of a point above the surface, negative inside.</summary>
    float Height(SkinPoint point)
    {
        var nearest = Nearest(point);
        var offset = point.Position - nearest.Position;
        var height = Vector3.Dot(offset, nearest.Normal);
        // Beside the surface, the distance counts.
        return height > 0 || offset.Length() > Reach ? offset.Length() : height;
    }

    static float Square(float x) => x * x;
}
