using Tovix.Platform;

namespace Tovix.App;

/// <summary>Saves the whole window as a PNG file, rendered at full quality.</summary>
static class Pictures
{
    sealed class WindowCapture : Component
    {
        public Pixels? Picture;

        public IEnumerator<Wait> Steps()
        {
            yield return Wait.Picture;
            Picture = Drawing.ReadWindow();
        }
    }

    public static IEnumerable<Driver.Frame> Take(string path)
    {
        if (!path.EndsWith(".png", StringComparison.OrdinalIgnoreCase))
            throw new LineException($"{path}: pictures are PNG files and end in .png");
        var capture = new SceneObject("Photographer") { Persistent = true }.Add<WindowCapture>();
        var taken = capture.Start(capture.Steps());
        while (!taken.Ended) yield return Driver.Frame.Next;
        capture.Object.DestroyNow();
        if (capture.Picture is not { } picture) throw new LineException("the picture could not be taken; see the log");
        if (!Files.Write(Path.GetFullPath(path), picture.ToPng())) throw new LineException($"{path} could not be written");
    }
}
