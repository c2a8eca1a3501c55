using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>Finds the cameras and lights of the older scenes by name. Each look-up returns null in a scene without that object.</summary>
public sealed class CameraModel : SceneSingleton<CameraModel>
{
    Camera? uiCam;
    Light? mainLight;

    public Camera? captureCam { get; set; }

    public Light? GetMainLight() => mainLight.Alive() ? mainLight : mainLight = SceneObject.Find("defaultlight")?.Get<Light>();
    public Light? GetHeadLight() => captureCam?.Transform.Child("light")?.Get<Light>();

    public Camera? GetUICamera() =>
        uiCam.Alive() ? uiCam : uiCam = SceneObject.Find("UiLayer")?.Transform.Child("UICamera")?.Get<Camera>();
}
