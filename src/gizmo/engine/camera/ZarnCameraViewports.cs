namespace Zarn;

public delegate void CameraAddedHandler(Camera camera);

public delegate void CameraRemovedHandler(Camera camera);

public delegate void FocusCameraChangedHandler(Camera oldFocusCamera, Camera newFocusCamera);

/// <summary>The cameras of additional viewports. Gizmos are drawn in all of them.</summary>
public sealed class ZarnCameraViewports : Singleton<ZarnCameraViewports>
{
    readonly List<Camera> cameras = [];

    public event CameraAddedHandler? CameraAdded;
    public event CameraRemovedHandler? CameraRemoved;
    public event FocusCameraChangedHandler? FocusCameraChanged;

    public Camera FocusCamera => ZarnFocusCamera.Get!.TargetCamera;
    public int NumCameras => cameras.Count;

    public bool ContainsCamera(Camera camera) => cameras.Contains(camera);

    /// <summary>The viewport runs from 0 to 1 across the window. Without one, the camera keeps its own.</summary>
    public void AddCamera(Camera? camera, Rect? viewport = null)
    {
        if (camera == null || ContainsCamera(camera)) return;
        cameras.Add(camera);
        camera.Viewport = viewport ?? camera.Viewport;
        CameraAdded?.Invoke(camera);
    }

    public void RemoveCamera(Camera? camera)
    {
        if (camera == null) return;
        cameras.Remove(camera);
        CameraRemoved?.Invoke(camera);
    }

    public void SetFocusCamera(int cameraIndex)
    {
        if (cameraIndex >= 0 && cameraIndex < NumCameras) SetFocusCamera(cameras[cameraIndex]);
    }

    /// <summary>Makes navigation move this camera. The working camera, and with it <see cref="FocusCamera"/>, is not ours to set.</summary>
    public void SetFocusCamera(Camera camera)
    {
        var previous = FocusCamera;
        if (camera == previous || !ContainsCamera(camera)) return;
        ZarnFocusCamera.Get!.SetTargetCamera(camera);
        FocusCameraChanged?.Invoke(previous, FocusCamera);
    }
}
