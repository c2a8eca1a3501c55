namespace Zarn;

/// <summary>The base of the background and the grid, which are drawn for every camera that is not on their ignore list.</summary>
public abstract class Backdrop<T> : ToolkitSingleton<T> where T : Backdrop<T>
{
    readonly List<Camera> ignoredCameras = [];

    public List<Camera> GetAllRenderIgnoreCameras() => [.. ignoredCameras];
    public bool IsRenderIgnoreCamera(Camera camera) => ignoredCameras.Contains(camera);

    public void AddRenderIgnoreCamera(Camera camera)
    {
        if (IsRenderIgnoreCamera(camera)) return;
        ignoredCameras.Add(camera);
        Drawing.InvalidateOverlays();
    }

    public void RemoveRenderIgnoreCamera(Camera camera)
    {
        if (ignoredCameras.Remove(camera)) Drawing.InvalidateOverlays();
    }

    /// <summary>Call it from the camera's overlay callback.</summary>
    public void Render_SystemCall(Camera renderCamera)
    {
        if (!IsRenderIgnoreCamera(renderCamera)) Render(renderCamera);
    }

    private protected abstract void Render(Camera camera);
}
