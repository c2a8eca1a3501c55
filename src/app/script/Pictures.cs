using Tovix.Platform;

namespace Tovix.App;

/// <summary>The whole window, drawn as finely as it can be, as a file.</summary>
static class Pictures
{
    sealed class Photographer : Component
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
        if (!path.EndsWith(".png", StringComparison.OrdinalIgnoreCase)) throw new LineException($"{path}: pictures are PNG files and end in .png");
        var photographer = new SceneObject("Photographer") { Persistent = true }.Add<Photographer>();
        var taken = photographer.Start(photographer.Steps());
        while (!taken.Ended) yield return Driver.Frame.Passes;
        photographer.Object.DestroyNow();
        if (photographer.Picture is not { } picture) throw new LineException("the picture could not be taken; the log says why");
        if (!Files.Write(Path.GetFullPath(path), picture.ToPng())) throw new LineException($"{path} could not be written");
    }
}
