using RuruzAdi.Vision;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Finds landmarks with the neural networks: 2D points from the picture, then smoothing, then depth.</summary>
sealed class NetworkFinder : ILandmarkFinder
{
    const string HowToGetWeights = "请安装 npm 并联网，删除 obj/run 后重新运行 ./run";
    const float HeadMargin = 2.4f;
    const int MinHeadPoints = 3;

    // By then the crops and filters have settled on a photograph, and more runs would only keep a core busy.
    const int MaxRunsOnSamePicture = 30;

    readonly bool smooths;
    readonly BodyTracker? bodyTracker;
    readonly FaceTracker? faceTracker;
    readonly HandNetwork? handNetwork;
    readonly LandmarkLifter lifter;
    readonly KeyPointFilter bodyFilter = new();
    readonly KeyPointFilter faceFilter = new();
    readonly DepthFilter depthFilter = new();
    KeyPoint[]? bodyAndHands;
    KeyPoint[]? face;
    int pictureHash;
    int runsOnSamePicture;

    /// <summary>Works with either the body or the face weights missing. Throws, with a line for the user, if both are.</summary>
    public NetworkFinder(DetectorOptions options, string weightsFolder)
    {
        smooths = options.smoothLandmarks;
        var bodyFolder = Path.Combine(weightsFolder, "body");
        var faceFolder = Path.Combine(weightsFolder, "face");
        if (Directory.Exists(bodyFolder)) bodyTracker = new(bodyFolder);
        if (Directory.Exists(faceFolder)) faceTracker = new(faceFolder);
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

    public Detection Find(Pixels picture, float seconds)
    {
        if (CountRunsOn(picture) <= MaxRunsOnSamePicture) Track(picture, seconds);
        var faceLandmarks = face == null ? null : HeadFit.Landmarks(face, picture.Width, picture.Height);
        var body = bodyAndHands == null ? null : lifter.LiftBody(bodyAndHands[..LinkModel.BodyKeyPoints], picture);
        if (smooths) body = depthFilter.Apply(body, seconds);
        if (bodyAndHands is not { } points) return new(Face: faceLandmarks);
        if (handNetwork == null) return new(body, faceLandmarks);
        var leftHand = lifter.LiftHand(points[LinkModel.BodyKeyPoints..^Detection.HandPoints], isLeft: true, picture);
        var rightHand = lifter.LiftHand(points[^Detection.HandPoints..], isLeft: false, picture);
        return new(body, faceLandmarks, leftHand, rightHand);
    }

    public void Dispose()
    {
        bodyTracker?.Dispose();
        faceTracker?.Dispose();
        handNetwork?.Dispose();
    }

    void Track(Pixels picture, float seconds)
    {
        var body = bodyTracker?.Follow(picture);
        if (body == null)
        {
            face = faceTracker?.Track(picture, head: null);
            body = bodyTracker?.Find(picture, faceTracker?.Face);
        }
        if (body != null) face = faceTracker?.Track(picture, HeadCrop(body));
        bodyAndHands = body == null || handNetwork == null ? body : [.. body, .. handNetwork.Detect(picture, body)];
        if (!smooths) return;
        bodyAndHands = runsOnSamePicture == 1
            ? bodyFilter.Apply(bodyAndHands, seconds)
            : bodyFilter.ApplyToStill(bodyAndHands, runsOnSamePicture);
        face = faceFilter.Apply(face, seconds);
    }

    static Crop? HeadCrop(KeyPoint[] body)
    {
        var head = KeyPoint.VisiblePositions(body.Take(LinkModel.Shoulder));
        return head.Length < MinHeadPoints ? null : Crop.Around(head, HeadMargin);
    }

    int CountRunsOn(Pixels picture)
    {
        var hasher = new HashCode();
        hasher.AddBytes(picture.Bytes);
        var hash = hasher.ToHashCode();
        runsOnSamePicture = hash == pictureHash ? runsOnSamePicture + 1 : 1;
        pictureHash = hash;
        return runsOnSamePicture;
    }
}
