namespace Tovix.Platform;

public static partial class Drawing
{
    /// <summary>Set by the interface.</summary>
    internal static ISheets? Sheets { get; set; }

    public static event Action<Camera>? BeginCamera, SceneDrawn, EndCamera;

    /// <summary>Draws what has changed; true when the frame is a still picture.</summary>
    internal static bool Draw()
    {
        foreach (var camera in Camera.All)
        {
            BeginCamera?.Invoke(camera);
            SceneDrawn?.Invoke(camera);
            EndCamera?.Invoke(camera);
        }
        return true;
    }
}
