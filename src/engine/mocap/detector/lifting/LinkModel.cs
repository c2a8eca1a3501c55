using System.Numerics;

namespace RuruzAdi.Vision;

/// <summary>The links between the points of a body or a hand, with their typical lengths.</summary>
/// <param name="lifterWidth">The width of the hidden layers of its <see cref="DepthLifter"/>.</param>
sealed class LinkModel(string name, int lifterWidth, LinkModel.Link[] links)
{
    // The left points of the body. The right one follows each.
    public const int Nose = 0;
    public const int Eye = 1;
    public const int Ear = 3;
    public const int Shoulder = 5;
    public const int Elbow = 7;
    public const int Wrist = 9;
    public const int Hip = 11;
    public const int Knee = 13;
    public const int Ankle = 15;
    public const int BodyKeyPoints = 17;

    // Another network finds out where the head points.
    const float HeadWeight = 0.2f;

    /// <summary>The fingers of a left hand from the thumb on, in metres. They point to +x, the palm faces +y, the thumb -z.</summary>
    public static readonly (Vector3 Root, float Length)[] Fingers =
    [
        (new(0.024f, 0.009f, -0.023f), 0.1f),
        (new(0.09f, 0, -0.027f), 0.088f),
        (new(0.093f, -0.002f, -0.007f), 0.096f),
        (new(0.088f, 0, 0.012f), 0.09f),
        (new(0.08f, 0.003f, 0.03f), 0.072f),
    ];

    /// <summary>Each phalanx's share of its finger's length.</summary>
    public static readonly float[] Phalanges = [0.45f, 0.3f, 0.25f];

    public static readonly LinkModel Body = new("body", 512,
    [
        .. BothSides(Shoulder, Elbow, 0.28f), .. BothSides(Elbow, Wrist, 0.25f),
        .. BothSides(Hip, Knee, 0.42f), .. BothSides(Knee, Ankle, 0.41f),
        new(Shoulder, Shoulder + 1, 0.35f), new(Hip, Hip + 1, 0.21f), .. BothSides(Shoulder, Hip, 0.51f),
        // A trunk that leans forwards looks the same as one that leans backwards; only the head tells them apart.
        .. BothSides(Ear, Shoulder, 0.22f, HeadWeight), .. BothSides(Eye, Ear, 0.11f, HeadWeight),
        new(Nose, Ear, 0.14f, HeadWeight), new(Nose, Ear + 1, 0.14f, HeadWeight),
        new(Nose, Shoulder, 0.29f, HeadWeight), new(Nose, Shoulder + 1, 0.29f, HeadWeight),
    ])
    {
        Middle = new(Shoulder, Shoulder + 1, 0.35f),
    };

    /// <summary>A left hand: the wrist, then four points per finger.</summary>
    public static readonly LinkModel Hand = new("hand", 256,
    [
        .. Fingers.SelectMany(static (finger, i) =>
            Phalanges.Select((share, k) => new Link(FingerRoot(i) + k, FingerRoot(i) + k + 1, finger.Length * share))),
        .. Fingers.Select(static (finger, i) => new Link(0, FingerRoot(i), finger.Root.Length())),
        new(FingerRoot(1), FingerRoot(4), 0.058f), new(FingerRoot(1), FingerRoot(2), 0.02f),
    ]);

    public Link[] Links { get; } = links;
    public int PointCount { get; } = links.Max(static link => Math.Max(link.From, link.To)) + 1;
    public float MeanMeters { get; } = links.Average(static link => link.Meters);

    public int LifterWidth { get; } = lifterWidth;

    /// <summary>The link whose middle tells where in the picture the body is. Null for a hand, which is lifted by itself.</summary>
    public Link? Middle { get; init; }

    /// <summary>The file of its trained <see cref="DepthLifter"/>.</summary>
    public string FileName => $"{name}.lifter";

    /// <summary>The point of the body that takes the place of this one in a mirror.</summary>
    public static int Mirrored(int point) => point == Nose ? Nose : point % 2 == 1 ? point + 1 : point - 1;

    /// <summary>A body in a mirror that passes through the origin.</summary>
    public static KeyPoint[] Mirrored(KeyPoint[] body) =>
        Array.ConvertAll(WithSidesSwapped(body), static point => point with { Position = point.Position * new Vector2(-1, 1) });

    public static KeyPoint[] WithSidesSwapped(KeyPoint[] body) => [.. body.Select((_, i) => body[Mirrored(i)])];

    public static int FingerRoot(int finger) => 1 + finger * 4;

    static Link[] BothSides(int from, int to, float meters, float weight = 1) =>
        [new(from, to, meters, weight), new(from + 1, to + 1, meters, weight)];

    /// <param name="Weight">How much the direction of the link counts in the training.</param>
    public readonly record struct Link(int From, int To, float Meters, float Weight = 1)
    {
        public bool IsVisible(ReadOnlySpan<KeyPoint> points) => points[From].IsVisible && points[To].IsVisible;
        public Vector2 In(ReadOnlySpan<KeyPoint> points) => points[To].Position - points[From].Position;
    }
}
