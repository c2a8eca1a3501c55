/*
 * Makes varied human poses from a table of named ones. Each entry names a library pose and says
 * where the hands go and how far the body leans or lies; ApplyTo poses a figure accordingly, with
 * random deviations, and returns the result. The caller supplies the library pose itself, as the
 * From name is not looked up here.
 */
using System.Numerics;
using Tovix.Platform;

namespace Tovix.Benchmarks;

/// <summary>What people do in front of a camera, as changes to a library pose. Angles are in degrees.</summary>
/// <param name="From">The library pose that gives the legs, and whatever is not named here.</param>
/// <param name="Left">Where the left hand is; see <see cref="PosedFigure.PlaceHand"/>. Null leaves the arm as it is.</param>
sealed record MadePose(string Name, string From, Vector3? Left, Vector3? Right)
{
    /// <summary>
    /// Outwards, up and forwards from the middle of the shoulders, in arm lengths. Outwards is
    /// meant for each hand's own side, so one value serves both hands, and a negative X crosses the
    /// body.
    /// </summary>
    static readonly Vector3 Typing = new(0.15f, -0.55f, 0.6f);
    static readonly Vector3 Lap = new(0.1f, -0.85f, 0.35f);
    static readonly Vector3 Hanging = new(0.38f, -0.98f, 0.05f);
    static readonly Vector3 BehindHead = new(0.1f, 0.4f, -0.12f);
    static readonly Vector3 OnDesk = new(0.1f, -0.5f, 0.5f);

    /// <summary>Every kind of pose; each is varied several times.</summary>
    public static readonly MadePose[] All =
    [
        new("typing", "onChair", Typing, Typing) { Lean = 8 },
        new("hand on the mouse", "onChair", Typing, new(0.45f, -0.6f, 0.6f)) { Lean = 5 },
        new("hands in the lap", "onChair", Lap, Lap),
        new("arms hanging", "onChair", Hanging, Hanging),
        new("chin on a hand", "onChair", OnDesk, new(-0.05f, 0.12f, 0.3f)) { Lean = 15 },
        new("hands before the chest", "onChair", new(0.05f, -0.3f, 0.4f), new(0.05f, -0.3f, 0.4f)),
        new("arms folded", "onChair", new(-0.3f, -0.4f, 0.38f), new(-0.25f, -0.48f, 0.3f)),
        new("hands behind the head", "onChair", BehindHead, BehindHead) { Lean = -15, Elbow = new(1, 0.3f, 0.2f) },
        new("pointing at the camera", "onChair", OnDesk, new(0.15f, -0.02f, 1)),
        new("pointing up", "onChair", Lap, new(0.35f, 0.85f, 0.3f)),
        new("reaching across the desk", "onChair", new(0.1f, -0.3f, 0.9f), new(0.2f, -0.3f, 0.95f)) { Lean = 25 },
        new("at the telephone", "onChair", Typing, new(0.15f, 0.25f, 0.1f)),
        new("drinking", "onChair", Lap, new(0, 0.12f, 0.4f)) { Lean = -5 },
        new("greeting", "onChair", OnDesk, new(0.55f, 0.3f, 0.35f)),
        new("reading", "onChair", new(0.2f, -0.4f, 0.6f), new(0.2f, -0.4f, 0.6f)) { Lean = -8 },
        new("leaning back", "onChair", new(0.45f, -0.65f, 0.35f), new(0.45f, -0.65f, 0.35f)) { Lean = -28 },
        new("pointing at something", "relaxed", Hanging, new(0.6f, 0.05f, 0.85f)),
        new("reaching up", "relaxed", new(0.3f, 0.95f, 0.2f), new(0.3f, 0.95f, 0.25f)),
        new("reaching for something", "relaxed", null, new(0.3f, -0.05f, 0.98f)) { Lean = 12 },
        new("carrying a box", "relaxed", new(0.28f, -0.5f, 0.55f), new(0.28f, -0.5f, 0.55f)) { Lean = -5 },
        new("leaning on a table", "relaxed", new(0.4f, -0.8f, 0.55f), new(0.4f, -0.8f, 0.55f)) { Lean = 35 },
        new("hands on the back", "relaxed", new(0, -0.7f, -0.3f), new(0, -0.75f, -0.3f)) { Elbow = new(1, -0.3f, -0.8f) },
        new("lying on the back", "relaxed", new(0.6f, -0.8f, 0), new(0.1f, -0.5f, 0.3f)) { LieX = -90 },
        new("lying on the side", "relaxed", new(0.2f, -0.5f, 0.5f), new(0.25f, 0.3f, 0.2f)) { LieZ = 85 },
        new("lying on the front", "relaxed", new(0.3f, 0, 0.55f), new(0.3f, 0, 0.55f)) { LieX = 70 },
    ];

    /// <summary>
    /// Positive leans forwards, negative backwards.
    /// </summary>
    public float Lean { get; init; }
    public float LieX { get; init; }
    public float LieZ { get; init; }
    /// <summary>
    /// A direction, not a place: outwards, down and a little back.
    /// </summary>
    public Vector3 Elbow { get; init; } = new(0.7f, -1, -0.4f);

    public bool IsLying => LieX != 0 || LieZ != 0;

    /// <summary>
    /// The same random state gives the same pose only while the number and order of the draws stay
    /// the same. An entry with both hands takes 21 draws, one with a null hand 15.
    /// </summary>
    public HumanPose ApplyTo(PosedFigure figure, HumanPose from, Random random)
    {
        figure.Show(from);
        // Comes before the hands, because PlaceHand derives its axes from where the shoulders and
        // hips are now.
        figure.Lean(Lean + Spread(6), Spread(5), Spread(15));
        foreach (var isLeft in new[] { true, false })
        {
            // The added knee bend lies between 0 and 24 degrees, so the variation never
            // straightens a knee beyond the library pose.
            figure.MoveLeg(isLeft, Spread(12), Spread(12), 12 + Spread(12));
            if ((isLeft ? Left : Right) is not { } hand) continue;
            // Changes a copy; the shared vectors above keep their values.
            hand += new Vector3(Spread(0.08f), Spread(0.06f), Spread(0.08f));
            figure.PlaceHand(isLeft, hand, Elbow + new Vector3(Spread(0.3f), Spread(0.2f), Spread(0.3f)));
        }
        // Comes last, because Lean and MoveLeg turn about the axes of the upright actor, which no
        // longer fit a body that lies. Turning the hips carries the finished pose along.
        if (IsLying) figure.Lie(LieX, LieZ);
        return figure.Actor.rig.GetHumanPose();

        // Gives a value from -range up to, but not including, range: a draw of 0.75 with range 6
        // gives 3.
        float Spread(float range) => (random.NextSingle() * 2 - 1) * range;
    }
}
