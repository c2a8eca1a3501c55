using Tovix.Platform;
using Tovix3.Native;

namespace Tovix3;

/// <summary>The whole program but for its window: open that first, then call <see cref="Loop.Step"/> for every frame.</summary>
public static class Engine
{
    /// <summary>The services stand two frames later; the host then gets InitComplete.</summary>
    public static void Start(IHost host)
    {
        NativeBridge.Host = host;
        Scenes.Define("Start", () => { });
        Scenes.Load("Start");
    }
}
