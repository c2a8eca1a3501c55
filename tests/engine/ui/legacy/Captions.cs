using Tovix.Platform;
using Tovix.Platform.Tests;

namespace Tovix.Tests;

static class Captions
{
    /// <summary>Taps the controls with these captions one after another, and lets the layout settle in between.</summary>
    public static void Tap(params string[] captions)
    {
        foreach (var caption in captions)
        {
            Stage.Frames(2);
            UiTree.Tap(caption);
            Stage.Frames(2);
        }
    }
}
