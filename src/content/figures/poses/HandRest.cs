using System.Numerics;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>Lays a hand down flat on what it touches, and bends its fingers round that.</summary>
sealed class HandRest
{
    const float Reach = 0.04f;   // What is further away from the palm or a finger does not carry it.
    const float Touching = 0.001f;   // The height at which skin lies on a surface.
    const float Pressing = -0.0015f;   // That of a fingertip, which gives way.
    const float Soft = 0.004f;   // Skin gives way by this much.
    const float Deep = 10;   // How much more it costs to sink in further than to hover.
    const float Stiffness = 120;   // The cost of bending a joint by 1 from where it is in a relaxed hand, in square millimetres.
    const float Unevenness = 60;   // The cost of a joint that bends otherwise than those beside it, or than the one before it.

    static readonly (string Joint, string Muscles)[] fingers =
        [("HandIndex", "Index"), ("HandMiddle", "Middle"), ("HandRing", "Ring"), ("HandPincky", "Little")];
    static readonly float[] leastBend = [-0.6f, 0, 0];
    static readonly float[] mostBend = [1, 1.1f, 0.8f];
    static readonly float[] relaxed = [0.1f, 0.25f, 0.17f];
    static readonly float[] relaxedThumb = [0.2f, -0.3f, 0.2f, 0.2f];
    static readonly float[] shareOfContact = [0.5f, 1, 1];

    readonly PosedActor actor;
    readonly string side;
    readonly SkinPoint[] others;
    readonly SkinSurface surface;
    readonly int[] palm;

    /// <param name="others">The skin of all that the hand may lie on, besides the ground.</param>
    public HandRest(PosedActor actor, string side, SkinPoint[] others)
    {
        this.actor = actor;
        this.side = side;
        this.others = others;
        surface = new(others);
        palm =
        [
            PalmUnder("HandIndex1", 0.95f), PalmUnder("HandPincky1", 0.95f),
            PalmUnder("HandIndex1", 0.3f), PalmUnder("HandPincky1", 0.3f),
        ];
        IsFlat = actor.Skin(palm).Count(p => Below(p) is ( < Reach, var normal) && Vector3.Dot(p.Normal, normal) < -0.3f) >= 3;
    }

    /// <summary>Whether the palm lies on something, or hovers just above it.</summary>
    public bool IsFlat { get; }

    /// <summary>How far the palm is from lying on the surface, in square millimetres.</summary>
    public float PalmCost() => actor.Skin(palm).Average(p => Square(1000 * (Math.Clamp(Height(p), -Reach, Reach) - Touching)));

    /// <summary>Lifts the fingers and spreads the thumb, which would keep the palm off the surface.</summary>
    public void Open()
    {
        foreach (var (_, name) in fingers) Stretch(name, [-0.4f, 0, 0]);
        Stretch("Thumb", [-0.5f, 0, 0.1f]);
        actor.Pose[Muscle.Number($"{side} Thumb Spread")] = -0.8f;
    }

    void Stretch(string finger, float[] bend)
    {
        for (var i = 0; i < bend.Length; i++) actor.Pose[Muscle.Number($"{side} {finger} {i + 1} Stretched")] = bend[i];
    }

    /// <summary>The vertex of the palm under a point between the wrist and a knuckle. The rest pose has the palms down.</summary>
    int PalmUnder(string knuckle, float along)
    {
        var model = actor.Figure.Model;
        var place = Vector3.Lerp(model.Rig.Bones[model.Rig[side + "Hand"]].At, model.Rig.Bones[model.Rig[side + knuckle]].At, along);
        return Enumerable.Range(0, model.Weights.Length).Where(v => model.Body.Normals[v].Y < -0.6f)
            .MinBy(v => Vector3.DistanceSquared(model.Body.Positions[v], place));
    }

    /// <summary>Bends the fingers until they lie on the surface: first all alike, and then each by itself.</summary>
    /// <returns>The muscles that bend them.</returns>
    public int[] FitFingers()
    {
        var hand = Array.ConvertAll(fingers, finger => new Finger(actor, side, finger.Joint, finger.Muscles));
        float[][] starts = [relaxed, [0.4f, 0.4f, 0.3f], [0.6f, 0.7f, 0.4f]];
        var tries = starts.Select(start => Minimize(start, leastBend, mostBend, bend => hand.Sum(finger => Cost(finger, bend, bend))));
        var usual = tries.MinBy(static found => found.Cost).Bend;
        foreach (var finger in hand) Cost(finger, Minimize(usual, leastBend, mostBend, bend => Cost(finger, bend, usual)).Bend, usual);
        var skin = hand.SelectMany(static finger => finger.Segments).SelectMany(segment => actor.Skin(segment));
        return [.. hand.SelectMany(static finger => finger.Muscles), .. new HandRest(actor, side, [.. others, .. skin]).FitThumb()];
    }

    int[] FitThumb()
    {
        string[] movements = ["1 Stretched", "Spread", "2 Stretched", "3 Stretched"];
        int[] muscles = [.. movements.Select(movement => Muscle.Number($"{side} Thumb {movement}"))];
        var lower = SegmentOf(actor, side + "HandThumb2");
        var tip = SegmentOf(actor, side + "HandThumb3");

        float Cost(float[] bend)
        {
            for (var i = 0; i < bend.Length; i++) actor.Pose[muscles[i]] = bend[i];
            var height = actor.Skin(tip).Min(Height);
            return bend.Select((value, i) => Stiffness * Square(value - relaxedThumb[i])).Sum()
                + Square(1000 * (MathF.Min(height, Reach) - Pressing)) + Sinking(height) + Sinking(actor.Skin(lower).Min(Height));
        }

        Cost(Minimize(relaxedThumb, [-0.8f, -0.9f, 0, 0], [0.6f, 0.3f, 0.8f, 0.8f], Cost).Bend);
        return muscles;
    }

    /// <summary>Bends a finger, and returns how far that is from lying on the surface.</summary>
    float Cost(Finger finger, float[] bend, float[] usual)
    {
        for (var i = 0; i < bend.Length; i++) actor.Pose[finger.Muscles[i]] = bend[i];
        var cost = Unevenness * Square(bend[2] - 0.65f * bend[1]);
        for (var i = 0; i < bend.Length; i++)
        {
            cost += Stiffness * Square(bend[i] - relaxed[i]) + Unevenness * Square(bend[i] - usual[i]);
            var height = actor.Skin(finger.Segments[i]).Min(Height);
            cost += shareOfContact[i] * Square(1000 * (MathF.Min(height, Reach) - Pressing)) + Sinking(height);
        }
        return cost;
    }

    static float Sinking(float height) => Deep * Square(1000 * MathF.Min(height + Soft, 0));

    /// <summary>The vertices that a joint moves.</summary>
    static int[] SegmentOf(PosedActor actor, string joint)
    {
        var model = actor.Figure.Model;
        var bone = model.Rig[joint];
        return [.. Enumerable.Range(0, model.Weights.Length).Where(v => model.Weights[v][0].Bone == bone)];
    }

    /// <summary>The muscles of a finger's three joints, and the vertices that each joint moves.</summary>
    sealed class Finger
    {
        public readonly int[] Muscles = new int[3];
        public readonly int[][] Segments = new int[3][];

        public Finger(PosedActor actor, string side, string joint, string muscles)
        {
            for (var i = 0; i < Muscles.Length; i++)
            {
                Muscles[i] = Muscle.Number($"{side} {muscles} {i + 1} Stretched");
                Segments[i] = SegmentOf(actor, $"{side}{joint}{i + 1}");
            }
        }
    }

    static (float[] Bend, float Cost) Minimize(float[] from, float[] lowest, float[] highest, Func<float[], float> cost)
    {
        var best = from.ToArray();
        var least = cost(best);
        for (var step = 0.2f; step > 0.02f; step /= 2)
            for (var i = 0; i < best.Length * 2; i++)
            {
                var next = best.ToArray();
                next[i / 2] = Math.Clamp(next[i / 2] + (i % 2 == 0 ? step : -step), lowest[i / 2], highest[i / 2]);
                var found = cost(next);
                if (found >= least) continue;
                (best, least) = (next, found);
                i--;   // Once more in the same direction.
            }
        return (best, least);
    }

    float Height(SkinPoint point) => Below(point).Height;

    /// <summary>The height of a point above what is nearest to it, which can be the ground, and the normal there.</summary>
    (float Height, Vector3 Normal) Below(SkinPoint point)
    {
        var nearest = others[surface.Nearest(point.Position)];
        var offset = point.Position - nearest.Position;
        var height = Vector3.Dot(offset, nearest.Normal);
        // Beside the surface, the distance counts.
        if (height > 0 || offset.Length() > Reach) height = offset.Length();
        return point.Position.Y < height ? (point.Position.Y, Vector3.UnitY) : (height, nearest.Normal);
    }

    static float Square(float x) => x * x;
}
