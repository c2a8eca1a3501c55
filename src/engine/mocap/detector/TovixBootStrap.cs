using Tovix.Platform;

namespace RuruzAdi;

public enum InferenceMode { GPU, CPU }

/// <summary>Gives the capture runner its image source and options, and starts it. The sources are components of the same object.</summary>
public sealed class TovixBootStrap : Component
{
    /// <summary>The weights always lie beside the program, which serves the first two. With <c>Local</c> no capture starts.</summary>
    public enum AssetLoaderType { PackagedFiles, AssetBundle, Local }

    public ImageSourceSolution? tovixSolution;
    public ImageSourceType _defaultImageSource = ImageSourceType.WebCamera;
    public InferenceMode _preferableInferenceMode = InferenceMode.CPU;
    public AssetLoaderType _assetLoaderType = AssetLoaderType.PackagedFiles;

    /// <summary>The networks run on the CPU in either mode; <c>GPU</c> only starts the runner a frame later.</summary>
    public InferenceMode inferenceMode { get; set; }

    /// <summary>True once the runner has been started.</summary>
    public bool isFinished { get; set; }

    /// <summary>The set-up of the first capture. Nothing is shared between runs: each loads and frees its own networks.</summary>
    public IEnumerator<Wait> Init()
    {
        if (_assetLoaderType != AssetLoaderType.Local) Start(RunSolution());
        yield break;
    }

    public IEnumerator<Wait> RunSolution()
    {
        DecideInferenceMode();
        if (inferenceMode == InferenceMode.GPU) yield return Wait.Frame;
        var runner = tovixSolution ?? throw new InvalidOperationException("The capture set-up has no runner");
        runner.imageSource = GetImageSource(_defaultImageSource);
        isFinished = true;
        runner.options = runner.options with { refineFaceLandmarks = false, modelComplexity = ModelComplexity.Full };
        runner.Enabled = true;
        runner.Play();
    }

    public void DecideInferenceMode() => inferenceMode = _preferableInferenceMode;

    /// <summary>The source of that kind on this object, which is added on first use.</summary>
    public ImageSource GetImageSource(ImageSourceType kind) => kind switch
    {
        ImageSourceType.WebCamera => Source<WebCamSource>(),
        ImageSourceType.Image => Source<StaticImageSource>(),
        ImageSourceType.Video => Source<VideoSource>(),
        _ => throw new ArgumentException($"Unsupported source type: {kind}"),
    };

    /// <summary>Makes a photograph or a video the source of the next start.</summary>
    public void UseFile(string path)
    {
        _defaultImageSource = StaticImageSource.IsPhotograph(path) ? ImageSourceType.Image : ImageSourceType.Video;
        if (_defaultImageSource == ImageSourceType.Image) Source<StaticImageSource>().Path = path;
        else Source<VideoSource>().Path = path;
    }

    public void Stop() => End();

    /// <summary>Cancels a pending start and shuts the detector down.</summary>
    public void End()
    {
        StopAll();
        tovixSolution?.graphRunner?.Stop();
    }

    T Source<T>() where T : ImageSource, new() => Get<T>() ?? Add<T>();
}
