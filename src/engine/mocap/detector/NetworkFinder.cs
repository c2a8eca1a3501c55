using RuruzAdi.Vision;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Finds landmarks with the neural networks: 2D points from the picture, then smoothing, then depth.</summary>
sealed class NetworkFinder : ILandmarkFinder
{
    const string HowToGetWeights = "请安装 npm 并联网，删除 obj/run 后重新运行 ./run";
    const float HeadMargin = 2.4f;
    const int MinHeadPoints = 3;

    // By then the crops have closed in on the person, and what the runs agree on hardly changes.
    const int RunsOnPhotograph = 10;

    // Relative to the trunk. A head that is only bowed shows its nose and ears more reliably than its face.
    static readonly float[] HeadTilts = [MathF.PI / 2, -MathF.PI / 2, MathF.PI];

    readonly bool smooths;
    readonly bool isPhotograph;
    readonly BodyTracker? bodyTracker;
    readonly FaceTracker? faceTracker;
    readonly ExpressionReader? expressionReader;
    readonly HandNetwork? handNetwork;
    readonly LandmarkLifter lifter;
    readonly KeyPointFilter bodyFilter = new();
    readonly KeyPointFilter faceFilter = new();
    readonly DepthFilter depthFilter = new();
    LegFilter legFilter = new();
    KeyPoint[]? bodyAndHands;
    KeyPoint[]? face;
    Detection? photograph;

    /// <summary>Works with either the body or the face weights missing. Throws, with a line for the user, if both are.</summary>
    public NetworkFinder(DetectorOptions options, string weightsFolder)
    {
        smooths = options.smoothLandmarks;
        isPhotograph = options.isPhotograph;
        var bodyFolder = Path.Combine(weightsFolder, "body");
        var faceFolder = Path.Combine(weightsFolder, "face");
        if (Directory.Exists(bodyFolder)) bodyTracker = new(bodyFolder);
        if (Directory.Exists(faceFolder))
        {
            faceTracker = new(faceFolder);
            expressionReader = new(faceFolder);
        }
        if (bodyTracker == null && faceTracker == null) throw new InvalidDataException($"缺少身体和脸部模型：{HowToGetWeights}");
        lifter = new();   // Its files lie among the weights, so a missing folder must be reported first.
        if (bodyTracker == null) Notice = $"缺少身体模型：{HowToGetWeights}";
        if (faceTracker == null) Notice = $"缺少脸部模型：{HowToGetWeights}";
        if (bodyTracker == null || !HandModelFile.IsInstalled) return;
        handNetwork = HandModelFile.Load(out var error);
        Notice ??= error;
    }

    /// <summary>Where the build puts the weights.</summary>
    public static string ShippedWeights => Path.Combine(Paths.Program, "weights");

    public string? Notice { get; }

    public void Restart()
    {
        bodyTracker?.Forget();
        faceTracker?.Forget();
        bodyFilter.Apply(null, seconds: 0);
        faceFilter.Apply(null, seconds: 0);
        depthFilter.Apply(null, seconds: 0);
        legFilter = new();
    }

    public Detection Find(Pixels picture, float seconds)
    {
        if (isPhotograph) return photograph ??= FindInPhotograph(picture);
        Track(picture, seconds);
        if (!smooths) return Lift(picture) with { Expression = expressionReader?.Read(picture, face, float.PositiveInfinity) };
        bodyAndHands = bodyFilter.Apply(bodyAndHands, seconds);
        face = faceFilter.Apply(face, seconds);
        var detection = Lift(picture);
        return detection with
        {
            Body = legFilter.Apply(depthFilter.Apply(detection.Body, seconds), bodyAndHands, seconds),
            Expression = expressionReader?.Read(picture, face, seconds),
        };
    }

    /// <summary>
    /// Several runs together are better than any of them. No other answer is given meanwhile: the figure would keep what only the first
    /// runs see, or not, depending on which of them it follows in time.
    /// </summary>
    public Detection FindInPhotograph(Pixels picture)
    {
        Restart();
        var whole = picture;
        if (bodyTracker != null)
        {
            faceTracker?.Track(picture, head: null);
            picture = bodyTracker.FindAlone(picture, faceTracker?.Face);
        }
        var bodies = new List<KeyPoint[]>();
        var faces = new List<KeyPoint[]>();
        for (var run = 0; run < RunsOnPhotograph; run++)
        {
            var body = bodyTracker?.LookAgain(picture);
            face = faceTracker?.Track(picture, HeadCrop(body));
            bodyAndHands = WithHands(body, picture);
            if (bodyAndHands != null) bodies.Add(bodyAndHands);
            if (face != null) faces.Add(face);
        }
        bodyAndHands = KeyPoint.Combine(bodies, isCovered: picture != whole);
        face = KeyPoint.Combine(faces) ?? FindTiltedFace(picture);
        var expression = expressionReader?.Read(picture, face, float.PositiveInfinity);
        var detection = Lift(picture, isLevel: false) with { Expression = expression };
        return detection is { Face: null, Body: { } lifted }
            ? detection with { Face = HeadFit.LandmarksOfHead(lifted, picture.Width, picture.Height) }
            : detection;
    }

    public void Dispose()
    {
        bodyTracker?.Dispose();
        faceTracker?.Dispose();
        expressionReader?.Dispose();
        handNetwork?.Dispose();
    }

    void Track(Pixels picture, float seconds)
    {
        var body = bodyTracker?.Follow(picture, seconds);
        if (bodyTracker?.IsWaiting == true) face = null;
        else if (body == null)
        {
            face = faceTracker?.Track(picture, head: null);
            body = bodyTracker?.Find(picture, faceTracker?.Face);
        }
        if (body != null) face = faceTracker?.Track(picture, HeadCrop(body));
        bodyAndHands = WithHands(body, picture);
    }

    /// <summary>The face network sees only faces that are about upright, unlike that of somebody who does a backflip.</summary>
    KeyPoint[]? FindTiltedFace(Pixels picture)
    {
        if (HeadCrop(bodyAndHands) is not { } head) return null;
        return HeadTilts.Select(tilt => faceTracker?.Track(picture, head with { Radians = head.Radians + tilt }))
            .FirstOrDefault(static found => found != null);
    }

    KeyPoint[]? WithHands(KeyPoint[]? body, Pixels picture) =>
        body == null || handNetwork == null ? body : [.. body, .. handNetwork.Detect(picture, body)];

    Detection Lift(Pixels picture, bool isLevel = true)
    {
        var leanOfCamera = 0f;
        var body = bodyAndHands == null
            ? null
            : lifter.LiftBody(bodyAndHands[..LinkModel.BodyKeyPoints], picture, isLevel, out leanOfCamera);
        var faceLandmarks = face == null ? null : new HeadFit(face).Landmarks(picture.Width, picture.Height, leanOfCamera);
        if (bodyAndHands is not { } points) return new(Face: faceLandmarks);
        if (handNetwork == null) return new(body, faceLandmarks);
        var leftHand = lifter.LiftHand(points[LinkModel.BodyKeyPoints..^Detection.HandPoints], isLeft: true, picture);
        var rightHand = lifter.LiftHand(points[^Detection.HandPoints..], isLeft: false, picture);
        return new(body, faceLandmarks, leftHand, rightHand);
    }

    Crop? HeadCrop(KeyPoint[]? body)
    {
        var head = KeyPoint.VisiblePositions(body?.Take(LinkModel.Shoulder) ?? []);
        return head.Length < MinHeadPoints ? null : Crop.Around(head, HeadMargin) with { Radians = bodyTracker!.Radians };
    }
}
